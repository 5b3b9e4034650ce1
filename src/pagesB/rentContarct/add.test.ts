/*
 * Drives the lease form inside the running app by tapping and typing the texts a user sees, then
 * checks the screen, the current page, the toast and the requests that went out. New leases are
 * filled in field by field, while drafts, vacant rooms and reservations arrive through the query
 * of the page. Answers given with app.answer() stay in force until they are replaced, so a failure
 * has to be taken back before a retry can succeed. The expected dates are fixed and hold only
 * while the app's day is 2026-12-22.
 */
import { expect, test, vi } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { contractStates } from '@/records/contract'
import { surfaces } from '@/shell/feedback'
import { topPage } from '@/shell/stack'
import { openApp } from '../../../tests/app'
import { signLease } from '../../../tests/lease'

/** Opens a page below the form, which is told to reload. */
async function start() {
  const app = await openApp('pagesB/select/selectBank')
  const initData = vi.fn()
  // This has to happen before the form opens, while topPage still is the bank page. Added later,
  // the spy would belong to the form itself.
  topPage.value!.offers.add({ initData })
  return Object.assign(app, { initData })
}
type App = Awaited<ReturnType<typeof openApp>>
const company = '上海恒居房屋租赁有限公司'

/** The messages about missing fields, in the order of the form, with the user's answers. */
const questions: [toast: string, answer: (app: App) => Promise<void>][] = [
  [
    '请选择租客方',
    async (app) => {
      await app.tap('租客方')
      await app.type('请输入关键字搜索', '青禾\n')
      await app.tap('上海青禾软件有限公司')
    },
  ],
  [
    '请选择合约房源',
    async (app) => {
      await app.tap('选择房源')
      await app.type('请输入关键字搜索', '东城100\n')
      for (const room of ['1001', '1002']) await app.tap(`东城国际广场3栋1单元东城${room}`)
      await app.tap('确认选择')
    },
  ],
  ['请选择付租周期', async (app) => (await app.tap('付租周期'), app.tap('季度付'))],
  ['请填写租金', (app) => app.type('每月租金（元）', '6800')],
  ['请填写押金', (app) => app.type('押金（元）', '0')],
  ['请填写付租日', (app) => app.type('付租日天数', '5')],
  ['请填写物业费', (app) => app.type('物业管理费', '2')],
  ['请填写垃圾费', (app) => app.type('垃圾处理费', '30')],
]

test('a new lease can be added with its bills and is shown in the list', async () => {
  const app = await openApp('pagesB/rentContarct/index')
  await app.tap('新增合约')
  expect(app.screen()).toContain(company) // the default one
  // Each round submits the form with one more answer and expects the message for the next gap. The
  // table must therefore keep the order in which the form checks its fields.
  for (const [toast, answer] of questions) {
    await app.tap('下一步')
    expect(surfaces.toast?.text).toBe(toast)
    await answer(app)
  }
  await app.type('一次性费用', '500')
  await app.tap('下一步')

  const lease = app.request(leaseApi.createAgreenPrevBill)
  expect(lease).toMatchObject({
    fkCompanyName: company,
    fkCompanyContact: '林晓',
    fkTenantName: '上海青禾软件有限公司',
    showHouseName: '东城1001,东城1002',
    showHouseSize: '173.00',
    begDate: '2026-12-22',
    endDate: '2027-12-21',
    periodVal: 3,
    periodValName: '季度付',
    unitName: '月',
    periodUnit: '1',
    priceIssue: '6800',
    deposit: '0',
    commAmount: '500',
    configDelayDay: '7',
    dosTag: 0,
    callConfigValHour: '9',
  })
  expect(app.screen()).toContain('暂无数据') // no deposit, no bill
  await app.tap('租金账单')
  // The fourth quarter begins nine months after 2026-12-22, on 2027-09-22. Its bill is three
  // rents, 3 × 6800 = 20,400, and the pay day of 5 puts the planned collection five days earlier,
  // on the 17th.
  expect(app.screen()).toMatch(
    /4期、租金账单\s+账单金额：￥20,400.00\s+账单日期：2027-09-22\s+计划收款日期：2027-09-17/,
  )
  await app.tap('其他账单')
  expect(app.screen()).toContain('一次性费用')

  await app.tap('提 交')
  await app.tap('确定')
  // Apart from the nine bills, the saved lease has to equal the request that the bills were
  // calculated from. A field that changed between the two would leave bills that do not fit the
  // lease.
  const { billFormList, ...saved } = app.request(leaseApi.addRentAgreement)
  expect([saved, billFormList.length]).toEqual([lease, 9])
  expect(app.path).toBe('pagesB/rentContarct/index')
  expect(app.request(leaseApi.listRentAgreementNew)).toMatchObject({ status: contractStates.draft })
  expect(app.screen()).toMatch(/上海青禾软件有限公司\s+待锁定\s*东城1001,东城1002/)
  await app.tap('点此批量锁定')
  expect(app.screen()).toMatch(/东城1001,东城1002/)
})

test('a draft can be changed only after it has loaded, and saved only with its bills', async () => {
  const app = await start()
  const { id } = await signLease({ draft: true, deposit: '0' })
  app.answer(leaseApi.detailRentAgreement, { code: 500, msg: '系统繁忙' })
  await app.open('/pagesB/rentContarct/add', { id })
  expect([app.path, surfaces.toast?.text]).toEqual(['pagesB/rentContarct/add', '系统繁忙'])

  app.answer(leaseApi.detailRentAgreement)
  await app.tap('加载失败，点击重试')
  expect(app.screen()).toMatch(/季付[^]*3000/)
  await app.tap('选择房源') // its own rooms are not vacant, but may stay
  expect(app.screen()).toContain('已选择房源(1个)')
  await app.tap('确认选择')
  await app.type('租金（元）', '3200')
  app.answer(leaseApi.createAgreenPrevBill, { code: 500, msg: '系统繁忙' })
  // The form moves on although the bills could not be calculated, so the next page is reached
  // without them.
  await app.tap('下一步')
  app.answer(leaseApi.createAgreenPrevBill)
  await app.tap('提 交') // asks for the bills again
  await app.tap('上一步') // nothing is lost by it, so nobody asks
  await app.tap('下一步')
  await app.tap('提 交')
  await app.tap('确定')
  expect(app.request(newfunctionApi.editRentAgreement)).toMatchObject({ id, priceIssue: '3200' })
  expect([app.path, app.request(leaseApi.addRentAgreement).id]).toEqual(['pagesB/select/selectBank', undefined])
  const { data } = await leaseApi.detailRentAgreement({ reqId: id })
  // Without a deposit the first bill is the first quarter's rent, 3 × 3200 = 9600. A stored 9000
  // would mean that the bills still came from the old rent of 3000.
  expect(data.billFormList[0].totalAmountReal).toBe(9600)
})

const room = { id: '7', houseNo: 'A-909', houseSize: 86.5, fkCompanyId: '3', fkCompanyName: '恒居东城', isSelect: 1 }
const reservation = {
  id: '5',
  company: { id: '3', name: '恒居东城', idno: '9131' },
  fkTenantName: '许诺',
  phone: '13800138009',
  moonRent: 4200,
  deposit: 1000,
  homeName: '东城909',
  dataList: [{ houseId: '7', houseName: '909', houseSize: 86.5 }],
}
// The first missing field tells how far the known values reach. The room brings no tenant, and the
// plain reservation no payment cycle. With 押二付三 the signs 二 and 三 become 2 and 3, which gives a
// deposit of 2 × 4200 = 8400 and the quarterly cycle, so the pay day is the next gap.
test.each([
  ['a vacant room', { houseInfoStr: room }, /恒居东城[^]*A-909[^]*86.50/, '请选择租客方', '2027-12-21'],
  ['a reservation', { reserveId: '5' }, /恒居东城[^]*许诺[^]*东城909[^]*86.50[^]*4200/, '请选择付租周期', '2028-12-21'],
  ['agreed terms', { reserveId: '6' }, /季度付[^]*4200[^]*8400/, '请填写付租日', '2028-12-21'],
])('a lease made from %s starts with the known values', async (_, query, known, missing, endDate) => {
  const app = await start()
  // Both reservations share one record. For id 6 the agreed cycle is added; for id 5 the condition
  // is false, and spreading false adds nothing.
  app.answer(appApi.selectPredetermineDetails, ({ id }) => ({
    data: { ...reservation, ...(id === '6' && { collectionCycle: '押二付三' }) },
  }))
  await app.open('/pagesB/rentContarct/add', query)
  expect(app.screen()).toMatch(known)
  expect(app.screen()).toContain(endDate)
  await app.tap('选择房源') // fixed
  await app.tap('下一步')
  expect([app.path, surfaces.toast?.text]).toEqual(['pagesB/rentContarct/add', missing])
})

test('the form of a lease shows the fields that fit its term', async () => {
  const app = await start()
  await app.open('/pagesB/rentContarct/add')
  const rows = () => ['免租期（天）', '递增涨幅'].map((row) => app.screen().includes(row))
  expect(rows()).toEqual([true, false])
  await app.tap('3年期')
  expect([app.screen().includes('2029-12-21'), ...rows()]).toEqual([true, true, true])
  await app.tap('付租周期')
  await app.tap('自定义周期')
  await app.tap('确 认')
  expect(surfaces.toast?.text).toBe('请输入自定义周期')
  await app.type('请输入自定义数', '15')
  await app.tap('日')
  await app.tap('确 认')
  expect(app.screen()).toMatch(/15日付\s+每日租金（元）/)
})

test('a lease that began in the past keeps its term, and bills only from the chosen day on', async () => {
  const app = await start()
  await app.open('/pagesB/rentContarct/add')
  await app.tap('2年期')
  expect(app.screen()).not.toContain('账单起始日')
  // Parts that are not named keep their value in the picker, so choosing just 2025年 turns
  // 2026-12-22 into 2025-12-22.
  const choose = async (row: string, ...parts: string[]) => {
    await app.tap(row)
    for (const part of [...parts, '确认']) await app.tap(part)
  }
  await choose('开始日期', '2025年')
  expect(app.screen()).toMatch(/2025-12-22[^]*2027-12-21[^]*签约日期\s+2025-12-22/)
  await choose('首期账单日', '2026年', '09月')
  // From 2025-12-22 to 2026-09-22 are 274 days. The number of days and the first bill day describe
  // the same day, so choosing the date rewrites the number.
  expect(app.screen()).toMatch(/账单起始日\D+274\D+首期账单日\s+2026-09-22/)
  await app.tap('付租周期')
  await app.tap('季度付')
  await app.type('每月租金（元）', '4800')
  expect(app.screen()).not.toContain('目前每月租金') // without an increase
  await app.type('递增比例', '5')
  // The second year starts on 2026-12-22, so the rent in force is already 4800 × 1.05 = 5040.
  expect(app.screen()).toMatch(/目前每月租金\s+￥5,040.00/)
  await app.tap('从2026-12-22起生成账单')
  expect(app.screen()).toMatch(/账单起始日\D+365\D/)
  await choose('开始日期', '2024年') // the year was wrong
  // The first bill day holds while the start moves back a year, so the distance grows from 365 to
  // 730 days.
  expect(app.screen()).toMatch(/账单起始日\D+730\D+首期账单日\s+2026-12-22/)
  await choose('开始日期', '2025年')
  await choose('结束日期', '12月', '31日')
  await choose('开始日期', '11月')
  expect(app.screen()).toMatch(/2025-11-22[^]*2027-12-31[^]*首期账单日\s+2026-12-22/) // was picked by hand
  await choose('开始日期', '2027年')
  expect(app.screen()).not.toContain('账单起始日')
})

test('the amount of a single bill of a draft can be adjusted', async () => {
  const app = await start()
  const { id, billFormList } = await signLease({ draft: true })
  await app.open('/pagesB/rentContarct/billList', { detailId: id, detailState: 1 })
  await app.tap('账单调整')
  await app.type('确认金额：', '')
  await app.tap('确认调整')
  expect(surfaces.toast?.text).toBe('请填写确认金额')
  await app.type('确认金额：', '5000')
  await app.type('备注：', '老客户')
  await app.tap('确认调整')
  expect(app.screen()).toContain('终止时可退还的押金也会减少') // nothing else goes back then
  await app.tap('确定')
  expect(app.request(leaseApi.updateRentAgreementBillAmount)).toEqual({
    fkAgreementBillId: billFormList![0]!.id,
    revision: expect.any(String),
    billName: '押金账单',
    totalAmountAble: 6000,
    totalAmountReal: '5000',
    totalMemo: '老客户',
  })
  expect(app.screen()).toMatch(/账单金额：￥6,000.00\s+确认金额：￥5,000.00[^]*调整备注：老客户/)
  expect(app.initData).toHaveBeenCalledOnce()

  // too low by mistake: raising it asks nothing
  await app.tap('账单调整')
  await app.type('确认金额：', '5500')
  // 5500 is above the 5000 now in force, though still below the agreed 6000. The comparison is
  // with the current amount, so no dialog has to be confirmed.
  await app.tap('确认调整')
  expect(app.screen()).toMatch(/确认金额：￥5,500.00/)
})

test('after another company is chosen, the selection of rooms begins without those of the former one', async () => {
  const app = await start()
  const { id } = await signLease({ draft: true })
  await app.open('/pagesB/rentContarct/add', { id })
  // Reads how many rooms are preselected for a company. Going back without confirming leaves the
  // rooms of the lease untouched for the next call.
  const chosen = async (name: string) => {
    await app.tap('出租方')
    await app.tap(name)
    await app.tap('选择房源')
    const [, count] = /已选择房源\((\d+)个\)/.exec(app.screen())!
    await app.back()
    return count
  }
  // The order matters: the draft's own room comes back once its company is chosen again, which
  // shows that the detour did not drop it.
  expect([await chosen('恒居商务'), await chosen(company)]).toEqual(['0', '1'])
})
