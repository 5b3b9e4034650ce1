/** `npm run bench`: what people feel of the app on a phone, measured on the built app with the processor slowed four times. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { leaseApi } from '@/api/leaseApi'
import { startServer } from '../service/main'
import { openBrowser, openBrowserApp } from '../tests/browser'
import { build } from './build'

const dist = mkdtempSync(join(tmpdir(), 'marbeck-'))
await build(dist)
const { url, close } = await startServer({ dist })
const browser = await openBrowser()

async function slowed(path: string) {
  const app = await openBrowserApp(browser, { url, path, as: 'admin', keeps: true })
  const devtools = await app.page.context().newCDPSession(app.page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return { ...app, devtools }
}

/** Everything that a new phone fetches until somebody can sign in; pictures may come later. */
async function login() {
  const { page, close } = await openBrowserApp(browser, { url, path: 'pagesA/login/appLogin', keeps: true })
  const sizes = await page.evaluate(() =>
    (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name }) => /\.(js|css|woff2?|ttf)(\?|$)/.test(name))
      .map(({ encodedBodySize }) => encodedBodySize),
  )
  await close()
  return { kilobytes: sizes.reduce((sum, size) => sum + size, 0) / 1000, files: sizes.length }
}

const leases = 'pagesB/rentContarct/index'
const card = 'section.card button.tap'

/** Milliseconds from the tap on a lease until its tenant and bills have been painted. */
const openLease = (page: Page, number: number) =>
  page.evaluate(
    async ([card, number]) => {
      const entry = document.querySelectorAll<HTMLElement>(card as string)[number as number]!
      const began = performance.now()
      entry.click()
      while (!document.querySelector('header.card')) await new Promise(requestAnimationFrame)
      await new Promise(requestAnimationFrame)
      return performance.now() - began
    },
    [card, number],
  )

async function openAndClose() {
  const { page, devtools, settle, close } = await slowed(leases)
  const entries = await page.locator(card).count()
  async function visit(turn: number) {
    const time = await openLease(page, turn % entries)
    await page.goBack()
    await page.waitForFunction(() => !document.querySelector('header.card'))
    return time
  }
  const memory = async () => {
    await settle()
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6
  }
  for (let turn = 0; turn < 10; turn++) await visit(turn)
  const times = []
  const before = await memory()
  for (let turn = 0; turn < 100; turn++) times.push(await visit(turn))
  const left = (await memory()) - before
  await close()
  return { median: times.sort((a, b) => a - b)[50]!, left }
}

/** The longest frame while a finger throws a list of 1,000 leases down for the first time. */
async function scroll() {
  const { page, settle, close } = await slowed(leases)
  const asked = page.waitForResponse((response) => response.url().endsWith(leaseApi.listRentAgreementNew.path))
  await page.reload()
  const answer = await (await asked).json()
  const [first] = answer.data
  await page.route(`**${leaseApi.listRentAgreementNew.path}`, async (route) => {
    const row = first.rentAgreementBaseModels[0]
    const data = Array.from({ length: 1000 }, (_, at) => ({
      ...first,
      name: `租客 ${at}`,
      rentAgreementBaseModels: [{ ...row, id: String(at) }],
    }))
    await route.fulfill({ json: { ...answer, data, recordCount: 1 } }) // nothing is fetched on the way
  })
  await page.reload()
  await settle()
  const longest = await page.evaluate(async () => {
    const body = [...document.querySelectorAll('.body')].find((one) => one.scrollHeight > one.clientHeight * 100)
    if (!body) throw new Error(`the list did not come: ${document.body.innerText.slice(0, 200)}`)
    let longest = 0
    let last = await new Promise(requestAnimationFrame)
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

const start = await login()
const { median, left } = await openAndClose()
const figures: [figure: string, measured: number, unit: string, limit: number][] = [
  ['login: scripts, styles and fonts, compressed', start.kilobytes, 'kB', 100],
  ['login: files', start.files, '', 12],
  ['from a tap in the lease list to the lease with its data', median, 'ms', 100],
  ['longest frame on the first way down 1,000 leases', Math.floor(await scroll()), 'ms', 50],
  ['memory left by 100 leases', left, 'MB', 1],
]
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
process.exitCode = figures.some(([, measured, , limit]) => measured > limit) ? 1 : 0
