/*
 * Covers two sets of pages in a simulated app: records of finished repairs with a cost for each
 * type, and reported repairs that move from open through assigned to closed. The tests tap through
 * the forms and compare the requests and the lists. Where a record must be incomplete, unavailable
 * or depend on a date, the answer of the service is replaced before the page asks for it.
 */
import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { surfaces } from '@/shell/feedback'
import { end, openApp } from '../../../tests/app'

test('a repair record adds up its types, and can be changed and deleted', async () => {
  const app = await openApp('pagesA/repaireManage/index')
  await app.tap('新增')
  await app.tap('提交')
  expect(surfaces.toast?.text).toBe('请选择房源')
  for (const text of ['选择房源', '东城101', '添加', '空调', '水电', '确认提交']) await app.tap(text)
  await app.type('空调', '100')
  await app.type('水电', '20.5')
  expect(app.screen()).toContain('120.5')
  // One type is picked a second time along with a new one. Three inputs, not four, show that it is
  // not added twice, and its amount of 20.5 survives.
  for (const text of ['添加', '水电', '墙面', '确认提交']) await app.tap(text)
  expect(document.querySelectorAll('.number-input')).toHaveLength(3)
  await app.tap('删除空调')
  expect(app.screen()).toContain('是否确认删除类型"空调"')
  for (const text of ['确定', '提交', '确定']) await app.tap(text)
  // With the 100 removed, the total is 20.5. The type without an amount adds nothing to it.
  expect(app.request(appApi.addRentRepairReport)).toMatchObject({
    status: 1,
    fkHousingName: '东城101',
    moneyTotal: 20.5,
    maintenanceTime: '2026-12-22 09:00:00',
    rentWarrantyCategoryList: [{ name: '水电', money: '20.5' }, { name: '墙面' }],
  })

  await app.tap('水电、墙面')
  expect([app.title, app.screen()]).toEqual(['修改', expect.stringContaining('20.5')])
  for (const text of ['删除', '确定']) await app.tap(text)
  expect(app.screen()).not.toContain('水电、墙面')
})

test('a repair record that fails to load cannot be saved as a new one', async () => {
  const app = await openApp('pagesA/repaireManage/index')
  app.answer(appApi.getRentRepairReportDetails, { code: 500, msg: '系统繁忙' })
  await app.tap('510.5')
  // No button at all may be left: saving a form that never received its record would create a
  // second one.
  expect([app.title, document.querySelector('.van-button')]).toEqual(['修改', null])
})

test('a stored repair record without a worker and a time gets none when it is opened', async () => {
  const app = await openApp('pagesA/repaireManage/index')
  // The answer leaves out the worker and the time. A new record presets the current time, but here
  // both fields must show their placeholders, or saving would invent data.
  app.answer(appApi.getRentRepairReportDetails, { data: { id: '7', fkHousingId: '1', fkHousingName: '东城101' } })
  await app.tap('510.5')
  expect(app.screen()).toMatch(/维修人员\s+请输入\s+维修时间\s+请选择/)
})

test('a repair can be reported, assigned and closed with its cost', async () => {
  const app = await openApp('pagesA/handleRepaire/myRepaire')
  for (const text of ['添加报修', '报修房源', '东城101']) await app.tap(text)
  await app.tap('提 交')
  expect(surfaces.toast?.text).toBe('请填写故障描述')
  await app.type('请描述您遇到的问题，建议上传图片', '电梯异响')
  for (const text of ['提 交', '确定']) await app.tap(text)
  expect([surfaces.toast?.text, app.screen()]).toEqual(['报修成功', expect.stringContaining('电梯异响')])
  // the tenant, as nobody else was entered
  expect(app.request(appApi.addRepair)).toMatchObject({
    name: expect.any(String),
    phone: expect.stringMatching(/^1\d{10}$/),
  })

  await app.open('/pagesA/handleRepaire/index')
  expect(app.request(appApi.getRentRepairReport)).toMatchObject({ status: 0, pageSize: 100 })
  await app.tap('电梯异响')
  await app.type('维修联系人', '葛师傅')
  for (const text of ['提 交', '确定']) await app.tap(text)
  expect(app.request(appApi.updateRentRepairReportToMai)).toEqual({ miName: '葛师傅', reqId: expect.any(String) })
  // The count is part of the tab's text: the test below starts with 3, and the repair just
  // assigned makes it 4.
  for (const text of ['处理中(4)', '电梯异响']) await app.tap(text)
  expect(app.screen()).toContain('葛师傅')
  await app.type('报修金额', '80')
  for (const text of ['提 交', '确定', '已处理(9)']) await app.tap(text)
  expect(app.screen()).toMatch(/￥1,540.00[^]*电梯异响/)
})

test('the contact of a repair is the tenant from the day on which their lease begins', async () => {
  const app = await openApp('pagesA/handleRepaire/add')
  const contact = async (startTime: string) => {
    // Replaces the room's answer before each choice, so that only the start of the lease differs.
    app.answer(leaseApi.detailHouse, { data: { tenant: { name: '许诺', phone: '13600000000', startTime } } })
    for (const text of ['报修房源', '东城101']) await app.tap(text)
    return document.querySelector('input')!.value
  }
  // Today is 2026-12-22: a lease that begins today supplies the contact, one that begins tomorrow
  // does not. The second call also shows that the earlier name is cleared.
  expect([await contact('2026-12-22'), await contact('2026-12-23')]).toEqual(['许诺', ''])
})

test('the cost of a repair comes back after the phone has ended the page for its camera', async () => {
  const app = await openApp('pagesA/handleRepaire/index')
  for (const text of ['处理中(3)', '空调不制冷']) await app.tap(text)
  await app.type('报修金额', '80.5')
  // The amount was typed but not submitted, so it can only come back from what the phone has kept.
  await end(app.back)
  await app.tap('空调不制冷')
  expect(app.screen()).toContain('80.5')
})
