/*
 * Records talks and payment reminders through the follow-up pages and compares the form, the
 * request and the list entry that results. The reminder test swaps the service's answer for the
 * bills of a room: a reply given to `app.answer` stays in force until the next call, and a call
 * without one brings the real service back. `sent` is the running log of requests, used to show
 * that nothing was saved.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

test('a new viewing is first in its list, and a corrected talk keeps its type', async () => {
  const app = await openApp('pagesB/follow/follow', { type: 2 })
  await app.tap('新增跟进')
  await app.tap('提 交')
  expect(surfaces.toast?.text).toBe('请选择跟进房源')
  await app.tap('跟进房源')
  // The rooms are tapped in this order, and both the joined names and housingIdList have to keep
  // it.
  await app.tap('滨江102')
  await app.tap('东城101')
  await app.tap('确认选择')
  await app.tap('跟进对象')
  await app.tap('崔浩')
  await app.tap('提 交')
  expect(surfaces.toast?.text).toBe('请输入跟进内容')
  await app.tap('跟进方式')
  await app.tap('线下沟通')
  await app.tap('提 交')
  await app.tap('确定')
  // followStyle 4 stems from the choice of 线下沟通. The seconds are left open because they depend on
  // how long the steps take.
  expect(app.request(leaseApi.addFollow)).toMatchObject({
    followStyle: 4,
    objPersonType: 6,
    objPersonName: '崔浩',
    showHouseNames: '滨江102,东城101',
    housingIdList: [{ housingName: '滨江102' }, { housingName: '东城101' }],
    followTime: expect.stringMatching(/^2026-12-22 09:00:\d\d$/),
  })
  // The entry must follow the heading of the day directly, which proves that it comes first.
  expect(app.screen()).toMatch(/2026-12-22 星期二\s*滨江102,东城101-崔浩/)

  await app.tap('滨江102,东城101-崔浩')
  await app.tap('修 改')
  await app.type('跟进内容', '改约周五')
  await app.tap('提 交')
  await app.tap('确定')
  // Only the text was changed, so a form that fell back to its default way of contact would show
  // here.
  expect(app.request(leaseApi.updateFollow)).toMatchObject({ followStyle: 4, content: '改约周五' })
  expect([app.path, app.screen()]).toEqual(['pagesB/follow/detail', expect.stringMatching(/线下沟通[^]*改约周五/)])
})

test('a payment reminder lists only what the tenant owes for the chosen room', async () => {
  const app = await openApp('pagesB/follow/followMoney')
  const { sent } = app
  const pick = async (room: string) => {
    await app.tap('跟进房源')
    await app.tap(room)
  }
  await app.tap('新增催款')
  await pick('109')
  expect(app.screen()).toMatch(/跟进对象：\s*白露\s*跟进账单：\s*租金账单（2026-10-31）/)
  app.answer(newfunctionApi.getPageListAgreementBillByHouse, { data: [] })
  await pick('108')
  // The label is followed at once by the next one: the bill of the room chosen before is gone.
  expect(app.screen()).toMatch(/跟进账单：\s*跟进内容/)

  // A failed query must not look like a tenant without debts, so here saving is refused and no
  // addFollow goes out.
  app.answer(newfunctionApi.getPageListAgreementBillByHouse, { code: 500, msg: '系统处理失败' })
  await pick('107')
  expect(app.screen()).not.toContain('账单')
  await app.tap('提 交')
  expect([surfaces.toast?.text, sent.some(({ name }) => name === 'addFollow')]).toEqual(['请选择催款账单', false])

  app.answer(newfunctionApi.getPageListAgreementBillByHouse)
  await pick('109')
  await app.tap('提 交')
  await app.tap('确定')
  expect(app.request(leaseApi.addFollow)).toMatchObject({
    followStyle: 2,
    objPersonType: 6,
    objPersonName: '白露',
    showHouseNames: '东城109',
    billList: [{ fkAgreementBillName: '租金账单（2026-10-31）' }],
  })
  expect(app.screen()).toMatch(/星期二\s*东城109-白露\s*部分支付/)

  // it was for another room, whose tenant owes nothing
  app.answer(newfunctionApi.getPageListAgreementBillByHouse, { data: [] })
  await app.tap('东城109-白露')
  await app.tap('修 改')
  await pick('108')
  await app.tap('提 交')
  await app.tap('确定')
  await app.back()
  expect(app.screen()).toMatch(/东城108-/)
  // The first \S+ stands for the tenant, the second for the words before 支付, as in 部分支付. The
  // payment state of the former room's bill must not stick to the entry.
  expect(app.screen()).not.toMatch(/东城108-\S+\s*\S+支付/)
})

test('a follow-up that fails to load cannot be saved as a new one', async () => {
  const app = await openApp('pagesB/follow/follow', { type: 2 })
  app.answer(leaseApi.detailFollow, { code: 500, msg: '系统处理失败' })
  await app.open('/pagesB/follow/add', { id: '1' })
  // An empty form with a button would let the user save a second follow-up in place of the one
  // that was meant to be changed.
  expect(app.screen()).toContain('加载失败，点击重试')
  expect(app.screen()).not.toContain('提 交')
})
