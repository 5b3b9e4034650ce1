import { setImmediate as others } from 'node:timers/promises'

const last = new Map<string, Promise<void>>()

/** milliseconds; no page asks for anything that takes longer, with years of records */
const short = 1000

/** What has the same key runs one after another. After something long, everybody else gets as much time. */
export async function inTurn<T>(key: string, run: () => Promise<T>): Promise<T> {
  const before = last.get(key)
  let end = () => {}
  const over = new Promise<void>((done) => (end = done))
  last.set(key, over)
  if (before) await before.then(() => others())
  const begun = performance.now()
  try {
    return await run()
  } finally {
    const release = () => {
      end()
      if (last.get(key) === over) last.delete(key)
    }
    const took = performance.now() - begun
    if (took < short) release()
    else setTimeout(release, took).unref()
  }
}
