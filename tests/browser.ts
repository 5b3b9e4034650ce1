import { chromium, type Browser, type BrowserContext, type Locator, type Page } from 'playwright-core'
import { findChromium } from '../bin/browsers'
import { limits } from './limits'
import { signIn, type Login } from './signIn'

function settings() {
  const executablePath = findChromium()
  if (!executablePath) throw new Error('No browser was found: install Chromium, or name one in CHROMIUM.')
  return { executablePath, args: ['--disable-quic', '--disable-gpu'] }
}
export const openBrowser = () => chromium.launch(settings())
/** A browser that several processes can use. */
export const startBrowser = () => chromium.launchServer(settings())

const patience = limits.expect.poll.timeout

/** Makes a script for web pages that sets their clock forward by `ahead` milliseconds, or back. */
export const shiftClock = (ahead: number) => `{
  const Now = Date
  Date = class Date extends Now {
    constructor(...time) {
      super(...(time.length ? time : [Date.now()]))
    }
    static now() {
      return Now.now() + ${ahead}
    }
  }
}`

interface Visit {
  /** the app's address */
  url: string
  /** a page with its query; without one the app starts as on a new phone */
  path?: string
  as?: Login | null
  /** device pixel ratio of the pictures */
  scale?: number
  headers?: Record<string, string>
  /** stores the app for offline use, as phones do; without it tests are quicker */
  keeps?: boolean
  /** how far the service's clock is ahead of the real one, in milliseconds */
  ahead?: number
}

/** Opens the app on a phone of its own, which the caller closes. */
export async function openBrowserApp(
  browser: Browser,
  { url, path = '', as = null, scale = 1, headers, keeps, ahead }: Visit,
) {
  const send = (path: string, init: RequestInit) =>
    fetch(url + path, { ...init, headers: { ...(init.headers as Record<string, string>), ...headers } })
  const phone = as && (await signIn(as, send))

  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: scale,
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    extraHTTPHeaders: headers,
  })
  if (!keeps) await context.addInitScript(() => Reflect.deleteProperty(Navigator.prototype, 'serviceWorker'))
  if (ahead) await context.addInitScript(shiftClock(ahead))
  // only once, so that a reload finds what the app has stored since
  await context.addInitScript((phone) => {
    if (origin === 'null' || sessionStorage.begun) return // other addresses have no storage
    for (const [key, value] of Object.entries(phone ?? {})) localStorage[key] = JSON.stringify(value)
    sessionStorage.begun = 1
  }, phone)
  context.setDefaultTimeout(patience)
  const messages = await hear(context)
  const page = await context.newPage()
  const faults = listen(page)

  let [sent, waiting] = [0, 0]
  page.on('request', () => [sent++, waiting++])
  page.on('requestfinished', () => waiting--)
  page.on('requestfailed', () => waiting--)
  /** Waits until nothing is loading, and the page has handled all answers. */
  async function rest() {
    const last = Date.now() + patience
    async function isQuiet() {
      const before = sent
      await page.waitForTimeout(30)
      const idle = page.evaluate(async () => {
        for (let turn = 0; turn < 3; turn++) {
          await new Promise((idle) => requestIdleCallback(idle, { timeout: 1000 }))
          await new Promise((later) => setTimeout(later, 30))
        }
      })
      await idle.catch(() => {}) // the page has gone to another address
      return !waiting && sent === before
    }
    while (!(await isQuiet()) && Date.now() < last);
  }
  /** Like `rest`, but also waits until nothing moves. */
  async function settle() {
    await rest()
    await page.evaluate(async () => {
      const ends = document.getAnimations().filter((one) => one.effect?.getComputedTiming().endTime !== Infinity)
      const over = Promise.allSettled([...ends.map((one) => one.finished), document.fonts.ready])
      await Promise.race([over, new Promise((late) => setTimeout(late, 2000))]) // animations out of sight never end
    })
  }

  try {
    await page.goto(path ? `${url}/#/${path.replace(/^\/+/, '')}` : url)
    await settle()
  } catch (error) {
    await context.close()
    throw error
  }

  /** Looks until something is found, or the page has been at rest for some 15 seconds. A busy machine needs more time. */
  async function find<T>(what: string, look: () => T | Promise<T>): Promise<NonNullable<T>> {
    for (let turn = 0; turn < 120; turn++) {
      const found = await look()
      if (found) return found
      await rest()
    }
    throw new Error(`"${what}" is not to be seen; ${page.url()} shows:\n${await page.innerText('body')}`)
  }
  /** Finds the last match of the first locator that has any, since top elements come last in the document. */
  const seen = (what: string, ...ways: Locator[]) =>
    find(what, async () => {
      for (const way of ways) {
        const found = way.filter({ visible: true }).last()
        if (await found.count()) return found
      }
    })
  let last = { x: 0, y: 0 }
  return {
    page,
    /** errors in the console and requests that went wrong, as text */
    faults,
    settle,
    screen: () => page.innerText('body'),
    /** Waits until this page is on top. */
    async at(path: string) {
      await find(path, () => new URL(page.url()).hash.startsWith(`#/${path}`))
      await settle()
    },
    /** Waits until this message has been shown after the last one that was waited for. It may be gone by now. */
    told: (text: string) =>
      find(text, () => messages.splice(0, messages.findIndex((message) => message.includes(text)) + 1).length),
    async tap(text: string) {
      const exact = { exact: true }
      const found = await seen(text, page.getByText(text, exact), page.getByLabel(text, exact), page.getByText(text))
      await found.scrollIntoViewIfNeeded()
      const box = (await found.boundingBox())!
      const place = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
      // elements that have just appeared ignore a second tap
      if (Math.hypot(place.x - last.x, place.y - last.y) < 50) await page.waitForTimeout(400)
      last = place
      await found.tap()
      await settle()
    },
    async type(name: string, text: string) {
      await (await seen(name, page.getByPlaceholder(name), page.getByLabel(name))).fill(text)
      await settle()
    },
    close: () => context.close(),
  }
}

export type BrowserApp = Awaited<ReturnType<typeof openBrowserApp>>

/** Collects the app's messages, since they disappear after two seconds, too early for a busy machine. */
async function hear(context: BrowserContext) {
  const messages: string[] = []
  await context.exposeFunction('hear', (message: string) => messages.push(message))
  await context.addInitScript(() =>
    new MutationObserver((changes) => {
      const shown = changes.filter(({ target }) => (target as Element).role === 'alert')
      for (const { textContent } of shown.flatMap(({ addedNodes }) => [...addedNodes]))
        if (textContent) (window as any).hear(textContent)
    }).observe(document, { childList: true, subtree: true }),
  )
  return messages
}

function listen(page: Page) {
  const faults: string[] = []
  page.on('pageerror', (error) => faults.push(error.stack ?? error.message))
  page.on('console', (message) => {
    if (['error', 'warning'].includes(message.type())) faults.push(message.text())
  })
  page.on('requestfailed', (request) => {
    const reason = request.failure()?.errorText
    if (reason !== 'net::ERR_ABORTED') faults.push(`${request.url()}: ${reason}`) // leaving a page aborts its requests
  })
  page.on('response', async (response) => {
    const { pathname } = new URL(response.url())
    const fault = response.headers()['x-fault']
    if (fault) faults.push(decodeURIComponent(fault))
    if (response.status() >= 400) return faults.push(`${pathname}: ${response.status()}`)
    if (!/^(\/trial)?\/testapi\//.test(pathname) || response.request().method() === 'OPTIONS') return
    const answer = await response.json().catch(() => undefined)
    if (answer?.code && Number(answer.code) !== 200) faults.push(`${pathname}: ${answer.code} ${answer.msg}`)
  })
  return faults
}
