import { expect, test, vi } from 'vitest'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import { monthHeading, type RentWageBill, type RentWageBillEmp, type WageFeeItem } from '@/records/wage'
import { surfaces } from '@/shell/feedback'
import { give, topPage } from '@/shell/stack'
import { openApp } from '../../../tests/app'

const newcomer = { objPersonId: '1', objPersonName: '周敏', empTag: '1', yearMonthVal: '2026-12', fkCompanyId: '2' }

test('wage items typed before they have loaded stay, and cannot be saved until then', async () => {
  const app = await openApp('pages/index/index')
  app.answer(leaseBaseApi.getObjRentFeeItemByWage, { code: 500, msg: '系统繁忙' })
  await app.open('pagesC/salary/add', { str: newcomer })
  expect(app.screen()).toMatch(/收入\s[^]*基本工资[^]*支出\s[^]*个人社保/)
  await app.type('基本工资', '5000')
  await app.tap('完成录入')
  expect(surfaces.toast?.text).toBe('请填写岗位津贴')
  for (const name of ['岗位津贴', '生活补助', '全勤奖', '现金奖', '端口补助', '公司社保', '公司公积金'])
    await app.type(name, '0')
  for (const name of ['个人社保', '个人公积金', '扣款']) await app.type(name, '0')
  await app.type('个税', '42.3')
  app.answer(leaseBaseApi.getObjRentFeeItemByWage)
  await app.tap('完成录入')
  expect(app.request(leaseBaseApi.addRentWageBillEmp)).toBeUndefined()

  await app.type('个人社保', '100.1')
  app.answer(leaseBaseApi.addRentWageBillEmp, {})
  await app.tap('完成录入')
  await app.tap('确定')
  const sent: RentWageBillEmp = app.request(leaseBaseApi.addRentWageBillEmp)
  const totals = { amount: 4857.6, amountReal: 4857.6, amountEmp: 4857.6, amountEmpReal: 4857.6 }
  expect(sent).toMatchObject({ ...newcomer, ...totals, timeShow: '2026年12月' })
  const [first] = sent.empFeeFormList as [WageFeeItem]
  expect(first).toMatchObject({ fkFeeItemName: '基本工资', amount: '5000' })
  expect(first.fkFeeItemId).not.toBe('01')
})

test('a signature is dropped when the wages have changed since it was given', async () => {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(new Proxy({}, { get: () => () => {} }) as never)
  const statement = (amount: number) => ({
    data: { empName: '周敏', yearMonth: '2026年12月', sureTag: 0, itemList: [{ fkFeeItemId: '1', fkFeeItemName: '基本工资', amount, usingFlag: 1 }] }, // prettier-ignore
  })
  const app = await openApp('pages/index/index', {}, { as: 'member' })
  app.answer(workOvertimeApi.perWage, statement(5000))
  await app.open('pagesD/salary/salaryConfirm', { retId: '7' })
  expect(app.screen()).toMatch(/收入\s+基本工资/)
  await app.tap('提 交')
  expect(surfaces.toast?.text).toBe('请签名')

  app.answer(workOvertimeApi.uploadPicByBase, { msg: 'signature.png' })
  await app.tap('去签名')
  give(topPage.value!, 'signatureResult', 'data:image/png;base64,cG5n')
  await app.wait(1000)
  expect(app.screen()).toContain('重新签名')

  app.answer(workOvertimeApi.perSureWage, { code: 500, msg: '工资明细已变更，请核对后重新签名' })
  app.answer(workOvertimeApi.perWage, statement(4000))
  await app.tap('提 交')
  await app.tap('确定')
  expect(app.request(workOvertimeApi.perSureWage)).toEqual({ retId: '7', imgPath: 'signature.png' })
  expect(app.screen()).toMatch(/4,000.00[^]*去签名/)
})

test('a line left out of a payment stays out when the payment is refused', async () => {
  const app = await openApp('pages/index/index')
  const { data } = await leaseBaseApi.getPageListRentWageBill({ queryType: 21 })
  await app.open('pagesC/salary/salaryDetail', { id: data[0].id, checkStatus: 1 })
  const pay = () => app.request(leaseBaseApi.payRentWageFlow).ids.length
  app.answer(leaseBaseApi.payRentWageFlow, { code: 500, msg: '系统繁忙' })
  for (const text of ['审 核', '驳回', '确认提交', '确定']) await app.tap(text)
  const all = pay()
  await app.back()
  await app.tap('收款账户')
  for (let tries = 0; tries < 2; tries++) {
    for (const text of ['审 核', '驳回', '确认提交', '确定']) await app.tap(text)
    expect(pay()).toBe(all - 1)
    await app.back()
  }
})

test.each([
  ['admin', '未登记，请到“人员管理”中填写'],
  ['member', '未登记，请有“人员管理”权限的同事填写'],
] as const)('wages without an account tell the %s who can enter it', async (as, told) => {
  const app = await openApp('pages/index/index', {}, { as })
  app.answer(leaseBaseApi.getDetailRentWageBill, { data: { id: '7', empList: [{ id: '8', objPersonName: '周敏' }] } })
  await app.open('pagesC/salary/salaryDetail', { id: '7', checkStatus: 1 })
  expect(app.screen()).toContain(`收款账户：${told}`)
})

test('a member with wages from another company in the same month is named before saving', async () => {
  const app = await openApp('pages/index/index')
  const { data: sheets } = await leaseBaseApi.getPageListRentWageBill<RentWageBill[]>({ status: 5, queryType: 10 })
  const { data: sheet } = await leaseBaseApi.getDetailRentWageBill<RentWageBill>({ reqId: sheets[0]!.id })
  const { id: _, empFeeList = [], objPersonName, ...line } = sheet.empList[0]!
  await app.open('pagesC/salary/add', { str: { ...line, objPersonName, fkCompanyId: '2' } })
  for (const { fkFeeItemName, inputFlag } of empFeeList) if (inputFlag) await app.type(fkFeeItemName, '1')
  await app.tap('完成录入')
  expect(app.screen()).toContain(
    `${objPersonName}${monthHeading(sheet.yearMonthVal)}已有${sheet.fkCompanyName}的工资。确认完成录入"${objPersonName}"`,
  )
})
