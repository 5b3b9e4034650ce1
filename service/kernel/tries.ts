import dayjs from 'dayjs'
import type { Store } from './store'
import type { Records } from './world'

/** Wrong tries are counted here, since a refused request keeps nothing in the records. */
const tries = new WeakMap<Store, Map<string, { count: number; last: string }>>()
export function triesOf({ store }: Records) {
  const counts = tries.get(store) ?? new Map()
  tries.set(store, counts)
  if (counts.size > 100_000) counts.delete(counts.keys().next().value!)
  return {
    get: (key: string) => counts.get(key) ?? { count: 0, last: '' },
    /** after ten wrong ones, for five minutes */
    paused(key: string, now: string, most = 10) {
      const { count, last } = this.get(key)
      return count >= most && dayjs(now).diff(last, 'minute') < 5
    },
    add: (key: string, last: string) => counts.set(key, { count: (counts.get(key)?.count ?? 0) + 1, last }),
    /** Counts a wrong password or code, and says so where it makes its sender pause. */
    wrong(key: string, now: string, from: string | undefined, phone: string, most?: number) {
      this.add(key, now)
      // a stranger typed the number, and could add lines of their own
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
