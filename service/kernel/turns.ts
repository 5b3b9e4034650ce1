import { setImmediate as letOthersRun, setTimeout as pause } from 'node:timers/promises'
import { chargedTime } from './budget'

/** milliseconds; with years of records, few requests take longer */
const shortTime = 200
/** the next long work waits for this many times what the last one took beyond `shortTime` */
const recovery = 3
/** at most one in `oneIn` other requests may wait for longer than this, in milliseconds, because of long work */
const longWait = 500
const oneIn = 10
/** the longest wait for the next slow request in milliseconds, since phones give up after a minute */
const mostRecovery = 30_000
/** how long a slow request and its user are remembered */
const rememberedTime = 10 * 60_000

/**
 * Puts requests in order, since each one delays all others. Those of one user run one after another, and all slow
 * requests share a single queue. With few records this seems superfluous, but a report over years of payments takes
 * seconds.
 */
export function turns() {
  const last = new Map<string, Promise<void>>()
  /** until when users, and single requests of theirs, count as slow */
  const slowUntil = new Map<string, number>()
  const takesLong = (name: string) => (slowUntil.get(name) ?? 0) > performance.now()
  /**
   * when the next slow request may run, and the next new one of a user with slow requests, so that others run in
   * between
   */
  const free = { long: 0, new: 0 }

  /** Runs tasks with the same key one after another. */
  async function oneByOne<T>(key: string, run: () => Promise<T>): Promise<T> {
    const before = last.get(key)
    let end = () => {}
    const over = new Promise<void>((done) => (end = done))
    last.set(key, over)
    if (before) await before.then(() => letOthersRun())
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
    free.long = now + Math.min(mostRecovery, Math.max(recovery * (took - shortTime), untilNext - took))
    for (const [old, until] of slowUntil) if (until < now) slowUntil.delete(old)
    for (const one of [who, name]) slowUntil.set(one, now + rememberedTime)
  }

  /** Runs a request in turn. `prepare` doesn't delay others. A slow request is dropped if its client has left. */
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
      const [begun, before] = [performance.now(), chargedTime()]
      try {
        return work()
      } finally {
        // the smaller of elapsed and CPU time: the first grows on a busy machine, the second includes other threads
        const took = Math.min(performance.now() - begun, chargedTime() - before)
        if (took > shortTime) remember(who, name, took)
      }
    }
    const own = await oneByOne(who, async () => {
      if (takesLong(name)) return
      return { answered: await (takesLong(who) ? shared('new', run) : run()) }
    })
    if (own) return own.answered
    const unlessLeft = (run: () => Promise<T | undefined>) => async () => (hasLeft() ? undefined : run())
    // each user has at most one request in the queue of the slow ones
    const waitsLong = unlessLeft(() => shared('long', unlessLeft(run)))
    return oneByOne(`${who} long`, waitsLong)
  }
}
