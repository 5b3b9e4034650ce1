import { chromium, type Browser, type Locator, type Page } from 'playwright-core'
import { findChromium } from '../bin/browsers'
import { signIn, type Login } from './signIn'

function settings() {
  const executablePath = findChromium()
  if (!executablePath) throw new Error('No browser was found: install Chromium, or name one in CHROMIUM.')
  return { executablePath, args: ['--disable-quic', '--disable-gpu'] }
}
export const openBrowser = () => chromium.launch(settings())
/** A browser that several processes can use. */
export const startBrowser = () => chromium.launchServer(settings())

/** Milliseconds until something hangs; a busy machine is only slow. */
const patience = 60_000

interface Visit {
  /** where the app is served */
  url: string
  /** a page with its query; without one the app starts as on a new phone */
  path?: string
  as?: Login | null
  /** how many dots of the picture make a pixel */
  scale?: number
  headers?: Record<string, string>
  /** keeps the whole app for the next start, as phones do; who looks at something else is quicker without */
  keeps?: boolean
}

/** The app on a phone of its own. Whoever opens it closes it. */
export async function openBrowserApp(
  browser: Browser,
  { url, path = '', as = null, scale = 1, headers, keeps }: Visit,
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
  // a reload must find what the app has made of it since
  await context.addInitScript((phone) => {
    if (origin === 'null' || sessionStorage.begun) return // before the app's own address nothing is kept
    for (const [key, value] of Object.entries(phone ?? {})) localStorage[key] = JSON.stringify(value)
    sessionStorage.begun = 1
  }, phone)
  const page = await context.newPage()
  page.setDefaultTimeout(patience)
  page.setDefaultNavigationTimeout(30_000)
  const faults = listen(page)

  let waiting = 0
  page.on('request', () => waiting++)
  page.on('requestfinished', () => waiting--)
  page.on('requestfailed', () => waiting--)
  /** Until nothing is loading or moving any more. A busy machine may take long over what has arrived. */
  async function settle() {
    const last = Date.now() + 20_000
    for (let quiet = 0; quiet < 3 && Date.now() < last; quiet = waiting ? 0 : quiet + 1) {
      await page.waitForTimeout(30)
      await page.evaluate(() => new Promise((idle) => requestIdleCallback(idle, { timeout: 1000 }))).catch(() => {})
    }
    await page.evaluate(async () => {
      const ends = document.getAnimations().filter((one) => one.effect?.getComputedTiming().endTime !== Infinity)
      const over = Promise.allSettled([...ends.map((one) => one.finished), document.fonts.ready])
      await Promise.race([over, new Promise((late) => setTimeout(late, 2000))]) // what is out of sight never ends
    })
  }

  try {
    await page.goto(path ? `${url}/#/${path.replace(/^\/+/, '')}` : url)
    await settle()
  } catch (error) {
    await context.close()
    throw error
  }

  /** What stands above others in the app comes later in the document. */
  async function seen(...ways: Locator[]) {
    for (const last = Date.now() + patience / 4; Date.now() < last; await page.waitForTimeout(100))
      for (const way of ways) {
        const found = way.filter({ visible: true }).last()
        if (await found.count()) return found
      }
    throw new Error(`not to be seen here; the screen shows:\n${await page.innerText('body')}`)
  }
  let last = { x: 0, y: 0 }
  return {
    page,
    /** errors in the console and requests that went wrong, as text */
    faults,
    settle,
    screen: () => page.innerText('body'),
    /** Waits until this page is on top. */
    async at(path: string) {
      await page.waitForFunction((start) => location.hash.startsWith(start), `#/${path}`)
      await settle()
    },
    async tap(text: string) {
      const exact = { exact: true }
      const found = await seen(page.getByText(text, exact), page.getByLabel(text, exact), page.getByText(text))
      await found.scrollIntoViewIfNeeded()
      const box = (await found.boundingBox())!
      const place = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
      // what has just come beneath the finger takes no second tap
      if (Math.hypot(place.x - last.x, place.y - last.y) < 50) await page.waitForTimeout(400)
      last = place
      await found.tap()
      await settle()
    },
    async type(name: string, text: string) {
      await (await seen(page.getByPlaceholder(name), page.getByLabel(name))).fill(text)
      await settle()
    },
    close: () => context.close(),
  }
}

export type BrowserApp = Awaited<ReturnType<typeof openBrowserApp>>

function listen(page: Page) {
  const faults: string[] = []
  page.on('pageerror', (error) => faults.push(error.stack ?? error.message))
  page.on('console', (message) => {
    if (['error', 'warning'].includes(message.type())) faults.push(message.text())
  })
  page.on('requestfailed', (request) => {
    const reason = request.failure()?.errorText
    if (reason !== 'net::ERR_ABORTED') faults.push(`${request.url()}: ${reason}`) // whoever leaves a page wants no more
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
