/*
 * Checks the app as an installed program: starting without a connection, working with a private
 * server and moving to a new version. The first and last tests depend on a service worker, so they
 * wait for it before they cut the connection or publish anything. The last test changes the built
 * files and therefore serves a copy of its own. Where the page itself offers no way, such as
 * limiting storage, a DevTools session is used.
 */
import { cpSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, inject, onTestFinished, test } from 'vitest'
import { sampleLogins, samplePassword } from '../../service/kernel/sample'
import { openRoad, openServer, tapAll, voucher } from './road'

test('an installed app starts offline, and loads its data once the connection is back', async () => {
  const { page, at, screen, settle } = await openRoad('pages/index/index', 'admin', { keeps: true })
  const devtools = await page.context().newCDPSession(page)
  const { installabilityErrors } = await devtools.send('Page.getInstallabilityErrors')
  expect(installabilityErrors.map(({ errorId }) => errorId)).toEqual(['in-incognito']) // true for all test phones
  // Without an active worker nothing could answer the page once it is offline.
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))

  const address = page.url()
  await page.context().setOffline(true)
  // Leaving the app first makes the next step a full start from its address.
  await page.goto('about:blank')
  await page.goto(address)
  await at('pages/index/index')
  expect(await screen()).toContain('加载失败，点击重试')
  await page.context().setOffline(false)
  await page.getByText('收房租').waitFor()
  await settle()
  expect(await screen()).not.toContain('加载失败，点击重试')
  // Collects the paths of all requests in all caches, to show that neither answers of the service
  // nor uploaded files are kept there.
  const kept = await page.evaluate(async () => {
    const all = await Promise.all((await caches.keys()).map(async (name) => (await caches.open(name)).keys()))
    return all.flat().map(({ url }) => new URL(url).pathname)
  })
  expect(kept.filter((path) => /^\/(testapi|files)\//.test(path))).toEqual([])

  // a phone that can't read its cache loads from the network
  const [worker] = page.context().serviceWorkers()
  // The replacement is made inside the worker, where each lookup now rejects, so the reload
  // succeeds only if the worker turns to the network.
  await worker!.evaluate(() => void (Cache.prototype.match = () => Promise.reject(new Error('broken'))))
  await page.reload()
  await at('pages/index/index')
})

test('a private server is reached by its address and port, and shows what is uploaded there', async () => {
  // This is a second service beside the one that openRoad starts, so the app has to be pointed at
  // it by hand.
  const own = await openServer()
  const app = await openRoad('pagesA/login/appLogin')
  const { page, tap, type, at } = app
  await tapAll(app, '公有云', '确认')
  await type('登录地址', 'http://localhost')
  await type('端口', String(own.port))
  await tapAll(app, '保 存', '确定')
  await type('请输入手机号', sampleLogins.admin.phone)
  await type('请输入密码', samplePassword)
  await tapAll(app, '登 录', '同意', '登 录')
  await at('pages/index/index')

  await tapAll(app, '我的', '个人资料')
  // The listener must be in place before the tap that opens the chooser.
  page.once('filechooser', (chooser) => chooser.setFiles(voucher))
  await tap('头像')
  // The prefix proves that the picture comes from the private server. An image that has not loaded
  // yet has a naturalWidth of 0, hence the polling.
  const picture = page.locator(`img[src^="${own.url}/files/upload/"]`).last()
  await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBe(1)
})

test('a new version starts when the user agrees, and keeps what was typed', async () => {
  const dist = mkdtempSync(join(tmpdir(), 'marbeck-'))
  onTestFinished(() => rmSync(dist, { recursive: true }))
  // Other tests use the shared build at the same time, so its folders must not be renamed.
  cpSync(inject('dist'), dist, { recursive: true })
  const app = await openRoad('pagesB/rentContarct/add', 'admin', { keeps: true, dist })
  const { page, tap, type, at, settle, server } = app
  const deposit = page.getByLabel('押金（元）')
  await type('押金（元）', '6000')
  // Once a worker controls the page, a later controllerchange means that another one has taken
  // over.
  await page.waitForFunction(() => navigator.serviceWorker.controller)

  /** Publishes a new version: all files are in another folder, and only the page that starts them has changed. */
  async function update(version: string) {
    // Finds the folder that is in use now, so the function can run repeatedly: the second call
    // finds 'second' and renames it to 'third'.
    const [, folder = ''] = /assets\/(\w+)/.exec(readFileSync(join(dist, 'index.html'), 'utf8'))!
    renameSync(join(dist, 'assets', folder), join(dist, 'assets', version))
    // Both files name the folder. The last replacement also changes the entry for the start page,
    // so that it counts as changed too.
    for (const name of ['index.html', 'sw.js']) {
      const text = readFileSync(join(dist, name), 'utf8')
      writeFileSync(join(dist, name), text.replaceAll(folder, version).replace(/"\w+":\["\/"\]/, `"${version}":["/"]`))
    }
    await page.evaluate(async () => {
      // The handler is set before the events are sent, so the change can't be missed.
      const changed = new Promise((done) => (navigator.serviceWorker.oncontrollerchange = done))
      // the user comes back to the app, which listens for that some seconds after its start
      const coming = setInterval(() => dispatchEvent(new Event('visibilitychange')), 500)
      await changed
      clearInterval(coming)
    })
    await settle()
  }
  // Tells which version the page runs: 1 if its script comes from that folder, otherwise 0.
  const runs = (version: string) => page.locator(`script[src^="/assets/${version}/"]`).count()

  await update('second')
  await tapAll(app, '出租方', '取消')
  await at('pagesB/select/selectSonCompany')
  expect(await runs('second')).toBe(0)
  await tap('返回')
  await page.reload()
  await settle()
  expect(await runs('second')).toBe(1)

  // the phone has no space for two versions
  const devtools = await page.context().newCDPSession(page)
  const used = await page.evaluate(async () => (await navigator.storage.estimate()).usage!)
  // The quota equals what is already used, which leaves no room for further files.
  await devtools.send('Storage.overrideQuotaForOrigin', { origin: server.url, quotaSize: used })
  await update('third')
  // Refusing now leaves the user on the form, whereas after the previous update it led on to the
  // selection with the old version.
  await tapAll(app, '出租方', '取消')
  await at('pagesB/rentContarct/add')
  await tapAll(app, '出租方', '确定')
  await at('pagesB/select/selectSonCompany')
  expect(await runs('third')).toBe(1)
  await tap('返回')
  // The amount was typed before both updates and has survived the restarts.
  expect(await deposit.inputValue()).toBe('6000')
})
