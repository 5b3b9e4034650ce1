import { expect, inject, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
import type { Answer, Endpoint } from '@/api/endpoints'
import { phoneStorage } from '@/platform/storage'
import { dialogs } from '@/shell/dialog'
import { closeTopmost, emitPageEvent, openPage, relaunch, topPage } from '@/shell/stack'
import { startApp } from '@/start'
import { createService, type Service } from '../service/kernel/app'
import { endpointAddress } from '../service/kernel/serve'
import type { RecordChange } from '../service/kernel/store'
import { sampleImage, someday } from './sample'
import { signIn, type Login } from './signIn'

const modules = import.meta.glob<Record<string, Record<string, Endpoint>>>('../src/api/*Api.ts', { eager: true })
const names = new Map(
  Object.values(modules)
    .flatMap((module) => Object.values(module))
    .flatMap((api) => Object.entries(api).map(([name, endpoint]) => [endpointAddress(endpoint), name] as const))
    .reverse(),
)

export interface Sent {
  method: 'GET' | 'POST' | 'DELETE'
  name: string
  path: string
  body: any
}
interface Options {
  /** the user who is signed in, or null */
  as?: Login | null
  today?: string
}
type Given = Partial<Answer> | string | ((body: any) => Partial<Answer> | string | Promise<Partial<Answer> | string>)

/**
 * The records and the phone's storage after a login. Made once for each user, since hashing passwords takes its time.
 */
const begin = memo(async (today: string, as: Login | null) => {
  const image = await sampleImage(today)
  if (!as) return { image, phone: {} }
  const service = await createService({ db: image, files: inject('samples'), today })
  const phone = await signIn(as, (path, init) => service.fetch(new Request(`http://localhost${path}`, init)))
  return { image: service.image(), phone }
})

const mark = '（同事）'
/** A submission as a colleague would send it: with a mark at each text. Codes and numbers stay. */
const marked = (value: unknown, key = ''): unknown =>
  typeof value === 'string'
    ? /\p{L}/u.test(value) && !/^(revision|seen)$|Id$/.test(key)
      ? value + mark
      : value
    : Array.isArray(value)
      ? value.map((one) => marked(one, key))
      : value && typeof value === 'object'
        ? Object.fromEntries(Object.entries(value).map(([key, one]) => [key, marked(one, key)]))
        : value

/** endpoints whose last request counts */
const lastCounts = new Set(['addcard', 'updateEnterpriseInfo'])

/**
 * Whether a colleague whose page has been open since before a submission could overwrite it without a word. Tried out in
 * a transaction that is undone.
 */
function overwrites({ root, answer }: Service, endpoint: string, body: object, token?: string) {
  const undo = new Error()
  let found = false
  try {
    root.store.transaction(() => {
      const { code } = answer(endpoint, marked(body) as object, token) as Answer
      const { changes } = root.store
      const isNew = (id: string) => !changes.find((change) => change.id === id)!.before
      const isMarked = ({ id, after }: RecordChange) => !isNew(id) && JSON.stringify(after ?? '').includes(mark)
      found = Number(code) === 200 && changes.some(isMarked)
      throw undo
    })
  } catch (error) {
    if (error !== undo) throw error
  }
  return found
}

/** Closes forms with `close` as the end of the app or of the login does: they keep what was typed. */
export async function end(close: () => unknown) {
  const login = phoneStorage.mobileInfo
  delete phoneStorage.mobileInfo
  await close()
  await nextTick()
  phoneStorage.mobileInfo = login
}

/**
 * Opens a page of the real app with the real service in memory. Timers are mocked: every action lets one second pass,
 * which covers the pause after a save, but not a message on the screen.
 */
export async function openApp(path: string, query: object = {}, { as = 'admin', today = someday }: Options = {}) {
  const { image, phone } = await begin(today, as)
  vi.useFakeTimers({
    now: new Date(`${today}T09:00:00`),
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  })
  localStorage.clear()
  Object.assign(phoneStorage, phone)
  document.body.innerHTML = '<div id="app"></div>'

  const service = await createService({ db: image, files: inject('samples'), today })
  const sent: Sent[] = []
  const replaced = new Map<string, Given>()
  const overwritten = new Set<string>()
  let waiting = 0
  let silent = false

  async function travel(input: RequestInfo | URL, init?: RequestInit) {
    const request = new Request(new URL(String(input), 'http://localhost'), init as RequestInit)
    const { pathname, searchParams } = new URL(request.url)
    const path = pathname.replace(/^(\/trial)?\/testapi/, '')
    const key = `${request.method} ${path}`
    const text = typeof init?.body === 'string' ? init.body : undefined
    const fields = init?.body instanceof FormData ? init.body : searchParams
    const body = text ? JSON.parse(text) : Object.fromEntries(fields)
    const name = names.get(key) ?? path
    sent.push({ name, method: request.method as Sent['method'], path, body })
    const given = replaced.get(key)
    if (silent) {
      await service.fetch(request)
      throw new TypeError('the line was lost')
    }
    if (given === undefined) {
      const answer = await service.fetch(request)
      const token = request.headers.get('token') ?? ''
      const once = `${service.world(token)?.user.id} ${searchParams.get('once')}`
      // the service keeps the answers of submissions that have stored something
      const isField = name === 'updateRentHousing' && !body.filed && !body.otherFee
      const hasStored = service.root.store.answerTo(once) && !lastCounts.has(name) && !isField
      if (hasStored && overwrites(service, key, body, token)) overwritten.add(name)
      return answer
    }
    const answer = typeof given === 'function' ? await given(body) : given
    return new Response(typeof answer === 'string' ? answer : JSON.stringify({ code: 200, ...answer }))
  }
  vi.stubGlobal('fetch', async (input: RequestInfo | URL, init?: RequestInit) => {
    waiting++
    try {
      const answer = await travel(input, init)
      return new Response(await answer.arrayBuffer(), answer) // whole, so that reading it takes no time
    } finally {
      waiting--
    }
  })

  /** waits until no request is running and everything has been drawn */
  async function settle() {
    for (let quiet = 0; quiet < 6; quiet = waiting || !topPage.value?.view ? 0 : quiet + 1) {
      if (quiet % 3 === 0) await vi.dynamicImportSettled()
      await new Promise((resolve) => setImmediate(resolve))
    }
  }
  async function wait(ms: number) {
    await settle()
    if (!vi.getTimerCount()) return
    await vi.advanceTimersByTimeAsync(ms)
    await settle()
  }

  const app = startApp()
  app.config.warnHandler = (text) => console.warn(text)
  app.config.errorHandler = (error) => {
    throw error
  }
  relaunch(path, query)
  app.mount('#app')
  onTestFinished(async () => {
    app.unmount()
    // requests of the page's last timers; some tests leave one without an answer
    for (let turn = 0; waiting && turn < 100; turn++) await new Promise((resolve) => setImmediate(resolve))
    service.close()
    expect([...overwritten], 'These submissions need the `revision` of their record').toEqual([])
  })
  await wait(0)

  return {
    service,
    /** the requests that went out, oldest first */
    sent,
    /** the last request to an endpoint */
    request: (endpoint: Pick<Endpoint, 'method' | 'path'>) => sent.findLast((one) => one.path === endpoint.path)?.body,
    /** From now on the endpoint answers this; nothing given lets the service answer again. */
    answer(endpoint: Pick<Endpoint, 'method' | 'path'>, given?: Given) {
      if (given === undefined) replaced.delete(endpointAddress(endpoint))
      else replaced.set(endpointAddress(endpoint), given)
    },
    /** Loses the answers to all requests of `run`, which the service still handles. */
    async unanswered(run: () => Promise<void>) {
      silent = true
      await run()
      silent = false
    },
    settle,
    wait,
    /** the visible text, with the values of the fields */
    screen: () => read(document.body),
    get path() {
      return topPage.value!.info.path
    },
    get title() {
      return topPage.value!.title
    },
    async tap(text: string) {
      const element = touchable(text)
      vi.advanceTimersByTime(1) // the tap doesn't reach what it has opened
      element.click()
      await wait(1000)
    },
    /** Types into the field with this hint or label; a line break at the end is the keyboard's confirm key. */
    async type(name: string, text: string) {
      const field = fieldCalled(name)
      field.value = text.replace(/\n$/, '')
      field.dispatchEvent(new Event('input', { bubbles: true }))
      field.dispatchEvent(new Event('change', { bubbles: true }))
      await settle()
      if (text.endsWith('\n')) {
        for (const kind of ['keydown', 'keypress', 'keyup']) {
          field.dispatchEvent(new KeyboardEvent(kind, { key: 'Enter', keyCode: 13, bubbles: true }))
        }
        field.form?.requestSubmit()
      }
      await wait(0)
    },
    /** Chooses files in the phone's file dialog; without any, cancels it. */
    async choose(...files: File[]) {
      const chooser = [...document.querySelectorAll<HTMLInputElement>('input[type=file]')].at(-1)
      if (!chooser) return complain('nobody asked for a file')
      Object.defineProperty(chooser, 'files', { value: files, configurable: true })
      chooser.dispatchEvent(new Event(files.length ? 'change' : 'cancel'))
      await wait(1000)
    },
    async back() {
      closeTopmost()
      await wait(0)
    },
    async open(path: string, query: object = {}, results = {}) {
      openPage(topPage.value, path, query, results)
      await wait(0)
    },
    async pullDown() {
      const done = emitPageEvent(topPage.value!, 'pullDown')
      await wait(1000)
      await done
    },
    async bottom() {
      void emitPageEvent(topPage.value!, 'bottom')
      await wait(0)
    },
  }
}

function memo<A extends unknown[], R>(make: (...key: A) => R) {
  const made = new Map<string, R>()
  return (...key: A) => {
    const name = key.join()
    if (!made.has(name)) made.set(name, make(...key))
    return made.get(name)!
  }
}

const hidden = (element: Element) =>
  (element as HTMLElement).style?.display === 'none' || ['SCRIPT', 'STYLE', 'TEMPLATE'].includes(element.tagName)

function read(node: Node): string {
  if (node instanceof Text) return node.data.replace(/\s+/g, ' ')
  if (!(node instanceof Element) || hidden(node)) return ''
  if (node instanceof HTMLInputElement || node instanceof HTMLTextAreaElement) return node.value || node.placeholder
  const text = [...node.childNodes].map(read).join('')
  return /^(SPAN|B|I|EM|STRONG|A|SMALL)$/.test(node.tagName) ? text : `${text.trim()}\n`
}

const visible = <E extends Element>(selector: string) =>
  [...document.body.querySelectorAll<HTMLElement>(selector)].filter((element) => {
    for (let at: Element | null = element; at; at = at.parentElement) if (hidden(at)) return false
    return true
  }) as unknown as E[]

const complain = (what: string): never => {
  throw new Error(`${what}; the screen shows:\n${read(document.body).replace(/\n+/g, '\n')}`)
}

/** The innermost element with this text or label, in the top dialog or page. */
function touchable(text: string): HTMLElement {
  const flat = (element: Element) =>
    (element.getAttribute('aria-label') ?? element.textContent ?? '').replace(/\s+/g, ' ').trim()
  const all = visible<HTMLElement>('*')
  const inDialog = dialogs.length ? all.filter((element) => element.closest('[role=dialog]')) : all
  const exact = inDialog.filter((element) => flat(element) === text)
  const found = exact.length ? exact : inDialog.filter((element) => flat(element).includes(text))
  const innermost = found.filter((one) => !found.some((other) => other !== one && one.contains(other)))
  // a page's title often reads as its button does
  return innermost.find((one) => one.closest('button')) ?? innermost[0] ?? complain(`nothing reads "${text}"`)
}

function fieldCalled(name: string): HTMLInputElement {
  const fields = visible<HTMLInputElement>('input, textarea')
  return (
    fields.find((field) => field.placeholder === name || field.getAttribute('aria-label') === name) ??
    fields.find((field) => field.closest('.van-cell, label, .row')?.textContent?.includes(name)) ??
    complain(`no field is called "${name}"`)
  )
}
