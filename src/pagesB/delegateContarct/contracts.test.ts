/*
 * Drives the pages of owners' contracts by the texts on the screen, and checks what is shown,
 * which request went out and what the service holds afterwards. Tests that need an existing
 * contract start from openContract, whose `read` asks the service again on each call. Pages and
 * direct API calls reach the same service, so a direct call plays the part of a colleague, and an
 * open page has to be reloaded to learn of it. The expected dates rest on a clock that stands at
 * 2026-12-22.
 */
import { expect, test, vi } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { phoneStorage } from '@/platform/storage'
import type { RentContract } from '@/records/contract'
import type { OwnerBill } from '@/records/ownerBill'
import { surfaces } from '@/shell/feedback'
import { minus, showAmount, sum } from '@/utils/money'
import { registerPayment } from '../../../service/model/payments'
import { openApp } from '../../../tests/app'
import { newApplication, sheetFor } from './application'

const list = 'pagesB/delegateContarct/index'

/**
 * The list is opened first so that it lies under the detail page, which is where ending a contract
 * or changing its owner leads back to. Object.assign extends the app object itself: a copy would
 * keep the `path` of this moment.
 */
async function openContract(name: string) {
  const app = await openApp(list)
  const id = app.service.sample(`contract.${name}`)
  await app.open('/pagesB/delegateContarct/detail', { id, showOpt: 2 })
  const read = async () => (await leaseApi.detailRentContract<RentContract>({ reqId: id })).data
  return Object.assign(app, { id, read })
}

test('an owner’s contract can be added with its bills and is shown in the list', async () => {
  const app = await openApp(list)
  await app.tap('新增合约')
  // Each pair holds the complaint expected while a field is missing and the step that fills it.
  // The order is that of the form's own checks, since every press of 下一步 must name the next gap
  // and no other.
  for (const [fault, answer] of [
    ['请先选择出租方', async () => (await app.tap('出租方'), app.tap('高志强'))],
    [
      '请选择合约房源',
      async () => {
        await app.tap('选择房源')
        document.querySelector<HTMLElement>('.pick-list [role=checkbox], .card [role=checkbox]')!.click()
        await app.tap('确认选择')
      },
    ],
    ['请选择付租周期', async () => (await app.tap('付租周期'), app.tap('半年付'))],
    ['请填写租金', () => app.type('每月租金（元）', '1000')],
    ['请填写押金', () => app.type('押金（元）', '2000')],
    ['请填写物业费', () => app.type('物业管理费', '0')],
    ['请填写垃圾费', () => app.type('垃圾处理费', '0')],
  ] as const) {
    await app.tap('下一步')
    expect(surfaces.toast?.text).toBe(fault)
    await answer()
  }
  expect(app.screen()).toMatch(/承租方\s+\S+公司/) // that of the room
  await app.type('装修免租期（月）', '2')
  // With 1000 a month paid half-yearly, a period costs 6000. The two free months come off the
  // first one, which leaves 4000, and the second is charged in full.
  await app.tap('下一步')
  await app.tap('租金账单')
  expect(app.screen()).toMatch(/1期、租金账单[^]*￥4,000.00[^]*2期、租金账单[^]*￥6,000.00/)
  await app.tap('保 存')
  await app.tap('确定')
  const sent = app.request(leaseApi.addRentContract)
  expect(sent).toMatchObject({ name: '高志强的合约', begDate: '2026-12-22', endDate: '2031-12-21', freeMonthNum: '2' })
  // Five years of half-yearly rent give ten bills, so one of the eleven rows is not rent.
  expect([app.path, sent.billFormList.length]).toEqual([list, 11])
})

test('a contract made from a room takes the room’s company and the owner’s bank account', async () => {
  await openApp(list)
  const { data: rooms } = await leaseApi.listOptionHouseList({ optionUseFlag: 2 })
  const { id: fkHousingId, tenantOwnerId: fkOwnerId, tenantOwnerName: fkOwnerName, fkCompanyId } = rooms[0]
  const term = { begDate: '2027-01-01', endDate: '2027-12-31' }
  const billFormList = [{ type: 1, totalAmountAble: 100, billDate: term.begDate }]
  // The form names neither the company nor the owner's telephone and bank account, so whatever the
  // saved contract holds of these was filled in by the service.
  const form = { ...term, fkOwnerId, fkOwnerName, housingFormList: [{ fkHousingId }], billFormList }
  const { data: saved } = await leaseApi.addRentContract(form)
  const { data: contract } = await leaseApi.detailRentContract({ reqId: saved.id })
  expect(contract).toMatchObject({
    fkCompanyId,
    fkOwnerTel: expect.stringMatching(/\d/),
    fkOwnerBankNo: expect.stringMatching(/\d/),
  })
})

test('an owner’s contract can be ended on its own days and settled later', async () => {
  const app = await openContract('main')
  await app.tap('终止')
  await app.type('备注', '提前收回')
  await app.tap('确认终止')
  await app.tap('确定')
  // Only the memo is typed, so the three days sent are the ones the form proposes.
  const day = '2026-12-22'
  const dates = { abortDate: day, abortDateRent: day, abortDateProperty: day }
  expect(app.request(leaseApi.updateRentContractStatus)).toMatchObject({ reqId: app.id, ...dates, memo: '提前收回' })
  expect(app.path).toBe(list)

  await app.open('/pagesB/delegateContarct/detail', { id: app.id, showOpt: 2 })
  await app.tap('结算')
  const { deposit } = await app.read()
  // the owner returns the rent that was paid in advance
  const [, ahead] = /预付款\s+￥([\d,.]+)/.exec(app.screen())!
  // The amount is read as printed, with thousands separators, and Number would turn "1,200.00"
  // into NaN.
  const given = Number(ahead!.replaceAll(',', ''))
  await app.type('业主租金', '1200')
  await app.tap('提 交')
  await app.tap('确定')
  // The 1200 is taken off what the owner has to return. With a deposit of 20160 and 10000 paid in
  // advance, total would be 30160 and realAmount 28960.
  expect(app.request(newfunctionApi.createRentContractBillAbort)).toMatchObject({
    id: app.id,
    deposit,
    total: sum([deposit, given]),
    realAmount: minus(sum([deposit, given]), 1200),
  })
  expect([app.path, (await app.read()).adviceTag]).toEqual(['pagesB/delegateContarct/detail', 1])
})

test('an owner’s contract is settled as of today, and a withdrawn settlement keeps its day', async () => {
  const app = await openContract('main')
  // Three different days tell the sources apart: the contract ended on the 10th, today is the
  // 22nd, and the settlement made below is dated the 15th. The form has to propose the 22nd at
  // first and the 15th once that settlement is withdrawn.
  const last = '2026-12-10'
  const dates = { abortDate: last, abortDateRent: last, abortDateProperty: last }
  await leaseApi.updateRentContractStatus({ reqId: app.id, ...dates })
  const form = () => app.open('/pagesB/delegateContarct/returnFree', { id: app.id, returnType: 1 })
  await form()
  expect(app.screen()).toMatch(/结算日期\s+2026-12-22/)
  const inFeeItemList = [{ id: '7', name: '水费', amount: 1 }]
  await newfunctionApi.createRentContractBillAbort({ id: app.id, abortDate: '2026-12-15', inFeeItemList })
  // The settlement is withdrawn by way of the bill of type 4 that it left on the contract, so the
  // contract has to be read again to get the id.
  const { id } = (await app.read()).billFormList!.find(({ type }: { type?: unknown }) => type === 4)!
  await newfunctionApi.otherBillCancel({ reqId: id })
  await form()
  expect(app.screen()).toMatch(/结算日期\s+2026-12-15/)
})

test('a contract can end again after an end without an answer was undone', async () => {
  const app = await openContract('main')
  const end = async () => {
    for (const text of ['终止', '确认终止', '确定']) await app.tap(text)
  }
  // The service carries the request out but the page gets no reply, so the contract has ended
  // while the page doesn't know it. Going back and reloading brings up the button that undoes the
  // end.
  await app.unanswered(end)
  await app.back()
  await app.pullDown()
  for (const text of ['撤销终止', '确定']) await app.tap(text)
  await app.open('/pagesB/delegateContarct/detail', { id: app.id, showOpt: 2 })
  // The same steps on the same day make a request like the first one. It has to take effect again
  // and not pass for a repeat of the one that was undone.
  await end()
  expect([surfaces.toast?.text, (await app.read()).abortDate]).toEqual(['终止成功', '2026-12-22'])
})

test('a contract can pass to another owner, and paid bills stay with the former one', async () => {
  const app = await openContract('main')
  const before = await app.read()
  // The first unpaid rent bill goes on a sheet with status 1, a draft, unlike the status 2 of a
  // submitted request. A draft must not tie the bill to the former owner.
  const next = before.billFormList!.find(({ type, payStatus }) => type === 2 && payStatus === 0)!
  const childList = [{ id: next.id, newAmount: next.totalAmountReal }]
  await newfunctionApi.saveContractBillPayPart({ summaryName: '草稿', billType: 2, status: 1, childList })
  await app.pullDown()
  await app.tap('更换业主')
  await app.tap('确认更换')
  expect(surfaces.toast?.text).toBe('请选择业主')
  await app.tap('选择业主')
  await app.tap('朱慧敏')
  await app.tap('确认更换')
  // the new owner gets bills that are only on a draft sheet
  const rent = '2026-11-01 ~ 2027-04-30的租金已付给原业主60,480.00元。'
  // Given a string, toMatch looks for it literally, so the question mark at the end is an ordinary
  // character.
  expect(app.screen()).toMatch(
    `押金20,160.00元已付给原业主，终止时向新业主收回。${rent}附件中的证件是原业主的，更换后请重新上传。确认更换业主?`,
  )
  await app.tap('确定')
  const contract = await app.read()
  expect([app.path, contract.name]).toEqual([list, '朱慧敏的合约'])
  const owners = await Promise.all(
    contract.billFormList!.map(async ({ id, auditAmount }) => {
      const { data } = await leaseBaseApi.getDetailRentContractBill({ reqId: id })
      return `${auditAmount > 0} ${data.fkTenantNameAgreement}`
    }),
  )
  // The set folds the bills into pairs of "has been paid" and owner. A paid bill under the new
  // owner, or an unpaid one left with the former, would add a third pair.
  expect(new Set(owners)).toEqual(new Set([`true ${before.fkOwnerName}`, 'false 朱慧敏']))

  await app.open('/pagesB/delegateContarct/detail', { id: app.id })
  await app.tap('更换记录')
  expect(app.screen()).toMatch(/日志记录\(1\)[^]*更换前：顾明远[^]*更换后：朱慧敏[^]*林晓/)
})

test('before a contract passes to another owner, the user reads what has left and what still waits to be paid', async () => {
  const app = await openContract('main')
  const w = app.service.world(phoneStorage.mobileInfo!.token)!
  const { billFormList } = await app.read()
  const paid = billFormList!.filter(({ auditAmount }) => auditAmount > 0)
  const next = billFormList!.find(({ type, payStatus }) => type === 2 && payStatus === 0)!
  // The paid bills are raised by 3000 before the payments are registered, which gives them an open
  // amount to pay from. Number keeps the plus an addition should the amount come as a string.
  w.store.transaction(() => {
    for (const { id, totalAmountReal } of paid)
      w.put('RentContractBill', id, { totalAmountReal: Number(totalAmountReal) + 3000 })
    for (const { id } of [...paid, next]) registerPayment(w, id, { planAmount: 3000 })
  })
  await app.pullDown()
  for (const text of ['更换业主', '选择业主', '朱慧敏', '确认更换']) await app.tap(text)
  const waits = '将付给原业主3,000.00元。要付给新业主，请先驳回这笔付款。'
  // The waiting payment is named three times: after the deposit, after the rent already paid and
  // for the next period. 另 stands before it only where something has been paid already.
  expect(app.screen()).toContain(
    `押金20,160.00元已付给原业主，终止时向新业主收回。另${waits}` +
      `2026-11-01 ~ 2027-04-30的租金已付给原业主60,480.00元。另${waits}2027-05-01 ~ 2027-10-31的租金${waits}附件`,
  )
})

test('a payment can be requested in parts, up to the open amount', async () => {
  const app = await openContract('main')
  const { billFormList } = await app.read()
  const bill = billFormList!.find(({ payStatus }) => payStatus === 0)!
  await app.open('/pagesB/delegateContarct/payRecord', { id: bill.id })
  await app.tap('发起付款申请')
  await app.tap('部分付款')
  // One cent over the bill is refused, so the limit is the full amount itself.
  for (const [amount, fault] of [
    ['', '请输入支付金额'],
    ['-1', '请输入正确的金额'],
    [String(bill.totalAmountReal + 0.01), `发起金额应小于等于账单金额${bill.totalAmountReal}`],
  ] as const) {
    await app.type('付款金额：', amount)
    await app.tap('确认提交')
    expect(surfaces.toast?.text).toBe(fault)
  }
  await app.type('付款金额：', '100')
  await app.tap('确认提交')
  await app.tap('确定')
  expect(app.request(newfunctionApi.saveContractBillPayPart)).toMatchObject({
    summaryName: expect.stringMatching(/^云栖101,云栖102.+付款$/),
    dataType: 210,
    status: 2,
    objPersonType: 5,
    childList: [{ id: bill.id, newAmount: '100', oldAmount: bill.totalAmountReal, payStatus: 1, img: '' }],
  })
  // A requested amount counts in totalAmountPay at once, while the request is still being
  // examined.
  const after = (await app.read()).billFormList!.find(({ id }) => id === bill.id)!
  expect([app.path, after.totalAmountPay]).toEqual(['pagesB/delegateContarct/detail', 100])

  // somebody else has applied for the amount that the page still shows as open
  await app.open('/pagesB/delegateContarct/payRecord', { id: bill.id })
  expect(app.screen()).toMatch(/发起日期：2026-12-22\s*审核中\s*付款金额：￥100.00/)
  const { childList, ...sheet } = app.request(newfunctionApi.saveContractBillPayPart)
  // totalAmountSurplus is dropped from the copy because it states the open amount from before the
  // first 100 was requested, which no longer holds.
  const [{ totalAmountSurplus: _, ...child }] = childList
  await newfunctionApi.saveContractBillPayPart({ ...sheet, childList: [child] })
  await app.tap('发起付款申请')
  await app.tap('确认提交')
  await app.tap('确定')
  expect([app.path, surfaces.toast?.text]).toEqual([
    'pagesB/delegateContarct/payRecord',
    '该账单刚有变动，请核对后重试',
  ])
  // On a bill of 1000 the two earlier requests leave 800, which the page has shown since its
  // refusal. This third one leaves 700 behind its back.
  await newfunctionApi.saveContractBillPayPart({ ...sheet, childList: [child] })
  await app.tap('免付款')
  await app.tap('确定')
  const { totalAmountSurplus } = app.request(newfunctionApi.editRentContractBill)
  const { data: now } = await leaseBaseApi.getDetailRentContractBill({ reqId: bill.id })
  // The waiver was sent with the 800 of the page and must not go through: 700 stay open. The
  // second try below, made with the new amount, does waive them.
  expect([now.payStatus, now.totalAmountSurplus]).toEqual([1, totalAmountSurplus - 100])
  for (const text of ['免付款', '确定']) await app.tap(text)
  await app.open('/pagesB/delegateContarct/payRecord', { id: bill.id })
  expect(app.screen()).toContain(`${showAmount(now.totalAmountSurplus)}元`)
})

test('a payment request that got no answer and that a colleague withdrew is stored when it is sent again', async () => {
  const app = await openContract('main')
  const bill = (await app.read()).billFormList!.find(({ payStatus }) => payStatus === 0)!
  const asked = async () => (await app.read()).billFormList!.find(({ id }) => id === bill.id)!.totalAmountPay
  await app.open('/pagesB/delegateContarct/payRecord', { id: bill.id })
  const apply = async () => {
    for (const text of ['发起付款申请', '确认提交', '确定']) await app.tap(text)
  }
  await app.unanswered(apply)
  // The page never learned the id of its sheet, so the newest one is taken from the store.
  const { id } = app.service.world(phoneStorage.mobileInfo!.token)!.all('RentCollect').at(-1)!
  expect(await asked()).toBe(bill.totalAmountReal)
  await newfunctionApi.collectPayCancel({ reqId: id })
  await leaseApi.saveCollectProperty({ fkCollectId: id, operaType: 3 })
  expect(await asked()).toBe(0)
  // The reload makes the page offer the open amount again. The request then equals the lost one,
  // yet it has to be stored as a new sheet.
  await app.pullDown()
  await apply()
  expect(await asked()).toBe(bill.totalAmountReal)
})

test('a payment request names the day of an earlier payment, and is the same after midnight', async () => {
  await openApp(list)
  const bill = { totalAmountSurplus: 1 } as OwnerBill
  const form = newApplication(bill)
  // The form was made on the 22nd and the clock moves on before it is sent. Its untouched date is
  // left out all the same, because it is compared with the form's own day. Compared with today,
  // the 22nd would go out as an earlier payment.
  vi.setSystemTime('2026-12-23T08:00')
  const daySent = (payDate: string) => sheetFor({ ...form, payDate }, bill).childList[0]!.payDate
  expect(['2026-10-08', form.payDate].map(daySent)).toEqual(['2026-10-08', undefined])
})

test('a payment request for many rooms is named after the first of them', () => {
  // Written out, the 138 names would take 827 characters. The summary has to stop after some 26 to
  // 46 of them and give the full count instead.
  const houseNamesAgreement = Array.from({ length: 138 }, (_, at) => `云栖${at + 101}`).join()
  const bill = { houseNamesAgreement, fkFeeItemName: '租金', totalAmountSurplus: 1 } as OwnerBill
  expect(sheetFor(newApplication(bill), bill).summaryName).toMatch(/^云栖101,.{20,40}等138间租金付款$/)
})
