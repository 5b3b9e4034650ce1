import { addDays } from '../../src/records/term'
import { areas, loadAreas } from './areas'
import { runUncharged } from './budget'
import { runMigrations } from './changes'
import { Clock } from './clock'
import { Files } from './files'
import { httpApp } from './http'
import { changedNames, checkRevision, Overtaken, overtakenAnswer } from './overtaken'
import { failedAnswer, Reply, reply, servedEndpoints } from './serve'
import { askerOf, endForgottenSessions, expiredAnswer, useSession, worldOf } from './session'
import { Store } from './store'
import { shapeFault } from './values'
import { Records, Refusal, refuse, type World } from './world'

interface Options {
  /** the database: a file, an image of one, or by default an empty one in memory */
  db?: string | Buffer
  files: string
  /** the most bytes of uploaded files */
  room?: number
  today?: string
}

export async function createService({ db = ':memory:', files, room, today }: Options) {
  await loadAreas()
  const store = new Store(db)
  const clock = new Clock()
  if (today) clock.set(today)
  const root = new Records(store, clock, new Files(files, room))

  try {
    await runMigrations(root)
    store.transaction(() => areas.forEach((area) => area.start?.(root)))
  } catch (error) {
    store.close()
    throw error
  }

  /** For each daily job, the day of its last success or the hour of its last failure. */
  const done = new Map<string, string>()
  /**
   * Runs a daily job with the first request of the day. A job that fails is tried again an hour later, and doesn't make
   * the request fail.
   */
  function onceADay(name: string, work: () => void) {
    const hour = root.now.slice(0, 13)
    if ([root.today, hour].includes(done.get(name) ?? '')) return
    try {
      store.transaction(work)
      done.set(name, root.today)
    } catch (error) {
      done.set(name, hour)
      console.error(`What ${name} does every day`, error)
    }
  }
  function beginDay(w: World) {
    onceADay('the service', () => {
      endForgottenSessions(root)
      store.forgetAnswers(addDays(root.today, -7))
    })
    onceADay(w.session!, () => useSession(root, w.session!))
    if (w.member) for (const { name, daily } of areas) if (daily) onceADay(`${name} of team ${w.team}`, () => daily(w))
  }

  const unknown = new Set<string>()
  /** Warns about an unknown endpoint, once for each and for at most 1,000, since strangers may ask for anything. */
  function warn(endpoint: string) {
    const name = endpoint.slice(0, 100)
    if (unknown.has(name) || unknown.size === 1000) return
    unknown.add(name)
    console.warn(`${JSON.stringify(name)} is not answered`) // escaped, so that strangers can't write lines into the log
  }

  /**
   * Answers a request. `once` is the idempotency key of a submission: browsers and users repeat requests that got no
   * answer. A repeated one gets the stored answer, even if the records have changed since.
   */
  function answer(endpoint: string, body: object, token?: string, from?: string, once?: string): unknown {
    const answering = servedEndpoints.get(endpoint)
    if (!answering) {
      warn(endpoint)
      return { code: 501, msg: `本地服务未实现 ${endpoint.split(' ')[1]}` }
    }
    const world = worldOf(root, token)
    if (!world && !answering.open) return expiredAnswer
    const number = once && `${world?.user.id ?? from} ${once}`
    const known = number && store.answerTo(number)
    if (known) return known
    root.files.beginRequest(askerOf(world, from), root.today)
    try {
      const fault = shapeFault(body)
      if (fault) refuse(fault)
      if (world) runUncharged(() => beginDay(world))
      const work = () => {
        const changed = world && changedNames(body, world)
        const result = answering.handler(body, answering.open ? root : world, from)
        if (changed) refuse(`${changed}已被修改，请核对后重试`)
        checkRevision(body, store.changes)
        const { body: answered, everyTime } = result instanceof Reply ? result : reply(result ?? null)
        // answers to a login hold its token, which must not be stored
        const isKey = answering.open && result !== undefined
        if (number && store.changes.length && !everyTime && !isKey) store.keepAnswer(number, root.today, answered)
        return answered
      }
      return store.runWithinLimits(askerOf(world, from), root.today, () => store.transaction(work))
    } catch (error) {
      for (const path of root.files.written.keys()) root.files.remove(path)
      if (error instanceof Overtaken) return overtakenAnswer(error, world)
      if (error instanceof Refusal) return failedAnswer(error.message)
      console.error(endpoint, error)
      return failedAnswer('系统处理失败')
    }
  }

  const app = httpApp(root, answer)
  return {
    app,
    root,
    clock,
    fetch: (request: Request) => Promise.resolve(app.fetch(request)),
    /** Calls an endpoint as a page would, signed in with this token. */
    answer,
    /** The world of the user with this token. */
    world: (token: string): World | undefined => worldOf(root, token),
    /** The id of a sample record, by the name under which it was marked. */
    sample: (name: string): string => root.by('SampleKey', 'name', name)[0]?.value,
    image: () => store.image(),
    close: () => store.close(),
  }
}

export type Service = Awaited<ReturnType<typeof createService>>
