import dayjs from 'dayjs'
import type { Store } from './store'
import type { Records } from './world'

/** Counts of wrong tries, kept in memory, since a refused request changes no records. */
const tries = new WeakMap<Store, Map<string, { count: number; last: string }>>()
export function triesOf({ store }: Records) {
  const counts = tries.get(store) ?? new Map()
  tries.set(store, counts)
  if (counts.size > 100_000) counts.delete(counts.keys().next().value!)
  return {
    get: (key: string) => counts.get(key) ?? { count: 0, last: '' },
    /** for five minutes after ten wrong tries */
    paused(key: string, now: string, most = 10) {
      const { count, last } = this.get(key)
      return count >= most && dayjs(now).diff(last, 'minute') < 5
    },
    add: (key: string, last: string) => counts.set(key, { count: (counts.get(key)?.count ?? 0) + 1, last }),
    /** Counts a wrong password or code, and logs if the sender has to pause. */
    wrong(key: string, now: string, from: string | undefined, phone: string, most?: number) {
      this.add(key, now)
      // escaped, since a stranger typed the number and could write lines into the log
      if (this.paused(key, now, most)) console.warn(`Paused for guessing: ${JSON.stringify({ from, phone })}`)
    },
    takeBack(key: string) {
      const { count, last } = this.get(key)
      if (count > 1) counts.set(key, { count: count - 1, last })
      else counts.delete(key)
    },
    forget: (key: string) => counts.delete(key),
  }
}
