/** `npm run bench`: how quick the built app feels on a phone, measured with the processor slowed four times. */
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer, request } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import dayjs from 'dayjs'
import type { Locator } from 'playwright-core'
import type { Answer, Endpoint } from '@/api/endpoints'
import { leaseApi } from '@/api/leaseApi'
import { loginApi } from '@/api/loginApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { createService } from '../service/kernel/app'
import { sampleImage, sampleLogins, samplePassword } from '../service/kernel/sample'
import { endpointAddress } from '../service/kernel/serve'
import { startServer } from '../service/main'
import { openBrowser, openBrowserApp } from '../tests/browser'
import { build } from './build'
import { afterYears } from './years'

/**
 * The build gets a temporary folder, so `dist/` stays as it is. `build` swaps its result in under
 * this same path, which is removed at the end.
 */
const dist = mkdtempSync(join(tmpdir(), 'marbeck-'))
await build(dist)
const { url, port, close } = await startServer({ dist })
const browser = await openBrowser()

async function slowed(path: string, from = url) {
  const app = await openBrowserApp(browser, { url: from, path, as: 'admin', keeps: true })
  const devtools = await app.page.context().newCDPSession(app.page)
  // Set only once the app has opened, so what `openBrowserApp` does runs at full speed and
  // everything the callers do afterwards runs slowed. The session goes back to them for further
  // commands.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return { ...app, devtools }
}

/** The code, styles and fonts that a new phone downloads until somebody can sign in. */
async function login() {
  const { page, close } = await openBrowserApp(browser, { url, path: 'pagesA/login/appLogin', keeps: true })
  // `encodedBodySize` is the compressed size of the body without headers. The pattern allows a
  // query, so `a.js?v=1` counts, but `a.json` doesn't.
  const sizes = await page.evaluate(() =>
    (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name }) => /\.(js|css|woff2?|ttf)(\?|$)/.test(name))
      .map(({ encodedBodySize }) => encodedBodySize),
  )
  await close()
  return { kilobytes: sizes.reduce((sum, size) => sum + size, 0) / 1000, files: sizes.length }
}

/** The files that a phone downloads to start offline later, where each request takes 50 ms. */
async function keep() {
  let [files, size] = [0, 0]
  // A proxy in front of the server: it holds each request back for 50 ms, then passes it on.
  // Requests made at the same time wait side by side, so fewer rounds matter more than fewer
  // files.
  const line = createServer(async (asked, answer) => {
    await pause(50)
    const { url: path, method, headers } = asked
    const passed = request({ port, path, method, headers }, (response) => {
      // Browsers send `empty` for what code fetches, while scripts, styles and images that a page
      // loads name their kind. Without calls to the API, the downloads for later remain.
      if (headers['sec-fetch-dest'] === 'empty' && !path!.startsWith('/testapi/')) {
        files++
        // Counts the bytes as they pass, still compressed. `pipe` is attached in the same turn, so
        // neither reader misses a chunk.
        response.on('data', ({ length }) => (size += length))
      }
      answer.writeHead(response.statusCode!, response.headers)
      response.pipe(answer)
    })
    // Also ends the forwarded request; without this the server would wait for the rest of it.
    asked.pipe(passed)
  })
  await new Promise<void>((listens) => line.listen(0, listens))
  // The port is known only after `listen` has called back. Service workers need HTTPS, except on
  // `localhost`.
  const from = `http://localhost:${(line.address() as AddressInfo).port}`
  const { page, close } = await openBrowserApp(browser, { url: from, path: leases, as: 'admin', keeps: true })
  const began = performance.now()
  // `ready` resolves when a worker is active, which is after its installation has finished. `void`
  // keeps the registration from being sent back to Node.
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))
  const seconds = (performance.now() - began) / 1000
  await close()
  line.close()
  return { files, kilobytes: size / 1000, seconds }
}

/**
 * `keep` uses this too, though it stands above: it is called only after this line has run.
 */
const leases = 'pagesB/rentContarct/index'
const card = 'section.card button.tap'

/** Milliseconds from a tap until the page behind it is painted. */
const opened = (entry: Locator, sign: string) =>
  entry.evaluate(async (element: HTMLElement, sign) => {
    // The clock runs inside the page, so the messages between Node and the browser don't count.
    const began = performance.now()
    element.click()
    // A sign that is already there ends the wait at once, so callers must have left the page that
    // shows it.
    while (!document.querySelector(sign)) await new Promise(requestAnimationFrame)
    // Frame callbacks run before their frame is painted; the next one comes after the sign has
    // been.
    await new Promise(requestAnimationFrame)
    return performance.now() - began
  }, sign)

/** The first page opened after a start, while the phone downloads the rest of the app, and 100 later ones. */
async function openAndClose() {
  const { page, devtools, settle, close } = await slowed(leases)
  const cards = page.locator(card)
  const entries = await cards.count()
  async function visit(turn: number) {
    // Goes round the cards on the page: with 8 of them, turn 10 opens the one at index 2.
    const time = await opened(cards.nth(turn % entries), 'header.card')
    await page.goBack()
    // Otherwise the next visit could find the old header and measure next to nothing.
    await page.waitForFunction(() => !document.querySelector('header.card'))
    return time
  }
  const memory = async () => {
    await settle()
    // Garbage that merely hasn't been collected yet would look like a leak.
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6
  }
  // Must come before any `settle`, while the downloads still compete with the tap.
  const first = await visit(0)
  // Nine unmeasured visits, so that what is loaded or cached once is already part of `before`.
  for (let turn = 1; turn < 10; turn++) await visit(turn)
  const times = []
  const before = await memory()
  for (let turn = 0; turn < 100; turn++) times.push(await visit(turn))
  const left = (await memory()) - before
  await close()
  return { first, median: times.sort((a, b) => a - b)[50]!, left }
}

/** The longest frame while a finger throws a list of 1,000 leases down for the first time. */
async function scroll() {
  const { page, settle, close } = await slowed(leases)
  // Listens before the reload and is awaited after it, or a quick answer could be missed.
  const asked = page.waitForResponse((response) => response.url().endsWith(leaseApi.listRentAgreementNew.path))
  await page.reload()
  const answer = await (await asked).json()
  const [first] = answer.data
  // From the next reload on, the first real lease is repeated 1,000 times, with names and ids of
  // their own.
  await page.route(`**${leaseApi.listRentAgreementNew.path}`, async (route) => {
    const row = first.rentAgreementBaseModels[0]
    const data = Array.from({ length: 1000 }, (_, at) => ({
      ...first,
      name: `租客 ${at}`,
      rentAgreementBaseModels: [{ ...row, id: String(at) }],
    }))
    await route.fulfill({ json: { ...answer, data, recordCount: 1 } }) // no further rows are loaded while scrolling
  })
  await page.reload()
  await settle()
  const longest = await page.evaluate(async () => {
    // Only the long list is over 100 times as high as its window: at 700 px, more than 70,000 px.
    const body = [...document.querySelectorAll('.body')].find((one) => one.scrollHeight > one.clientHeight * 100)
    if (!body) throw new Error(`the list did not come: ${document.body.innerText.slice(0, 200)}`)
    let longest = 0
    let last = await new Promise(requestAnimationFrame)
    // `scrollTop` may be a fraction and stop just short of the end, hence the one pixel of
    // tolerance.
    while (body.scrollTop + body.clientHeight < body.scrollHeight - 1) {
      body.scrollTop += 400
      const now = await new Promise(requestAnimationFrame)
      longest = Math.max(longest, now - last)
      last = now
    }
    return longest
  })
  await close()
  return longest
}

/** The pages that count and list most, with 2,000 leases and what has happened on them. */
async function openLarge() {
  const sample = async (today: string) => afterYears(await sampleImage(today), 23)
  const server = await startServer({ dist, sample })
  const { page, settle, close } = await slowed('pages/workbench/workbench', server.url)
  const tap = (name: string, sign: string) => opened(page.getByText(name, { exact: true }).last(), sign)
  async function visit(name: string, sign: string) {
    const time = await tap(name, sign)
    // Comes after the time is taken, so that leftover work neither counts here nor slows the next
    // page.
    await settle()
    return time
  }
  const figures = await visit('统计面板', '.figure-board')
  await page.goBack()
  const report = await visit('经营分析表', '.fold-card')
  await page.goBack()
  const messages = await visit('全部消息', '.part:nth-child(3)')
  await close()
  server.close()
  return { figures, report, messages }
}

/**
 * The time that the service needs for the requests of each return to the workbench, with 100 times the sample's
 * records. A change before each turn keeps answers from being cached.
 */
async function serveMany() {
  const today = dayjs().format('YYYY-MM-DD')
  const service = await createService({ db: afterYears(await sampleImage(today), 100), files: dist, today })
  const { phone } = sampleLogins.admin
  const { data } = service.answer(endpointAddress(loginApi.appLogin), { phone, passWord: samplePassword }) as Answer
  function median(endpoint: Endpoint<any>, body: object = {}) {
    const times = Array.from({ length: 6 }, () => {
      // Written before the clock starts, so its own cost isn't measured.
      service.root.store.transaction(() => service.root.add('Change', {}))
      const before = process.cpuUsage()
      service.answer(endpointAddress(endpoint), body, data.token)
      // Processor time in microseconds, not time on the clock: 120,000 of `user` and 30,000 of
      // `system` make 150 ms.
      const { user, system } = process.cpuUsage(before)
      return (user + system) / 1000
    })
    // The fourth of six, the upper of the two in the middle; a slow first turn doesn't matter.
    return times.sort((a, b) => a - b)[3]!
  }
  const workbench = median(newfunctionApi.getListStaticAgreementBillData, { type: 0 })
  const queues = median(leaseApi.getShowPannelMyDeal)
  service.close()
  return { workbench, queues }
}

/**
 * One after the other, since parallel measurements would slow each other. `scroll` runs last,
 * while the table below is filled.
 */
const start = await login()
const kept = await keep()
const { first, median, left } = await openAndClose()
const large = await openLarge()
const many = await serveMany()
const figures: [figure: string, measured: number, unit: string, limit: number][] = [
  ['login: scripts, styles and fonts, compressed', start.kilobytes, 'kB', 100],
  ['login: files', start.files, '', 12],
  ['the whole app for later, compressed', kept.kilobytes, 'kB', 1500],
  ['the whole app for later: requests', kept.files, '', 50],
  ['the whole app for later, on a good network', kept.seconds, 's', 15],
  ['the first lease after a start', first, 'ms', 300],
  ['from a tap in the lease list to the lease with its data', median, 'ms', 100],
  ['longest frame on the first way down 1,000 leases', Math.floor(await scroll()), 'ms', 50],
  ['memory left by 100 leases', left, 'MB', 1],
  ['统计面板 with 2,000 leases', large.figures, 'ms', 1000],
  ['经营分析表 with 2,000 leases', large.report, 'ms', 1000],
  ['全部消息 with 2,000 leases', large.messages, 'ms', 500],
  ['work of the service on the workbench, with 100 times the sample', many.workbench, 'ms', 300],
  ['work of the service on all queues, with 100 times the sample', many.queues, 'ms', 300],
]
// Only the display is rounded: 100.04 against a limit of 100 shows as 100 and still gets ✗.
console.table(
  figures.map(([figure, measured, unit, limit]) => ({
    figure,
    measured: `${Math.round(measured * 10) / 10} ${unit}`,
    limit: `${limit} ${unit}`,
    '': measured > limit ? '✗' : '✓',
  })),
)
await browser.close()
close()
rmSync(dist, { recursive: true })
// Setting the code instead of calling `exit` lets the output finish. A value equal to its limit
// passes.
process.exitCode = figures.some(([, measured, , limit]) => measured > limit) ? 1 : 0
