/*
 * Follows reservations from registration to cancellation, default or a lease, in a simulated app.
 * The tests act through the visible texts and compare the requests and the screen. Two of them
 * change a record behind the back of an open form, to check that a decision based on outdated data
 * is refused and that the form then shows the current data.
 */
import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { phoneStorage } from '@/platform/storage'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

const list = 'pagesA/previewHouse/previewHouse'

test('a room can be reserved, its reservation changed and then cancelled', async () => {
  const app = await openApp(list)
  await app.tap('预定登记')
  await app.tap('提 交')
  expect(surfaces.toast?.text).toBe('请选择预定房源')
  await app.tap('预定房源')
  await app.type('请输入关键字搜索', '东城121\n')
  await app.tap('1210')
  await app.tap('确认选择')
  const typed = { '姓 名': '沈嘉禾', '电 话': '13916880000', 证件号码: '3101151990', '租 金': '9800', '定 金': '500' }
  for (const [label, text] of Object.entries(typed)) await app.type(label, text)
  await app.type('收款金额', '300')
  // Typing the deposit again also replaces the 300 entered as the amount received, so both are
  // sent as 600.
  await app.type('定 金', '600')
  const taps = ['证件类型', '身份证', '付款方式', '押二付六', '收款日期', '确认', '最晚签约日期', '确认']
  for (const text of [...taps, '提 交', '确定']) await app.tap(text)
  expect(app.path).toBe(list)
  expect(app.request(appApi.addPredetermineHome)).toMatchObject({
    id: '',
    homeName: '东城1210',
    showHouseSize: '86.50',
    deposit: '600',
    collectionMoney: '600',
    collectionCycle: '押二付六',
    memo: expect.stringMatching(/^约定事项：\n1/),
  })

  await app.tap('东城1210')
  await app.tap('修改')
  expect([app.title, app.screen().includes('房源面积')]).toEqual(['预定登记-修改', false])
  await app.tap('预定房源')
  await app.type('请输入关键字搜索', '东城12\n')
  for (const text of ['单元东城1210', '单元东城1209', '确认选择']) await app.tap(text)
  // The rooms were tapped as 1210 and then 1209, so the field does not list them in the order of
  // the taps.
  expect(app.screen()).toMatch(/预定房源\s*东城1209,东城1210/)
  await app.type('备注', '两行\n<b>文字')
  for (const text of ['提 交', '确定']) await app.tap(text)
  // The markup in the note must appear as the characters typed, not take effect as an element.
  expect(app.screen()).toContain('两行 <b>文字')
  for (const text of ['取消预定', '确定']) await app.tap(text)
  expect([app.path, app.screen()]).toEqual([list, expect.not.stringContaining('东城1210')])
})

test('a late client can be marked as in default, and a room that is still let cannot become a lease', async () => {
  const app = await openApp(list)
  await app.open('./detail', { id: app.service.sample('reservation.let') })
  await app.tap('预定转入住')
  expect(surfaces.toast?.text).toBe('不能转入住')
  await app.back()
  await app.open('./detail', { id: app.service.sample('reservation.late') })
  await app.tap('客户违约')
  await app.type('退还定金', '')
  await app.tap('确认提交')
  expect(surfaces.toast?.text).toBe('请输入退还定金')
  // The amount is refused only after the confirmation, and the form stays open so that it can be
  // corrected.
  await app.type('退还定金', '99999')
  for (const text of ['确认提交', '确定']) await app.tap(text)
  expect([surfaces.toast?.text, app.screen()]).toEqual([
    '退还定金不能超过已收的4,900.00元',
    expect.stringContaining('退还定金'),
  ])
  await app.type('退还定金', '100')
  for (const text of ['确认提交', '确定']) await app.tap(text)
  // The revision goes along with the request, which lets the service notice that the record has
  // changed since it was loaded.
  expect([app.path, app.request(newfunctionApi.defaultPredetermineHome)]).toEqual([
    list,
    {
      id: app.service.sample('reservation.late'),
      revision: expect.any(String),
      cashDate: '2026-12-22',
      amount: '100',
      deposit: '4900',
    },
  ])
  await app.open('./detail', { id: app.service.sample('reservation.late') })
  expect(app.screen()).toMatch(/客户违约[^]*2026-12-22[^]*退还定金\s*100.00/)
})

test('a client who was given more time meanwhile does not lose the earnest money', async () => {
  const app = await openApp(list)
  const w = app.service.world(phoneStorage.mobileInfo!.token)!
  const id = app.service.sample('reservation.late')
  await app.open('./detail', { id })
  await app.tap('客户违约')
  // Writes straight into the store of the service while the form is open, so the revision held by
  // the form is outdated.
  w.store.transaction(() => w.put('PredetermineHome', id, { lastSettleInTime: '2027-01-31' }))
  for (const text of ['确认提交', '确定']) await app.tap(text)
  expect(surfaces.toast?.text).toBe('此记录刚被修改过，请核对后重试')
  // After the refusal the page shows the new date and the actions of an ordinary reservation, and
  // the form for the default is gone.
  expect(app.screen()).toMatch(/2027-01-31[^]*取消预定/)
  expect(app.screen()).not.toContain('确认提交')
})

test('a lease is signed with the client and the room that a colleague has just chosen for its reservation', async () => {
  const app = await openApp(list)
  const w = app.service.world(phoneStorage.mobileInfo!.token)!
  const id = app.service.sample('reservation.main')
  // The rooms are split off because the two requests below reuse the other fields, each with rooms
  // of its own.
  const { housingIds, ...reservation } = w.get('PredetermineHome', id)!
  const [former] = housingIds
  const { fkCompanyId } = w.get('RentHousing', former)!
  // The replacement must be a room of the same company that can still be let, or the change of the
  // reservation would not lead to a valid lease.
  const free = w
    .by('RentHousing', 'fkCompanyId', fkCompanyId)
    .find(({ type, status, agreementStatus }) => type === 2 && status === 1 && agreementStatus === 0)!

  await app.open('/pagesB/rentContarct/add', { reserveId: id })
  const typed = { '押金（元）': '6000', 付租日天数: '5', 物业管理费: '2', 垃圾处理费: '30' }
  for (const [label, text] of Object.entries(typed)) await app.type(label, text)
  // The form has to load the reservation before the colleague changes it, otherwise there would be
  // no conflict.
  await app.tap('下一步')
  // the former room is reserved for somebody else by now
  await appApi.updatePredetermine({
    ...reservation,
    housingIds: [free.id],
    predetermineName: '许诺',
    phone: '13900001111',
  })
  // Works only after the update above, which releases the former room.
  await appApi.addPredetermineHome({ ...reservation, housingIds: [former] })
  const save = async () => {
    for (const text of ['提 交', '确定']) await app.tap(text)
  }
  await save()
  expect([app.path, surfaces.toast?.text]).toEqual([
    'pagesB/rentContarct/add',
    expect.stringContaining('有人刚修改了这条记录'),
  ])
  // The new client has been taken over, while the deposit of 6000 typed before the conflict is
  // kept.
  expect(app.screen()).toMatch(/许诺[^]*6000/)
  await app.tap('下一步')
  await save()
  const lease = w.all('RentAgreement').find(({ fkPredId }) => fkPredId === id)!
  expect([lease.fkTenantName, lease.housingFormList[0]!.fkHousingId]).toEqual(['许诺', free.id])
})
