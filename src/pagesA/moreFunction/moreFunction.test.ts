/*
 * Tests the choice of shortcuts in a simulated app. A preset answer makes the stored list empty in
 * one test and unavailable in the other, and is lifted before the service is needed again.
 */
import { expect, test } from 'vitest'
import { mobileApi } from '@/api/mobileApi'
import { openApp } from '../../../tests/app'

const page = 'pagesA/moreFunction/moreFunction'

test('shortcuts keep the order in which they were chosen, also on the home page', async () => {
  const app = await openApp('pages/index/index')
  app.answer(mobileApi.listUsuallyFunction, { data: [] })
  await app.open(page)
  app.answer(mobileApi.listUsuallyFunction)
  // the third tap takes the first one out again
  for (const name of ['楼盘管理', '出租合约', '楼盘管理', '楼盘管理']) await app.tap(name)
  await app.tap('保存')
  await app.back()
  // The name tapped first was removed and then added last, so it now follows the other one.
  expect(app.screen()).toMatch(/出租合约\s+楼盘管理\s+添加应用/)
})

test('a list of shortcuts that failed to load cannot be overwritten', async () => {
  const app = await openApp('pages/index/index')
  app.answer(mobileApi.listUsuallyFunction, { code: 500, msg: '系统繁忙' })
  await app.open(page)
  expect(app.screen()).toContain('楼盘管理')
  expect(app.screen()).not.toContain('保存')

  app.answer(mobileApi.listUsuallyFunction)
  await app.pullDown()
  expect(app.screen()).toContain('保存')
})
