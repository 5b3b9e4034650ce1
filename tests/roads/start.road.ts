/*
 * Walks through a first visit with no path and no login given: signing in, moving back and forward
 * in the browser, and reloading.
 */
import { expect, test } from 'vitest'
import { openRoad } from './road'

test('a user signs in on a new phone, opens a page, goes back in the browser and reloads', async () => {
  const app = await openRoad()
  await app.at('pagesA/login/appLogin')
  await app.type('请输入手机号', '13800138000')
  await app.type('请输入密码', 'marbeck123')
  await app.tap('登 录')
  await app.tap('同意')
  await app.tap('登 录')
  await app.at('pages/index/index')

  await app.tap('我的')
  await app.tap('联系我们')
  const opened = app.page.url()
  expect(opened).not.toContain('pages/profile/profile')
  await app.page.goBack()
  await app.at('pages/profile/profile')
  await app.page.goForward()
  await app.page.reload()
  await app.settle()
  expect(app.page.url()).toBe(opened)
  // Faults containing this text are tolerated; any other makes the test fail.
  expect(app.faults.filter((fault) => !fault.includes('本地服务未实现'))).toEqual([])
})
