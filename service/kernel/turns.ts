import { setImmediate as others, setTimeout as pause } from 'node:timers/promises'
import { spent } from './budget'

/** milliseconds of work; few pages ask for anything that takes longer, with years of records */
const short = 200
/** the next long work waits for this many times what the last one took beyond `short` */
const recovery = 3
/** at most one in `oneIn` other requests may wait for longer than this, in milliseconds, because of long work */
const longWait = 500
const oneIn = 10
/** for so long it is remembered who asked for what does */
const remembered = 10 * 60_000

/**
 * While one question is answered, everybody else waits. So people's questions are answered in turn, and those that took
 * somebody long share one turn with all such questions.
 */
export function turns() {
  const last = new Map<string, Promise<void>>()
  /** until when people, and their single questions, are known to take long */
  const known = new Map<string, number>()
  const takesLong = (name: string) => (known.get(name) ?? 0) > performance.now()
  /** when the next long question may be answered, and the next new one of somebody who asks such: others come between */
  const free = { long: 0, new: 0 }

  /** What has the same key runs one after another. */
  async function oneByOne<T>(key: string, run: () => Promise<T>): Promise<T> {
    const before = last.get(key)
    let end = () => {}
    const over = new Promise<void>((done) => (end = done))
    last.set(key, over)
    if (before) await before.then(() => others())
    try {
      return await run()
    } finally {
      end()
      if (last.get(key) === over) last.delete(key)
    }
  }
  const shared = <T>(turn: keyof typeof free, run: () => Promise<T>) =>
    oneByOne(turn, async () => {
      while (free[turn] > performance.now()) await pause(free[turn] - performance.now())
      return run()
    })

  function remember(who: string, name: string, took: number) {
    const now = performance.now()
    if (!takesLong(name)) free.new = now + took
    // requests wait for longer than `longWait` if they come in the first `took - longWait` ms of long work
    const untilNext = oneIn * (took - longWait)
    free.long = now + Math.max(recovery * (took - short), untilNext - took)
    for (const [old, until] of known) if (until < now) known.delete(old)
    for (const one of [who, name]) known.set(one, now + remembered)
  }

  /** `prepare` keeps nobody waiting. Of what waits long, nothing is done for those who have left. */
  return async function inTurn<T>(
    who: string,
    question: string,
    work: () => T,
    prepare?: () => Promise<void>,
    hasLeft = () => false,
  ): Promise<T | undefined> {
    const name = `${who} ${question}`
    async function run() {
      await prepare?.()
      const [begun, before] = [performance.now(), spent()]
      try {
        return work()
      } finally {
        // on a busy machine more time goes by, and other threads work as well
        const took = Math.min(performance.now() - begun, spent() - before)
        if (took > short) remember(who, name, took)
      }
    }
    const own = await oneByOne(who, async () => {
      if (takesLong(name)) return
      return { answered: await (takesLong(who) ? shared('new', run) : run()) }
    })
    if (own) return own.answered
    const unlessLeft = (run: () => Promise<T | undefined>) => async () => (hasLeft() ? undefined : run())
    // of each person one waits among those of all
    const waitsLong = unlessLeft(() => shared('long', unlessLeft(run)))
    return oneByOne(`${who} long`, waitsLong)
  }
}
