import { addDays } from '../../src/records/term'
import { areas, loadAreas } from './areas'
import { forgive } from './budget'
import { update } from './changes'
import { Clock } from './clock'
import { Files } from './files'
import { http } from './http'
import { changedSince, checkSeen, Overtaken, overtaken } from './overtaken'
import { answers, failed, Reply, reply } from './serve'
import { askerOf, endForgotten, expired, useSession, worldOf } from './session'
import { Store } from './store'
import { misshapen } from './values'
import { Records, refuse, Refusal, type World } from './world'

interface Options {
  /** the database: a file, an image of one, or nothing for one in memory */
  db?: string | Buffer
  files: string
  /** how many bytes of files people may leave */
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
    await update(root)
    store.transaction(() => areas.forEach((area) => area.start?.(root)))
  } catch (error) {
    store.close()
    throw error
  }

  /** The day for which each work is done, or the hour in which it failed. */
  const done = new Map<string, string>()
  /** The first request of a day does it. What fails is tried again an hour later, and keeps nobody from working. */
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
      endForgotten(root)
      store.forgetAnswers(addDays(root.today, -7))
    })
    onceADay(w.session!, () => useSession(root, w.session!))
    if (w.member) for (const { name, daily } of areas) if (daily) onceADay(`${name} of team ${w.team}`, () => daily(w))
  }

  const unknown = new Set<string>()
  /** Says once what nobody answers; strangers may ask for anything, and however often. */
  function warn(endpoint: string) {
    const name = endpoint.slice(0, 100)
    if (unknown.has(name) || unknown.size === 1000) return
    unknown.add(name)
    console.warn(`${JSON.stringify(name)} is not answered`) // else they could add lines of their own
  }

  /**
   * `once`: the number of a submission. It arrives again when its answer was lost, since browsers and people repeat what
   * they got no answer to. It is answered as before, whatever others have done since.
   */
  function answer(endpoint: string, body: object, token?: string, from?: string, once?: string): unknown {
    const answering = answers.get(endpoint)
    if (!answering) {
      warn(endpoint)
      return { code: 501, msg: `本地服务未实现 ${endpoint.split(' ')[1]}` }
    }
    const world = worldOf(root, token)
    if (!world && !answering.open) return expired
    const number = once && `${world?.user.id ?? from} ${once}`
    const known = number && store.answerTo(number)
    if (known) return known
    root.files.begin(askerOf(world, from), root.today)
    try {
      const fault = misshapen(body)
      if (fault) refuse(fault)
      if (world) forgive(() => beginDay(world))
      const work = () => {
        const changed = world && changedSince(body, world)
        const result = answering.handler(body, answering.open ? root : world, from)
        if (changed) refuse(`${changed}已被修改，请核对后重试`)
        checkSeen(body, store.changes)
        const { body: answered, everyTime } = result instanceof Reply ? result : reply(result ?? null)
        // who signs in is answered with a key, which is kept nowhere
        const isKey = answering.open && result !== undefined
        if (number && store.changes.length && !everyTime && !isKey) store.keepAnswer(number, root.today, answered)
        return answered
      }
      return store.within(askerOf(world, from), root.today, () => store.transaction(work))
    } catch (error) {
      for (const path of root.files.written.keys()) root.files.remove(path)
      if (error instanceof Overtaken) return overtaken(error, world)
      if (error instanceof Refusal) return failed(error.message)
      console.error(endpoint, error)
      return failed('系统处理失败')
    }
  }

  const app = http(root, answer)
  return {
    app,
    root,
    clock,
    fetch: (request: Request) => Promise.resolve(app.fetch(request)),
    /** An endpoint as a page would call it, signed in with this token. */
    answer,
    /** What the user with this token sees. */
    world: (token: string): World | undefined => worldOf(root, token),
    /** A record that the sample data marked for others to build on. */
    sample: (name: string): string => root.by('SampleKey', 'name', name)[0]?.value,
    image: () => store.image(),
    close: () => store.close(),
  }
}

export type Service = Awaited<ReturnType<typeof createService>>
