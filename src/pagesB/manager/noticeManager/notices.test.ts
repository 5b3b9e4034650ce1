/*
 * Checks the order of pinned notices and what a reader without rights to change them gets to see.
 */
import { expect, test } from 'vitest'
import { openApp } from '../../../../tests/app'

const list = 'pagesB/manager/noticeManager/noticeManager'

test('the notice pinned last is above the others', async () => {
  const app = await openApp(list)
  // The state before is checked as well, so that the swapped order below can only come from the
  // new pin.
  expect(app.screen()).toMatch(/置顶 物业费付款[^]*年终聚餐报名/)
  await app.tap('置顶年终聚餐报名')
  await app.tap('确定')
  expect(app.screen()).toMatch(/置顶 年终聚餐报名[^]*物业费付款/)
})

test('a member who may only read notices is offered no changes', async () => {
  const app = await openApp(list, { optState: 2 }, { as: 'member' })
  expect(app.screen()).not.toMatch(/新增通知|管理分类/)
  await app.tap('年终聚餐报名')
  expect([app.title, app.screen()]).toEqual(['详情', expect.stringContaining('林晓')])
})
