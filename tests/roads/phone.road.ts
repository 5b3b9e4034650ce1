import { expect, test } from 'vitest'
import { openRoad } from './road'

test('a phone installs the app and starts it without a line; data are there once the line is back', async () => {
  const { page, at, screen, settle } = await openRoad('pages/index/index', 'admin', true)
  const devtools = await page.context().newCDPSession(page)
  const { installabilityErrors } = await devtools.send('Page.getInstallabilityErrors')
  expect(installabilityErrors.map(({ errorId }) => errorId)).toEqual(['in-incognito']) // as all phones here
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))

  const address = page.url()
  await page.context().setOffline(true)
  await page.goto('about:blank')
  await page.goto(address)
  await at('pages/index/index')
  expect(await screen()).toContain('加载失败，点击重试')
  await page.context().setOffline(false)
  await page.getByText('收房租').waitFor()
  await settle()
  expect(await screen()).not.toContain('加载失败，点击重试')
  const kept = await page.evaluate(async () => {
    const all = await Promise.all((await caches.keys()).map(async (name) => (await caches.open(name)).keys()))
    return all.flat().map(({ url }) => new URL(url).pathname)
  })
  expect(kept.filter((path) => /^\/(testapi|files)\//.test(path))).toEqual([])
})
