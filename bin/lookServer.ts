/** Answers `npm run look`: one dev server and one browser for everybody, and for each call its own phone and records. */
import { randomUUID } from 'node:crypto'
import { rmSync } from 'node:fs'
import { createServer as listen } from 'node:http'
import { connect } from 'node:net'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import type { Page } from 'playwright-core'
import { createServer } from 'vite'
import { openBrowser, openBrowserApp } from '../tests/browser'
import type { Login } from '../tests/signIn'
import { folder, folderNow, root, socket } from './lookSocket'

const patience = 10 * 60_000

interface Call {
  path: string
  picture: string
  as: Login | 'none'
  steps: ['tap' | 'type', string][]
  full?: boolean
  large?: boolean
  keep?: string
}

const [vite, browser] = await Promise.all([
  createServer({
    root,
    cacheDir: folder,
    logLevel: 'warn',
    // pages must not change while a picture is taken
    server: { port: 0, host: '127.0.0.1', hmr: false },
  }).then((server) => server.listen()),
  openBrowser(),
])
const url = vite.resolvedUrls!.local[0]!.replace(/\/$/, '')

// the list of pages follows from the existing files
for (const event of ['add', 'unlink'] as const)
  vite.watcher.on(event, (file) => {
    const { moduleGraph } = vite.environments.client
    if (file.endsWith('.vue')) moduleGraph.onFileChange(join(root, 'src/load.ts'))
  })

async function look({ path, picture, as, steps, full, large, keep }: Call) {
  const headers = { 'x-data': keep ?? randomUUID() }
  const app = await openBrowserApp(browser, { url, path, as: as === 'none' ? null : as, scale: 2, headers })
  const top = decodeURI(new URL(app.page.url()).hash).slice(2)
  if (top.split('?')[0] !== path.replace(/^\/+/, '').split('?')[0])
    app.faults.push(`${path} did not open; this is ${top}`)
  if (large) await enlarge(app.page)
  try {
    for (const [step, value] of steps) {
      const [name = '', ...rest] = value.split('=')
      if (step === 'tap') await app.tap(value)
      else await app.type(name, rest.join('='))
    }
  } catch (error) {
    app.faults.push((error as Error).message)
  }
  if (full) await stretch(app.page)
  await app.page.screenshot({ path: picture })
  await app.close()
  return [picture, ...new Set(app.faults)].join('\n')
}

/** Enlarges text as phones do: fixed line heights grow with it, boxes don't. */
async function enlarge(page: Page) {
  await page.setViewportSize({ width: 360, height: 780 })
  await page.addStyleTag({ content: ':root:root { -webkit-text-size-adjust: 130% }' })
  await page.waitForTimeout(100)
}

/** Makes the screen as high as the top page is long. */
async function stretch(page: Page) {
  const more = await page.evaluate(() =>
    Math.max(0, ...[...document.querySelectorAll('.body')].map((body) => body.scrollHeight - body.clientHeight)),
  )
  const { width, height } = page.viewportSize()!
  await page.setViewportSize({ width, height: height + more })
  await page.waitForTimeout(100)
}

let calls = 0
let last = Date.now()
setInterval(async () => {
  const old = folderNow() !== folder
  if (calls || (!old && Date.now() - last < patience)) return
  await Promise.all([browser.close(), vite.close()])
  if (old) rmSync(folder, { recursive: true, force: true })
  process.exit()
}, 20_000)

const server = listen(async (request, response) => {
  calls++
  response.end(await look(JSON.parse(await text(request))).catch((error: Error) => error.stack))
  calls--
  last = Date.now()
})
server.on('error', () => {
  // Another server was quicker, or one has left its socket behind.
  connect(socket, () => process.exit()).on('error', () => {
    rmSync(socket, { force: true })
    server.listen(socket)
  })
})
server.listen(socket)
