/*
 * Adds and renames cost subjects and checks how the levels hang together. Both tests start from
 * `costs`, which switches the page to expenses, and the names they tap have to exist there.
 */
import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { openApp } from '../../../../tests/app'

async function costs() {
  const app = await openApp('pagesB/manager/freeItemManager/freeItemManager')
  await app.tap('支出')
  return app
}

test('a subject of the third level is listed under its parent, and logged', async () => {
  const app = await costs()
  await app.tap('房源成本')
  await app.tap('新建二级科目')
  // The level has to be switched to the third before a parent can be asked for; 确认 then takes the
  // one the picker stands on, 业主租金.
  for (const text of ['二级', '三级', '请选择', '确认']) await app.tap(text)
  await app.type('科目名称', '代管租金')
  await app.tap('提 交')
  await app.tap('确定')

  // The parent carries this suffix now that it has a child, and opens the third level.
  await app.tap('业主租金(含三级)')
  await app.tap('代管租金')
  expect(app.title).toBe('新增科目')
  expect(app.screen()).toMatch(/三级\s+上级科目\s+业主租金/)
  await app.back()
  await app.tap('业主租金')
  expect([app.title, app.screen()]).toEqual(['详情', expect.not.stringContaining('保 存')])
  await app.back()
  await app.back() // the third level
  await app.tap('操作记录')
  expect(app.screen()).toContain('新增科目“代管租金”')
})

test('a subject keeps its parent when the list of parents fails to load', async () => {
  const app = await costs()
  app.answer(leaseApi.listFreeItem, { code: 500, msg: '系统处理失败' })
  await app.tap('经营费用')
  await app.tap('编辑快递费')
  await app.type('科目名称', '快递与邮寄')
  await app.tap('保 存')
  await app.tap('确定')
  // The name of the parent has to come from the subject itself, as the list that would supply it
  // has failed.
  expect(app.request(appApi.updateRentFeeItem)).toMatchObject({ name: '快递与邮寄', parentName: '经营费用' })
  expect(app.screen()).toContain('快递与邮寄')
})
