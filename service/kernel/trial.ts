import type { Store } from './store'
import type { Records } from './world'

/** Anybody can try the app. All of them together leave this many bytes here in a day. */
const most = 200 * 1024 * 1024
const spaces = new WeakMap<Store, { day: string; left: number }>()

/** Whether there is room for that much more, which is taken then. */
export function takeTrialSpace({ store, today }: Records, size: number): boolean {
  const known = spaces.get(store)
  const space = known?.day === today ? known : { day: today, left: most }
  spaces.set(store, space)
  if (size > space.left) return false
  space.left -= size
  return true
}
export const trialIsOver = '体验账号今日上传的内容已达上限'
