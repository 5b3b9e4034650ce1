// @vitest-environment node
import { expect, test } from 'vitest'
import type { Endpoint } from '../../../src/api/endpoints'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { RentLend, RentLendBill } from '../../../src/records/loan'
import { sum } from '../../../src/utils/money'
import { openService } from '../../../tests/service'
import { balance } from '../../model/balance'
import { messagesOf, notify } from '../../model/messages'
import { deleteFlow } from '../../model/payments'

const today = '2026-12-22'
const agree = { status: 3, memo: '' }
const refuse = { status: 4, memo: '金额不符' }

/** A loan over four months that somebody has locked: 1,000 a month, and 10 for interest. */
async function begin(type: 1 | 2, terms: object = {}) {
  const service = await openService()
  const { ask, id } = service
  const loan = ask(leaseBaseApi.addRentLend, {
    type: String(type),
    fkCompanyId: id('company.main'),
    objPersonType: 10,
    objPersonId: id('person.partner'),
    objPersonName: '何丽娟',
    begDate: today,
    applyAmount: '4000',
    monthVal: '4',
    rateYear: '3',
    repayMethod: 5,
    billDayVal: '10',
    payConfigType: '1',
    payConfigValDay: '0',
    ...terms,
  })
  ask(leaseBaseApi.lockRentLend, { reqId: loan.id })
  const read = (): RentLend => ask(leaseBaseApi.getDetailRentLend, { reqId: loan.id })
  const bills = (kind: number) => read().lendBillItemList!.filter((bill) => bill.type === kind)
  const payment = (billId: string) => ask(leaseBaseApi.getPageListRentLendBillPay, { fkLendBillId: billId })[0].id
  const account = { cashDate: today, fkAccountId: id('account.main'), picPaths: '' }
  const holds = () => balance(service.w, service.w.need('RentAccount', id('account.main')))
  /** approves and pays a bill */
  function pay(billId: string) {
    ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [billId] })
    ask(leaseBaseApi.payRentLendFlow, { ...agree, ...account, ids: [payment(billId)] })
  }
  return { ...service, loanId: loan.id as string, read, bills, payment, account, holds, pay }
}

test('a loan is received, repaid in part by its plan, and settled by an early repayment', async () => {
  const { ask, answer, bills, read, payment, account, holds, pay } = await begin(1)
  const before = holds()
  const [money] = bills(1) as [RentLendBill]
  const arrived = { fkLendBillId: money.id, payDate: today, planAmount: '4000', commission: '' }
  ask(leaseBaseApi.saveRentLendBillPay, arrived)
  expect(answer(leaseBaseApi.saveRentLendBillPay, arrived).code).not.toBe(200)
  ask(leaseBaseApi.receiveRentLendFlow, { ...agree, ...account, ids: [payment(money.id)] })

  const [first, second] = bills(2) as [RentLendBill, RentLendBill]
  ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id: first.id, interest: '12.5', billActive: '按实际天数' })
  pay(first.id)
  expect(holds() - before).toBe(2987.5)
  expect(read()).toMatchObject({
    status: 2,
    totalAmountOk: 1012.5,
    totalAmountUn: 3030,
    planAmountUn: 3000,
    interestOk: 12.5,
  })

  const all = { fkLendBillId: second.id, repayType: '1', repayDate: today, repayDamages: '30' }
  ask(leaseBaseApi.dealRentLendBill, all)
  expect([bills(2).length, bills(5)[0]!.amountReal]).toEqual([1, 3030])
  ask(leaseBaseApi.auditRentLendBill, { ...refuse, ids: [bills(5)[0]!.id] })
  expect([bills(2).length, bills(5).length]).toEqual([4, 0])

  ask(leaseBaseApi.dealRentLendBill, all)
  pay(bills(5)[0]!.id)
  expect(read()).toMatchObject({ status: 3, statusDesc: '已结清', totalAmountUn: 0, interestOk: 42.5 })
  expect(holds() - before).toBe(-42.5)
})

test('a partial early repayment plans the rest anew, which can be submitted only once it is paid', async () => {
  const { ask, answer, bills, pay, read } = await begin(1, { repayMethod: 2 })
  const early = { fkLendBillId: bills(2)[0]!.id, repayType: 2, repayDate: today, surplusMonth: '2' }
  expect(answer(leaseBaseApi.dealRentLendBill, { ...early, repayAmount: '4000.01' }).msg).toContain('剩余本金')
  ask(leaseBaseApi.dealRentLendBill, { ...early, repayAmount: '1000' })
  const planned = bills(2)
  expect(planned.map(({ planAmount, interest }) => [planAmount, interest])).toEqual([
    [0, 7.5],
    [3000, 7.5],
  ])
  const next = { id: planned[0]!.id, interest: 7.5 }
  expect(answer(leaseBaseApi.updateRentLendBillPayCreateDate, next).code).not.toBe(200)
  pay(bills(5)[0]!.id)
  ask(leaseBaseApi.updateRentLendBillPayCreateDate, next)
  expect(read()).toMatchObject({ planAmountOk: 1000, planAmountUn: 3000, totalAmount: 4015 })
})

test('refused payments of a plan go with it when the early repayment before it is deleted', async () => {
  const { ask, answer, bills, pay, payment, w } = await begin(1, { repayMethod: 2 })
  const half = { fkLendBillId: bills(2)[0]!.id, repayType: 2, repayDate: today, surplusMonth: '2', repayAmount: '2000' }
  ask(leaseBaseApi.dealRentLendBill, half)
  const early = bills(5)[0]!.id
  pay(early)
  const next = bills(2)[0]!.id
  ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id: next, interest: 5 })
  ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [next] })
  ask(leaseBaseApi.payRentLendFlow, { ...refuse, ids: [payment(next)] })
  ask(workOvertimeApi.delOhterFlow, { reqId: payment(early), note: '记错' })
  ask(leaseBaseApi.auditRentLendBill, { ...refuse, ids: [early] })
  expect([bills(2).length, w.by('Payment', 'billId', next)]).toEqual([4, []])
  expect(answer(leaseBaseApi.getPageListRentLendBillPay, { queryType: 71 }).code).toBe(200)
})

test('an instalment cannot be submitted once an early repayment has replaced it', async () => {
  const { ask, answer, bills } = await begin(1)
  const [first, second] = bills(2) as [RentLendBill, RentLendBill]
  ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id: first.id, interest: 10 })
  ask(leaseBaseApi.auditRentLendBill, { ...refuse, ids: [first.id] })
  ask(leaseBaseApi.dealRentLendBill, { fkLendBillId: second.id, repayType: '1', repayDate: today })
  expect(bills(5)[0]!.amountReal).toBe(4000)
  expect(answer(leaseBaseApi.saveRentLendBill, { ...first, operateType: 2 }).code).not.toBe(200)
  expect(answer(leaseBaseApi.updateRentLendBillPayCreateDate, { id: second.id, interest: 10 }).code).not.toBe(200)
})

test.each([
  ['all at the end', 1, [168]],
  ['interest first', 2, [20, 120, 28]],
  ['equal instalments', 3, [20, 110.54, 23.56]],
  ['equal principal', 4, [20, 110, 23.33]],
  ['equal principal and interest', 5, [20, 120, 28]],
])('after an early repayment the interest of the days before it is still owed: %s', async (_, repayMethod, left) => {
  const terms = { begDate: '2026-10-15', applyAmount: 12000, monthVal: 12, rateYear: 12, repayMethod }
  const { ask, bills, pay, read, w } = await begin(1, terms)
  const repay = (more: object) =>
    ask(leaseBaseApi.dealRentLendBill, { fkLendBillId: bills(2)[0]!.id, repayDate: w.today, ...more })
  const owed = () => bills(2).filter(({ planAmount, curMonthVal }) => !planAmount && curMonthVal! <= left.length)

  repay({ repayType: 2, repayAmount: 2000, repayInterest: 100, surplusMonth: 5 })
  expect(owed().map(({ interest }) => interest)).toEqual(left)
  pay(bills(5)[0]!.id)
  expect(read()).toMatchObject({ planAmountOk: 2000, planAmountUn: 10000, interestOk: 100 })

  // repaid again on the same day: nothing is owed twice or lost
  repay({ repayType: 1 })
  pay(bills(5)[1]!.id)
  expect(bills(2).map(({ interest }) => interest)).toEqual(left)
  expect(bills(2).filter(({ payDateCreate }) => payDateCreate! > w.today)).toEqual([])
  for (const { id, interest } of bills(2)) {
    ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id, interest })
    pay(id)
  }
  expect(read()).toMatchObject({ totalAmountUn: 0, interestOk: sum([100, ...left]) })
})

test.each([
  ['2026-11-07', '10', 2, today, '2027-05-06', 6300],
  ['2026-11-07', '10', 1, today, '2027-05-06', 6300],
  ['2026-11-30', '28', 2, '2026-12-01', '2027-05-29', 6006.67],
])(
  'after a partial early repayment the interest goes on until the former last day (from %s, day %s, method %i)',
  async (begDate, billDayVal, repayMethod, repayDate, lastDay, interest) => {
    const terms = { begDate, billDayVal, repayMethod, applyAmount: 120000, monthVal: 6, rateYear: 12 }
    const { ask, bills } = await begin(1, terms)
    const part = { repayType: 2, repayAmount: 20000, surplusMonth: '' }
    ask(leaseBaseApi.dealRentLendBill, { fkLendBillId: bills(2)[0]!.id, repayDate, ...part })
    expect(bills(2).at(-1)!.billMemo).toContain(`~ ${lastDay}`)
    expect(sum(bills(2).map((bill) => bill.interest))).toBe(interest)
  },
)

test('what is left after an early repayment in the last month is due when the loan was', async () => {
  const { ask, bills } = await begin(1, { begDate: '2026-11-25', monthVal: 1, repayMethod: 2 })
  const [{ id, payDateCreate }] = bills(2) as [RentLendBill]
  ask(leaseBaseApi.dealRentLendBill, { fkLendBillId: id, repayType: 2, repayAmount: 1000, repayDate: today })
  expect(bills(2).map((bill) => [bill.planAmount, bill.payDateCreate])).toEqual([
    [0, payDateCreate],
    [3000, payDateCreate],
  ])
})

test('a partial early repayment plans no interest for days whose instalment is paid already', async () => {
  const terms = { begDate: '2026-11-07', repayMethod: 2, applyAmount: 120000, monthVal: 6, rateYear: 12 }
  const { ask, bills, pay } = await begin(1, terms)
  for (const { id, interest } of bills(2).slice(0, 2)) {
    ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id, interest })
    pay(id)
  }
  const part = { repayType: 2, repayAmount: 20000 }
  ask(leaseBaseApi.dealRentLendBill, { fkLendBillId: bills(2)[2]!.id, repayDate: today, ...part })
  expect(bills(2).map(({ billMemo, interest }) => [billMemo, interest])).toEqual([
    ['计息期 2026-11-07 ~ 2026-12-06', 1200],
    ['计息期 2026-12-07 ~ 2027-01-06', 1200],
    ['计息期 2027-01-07 ~ 2027-02-06', 1000],
    ['计息期 2027-02-07 ~ 2027-03-06', 1000],
    ['计息期 2027-03-07 ~ 2027-04-06', 1000],
    ['计息期 2027-04-07 ~ 2027-05-06', 1000],
  ])
})

test('a part-paid early repayment that is refused counts what was paid, and lowers the last instalments', async () => {
  const { ask, bills, payment, account, read } = await begin(1)
  ask(leaseBaseApi.dealRentLendBill, { fkLendBillId: bills(2)[0]!.id, repayType: '1', repayDate: today })
  const { id } = bills(5)[0]!
  ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [id], itemList: [{ billId: id, auditAmount: '1500' }] })
  ask(leaseBaseApi.payRentLendFlow, { ...agree, ...account, ids: [payment(id)] })
  ask(leaseBaseApi.auditRentLendBill, { ...refuse, ids: [id] })
  expect(bills(2).map(({ planAmount }) => planAmount)).toEqual([1000, 1000, 500, 0])
  expect(read()).toMatchObject({ planAmountOk: 1500, planAmountUn: 2500, totalAmountUn: 2540 })
})

test('when an early repayment is requested again, whoever pays reads that the money has left before', async () => {
  const { ask, bills, pay, payment } = await begin(1)
  const early = { fkLendBillId: bills(2)[0]!.id, repayType: 1, repayDate: today }
  ask(leaseBaseApi.dealRentLendBill, early)
  const paid = bills(5)[0]!.id
  pay(paid)
  ask(workOvertimeApi.delOhterFlow, { reqId: payment(paid), note: '日期有误' })
  ask(leaseBaseApi.dealRentLendBill, { ...early, repayInterest: 5 })
  ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [bills(5)[0]!.id] })
  const reqId = payment(bills(5)[0]!.id)
  expect(ask(leaseBaseApi.getDetailRentLendFlow, { reqId }).accountNews).toMatch(/^已付款4,000.00元.*日期有误/)
})

test('interest that is paid again after its flow was deleted proposes the day of that flow', async () => {
  const { ask, bills, payment, account } = await begin(1)
  const { id } = bills(2)[0]!
  const request = () => {
    ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id, interest: 10 })
    ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [id] })
  }
  request()
  ask(leaseBaseApi.payRentLendFlow, { ...agree, ...account, cashDate: '2026-11-20', ids: [payment(id)] })
  ask(workOvertimeApi.delOhterFlow, { reqId: payment(id), note: '科目有误' })
  request()
  expect(ask(leaseBaseApi.getDetailRentLendFlow, { reqId: payment(id) }).paidOn).toBe('2026-11-20')
})

test('whoever repays a loan reads that the lender has replaced the account that the loan names', async () => {
  const person = { objPersonType: 5, objPersonAccountNo: '111' }
  const { ask, bills, payment, w, id, loanId, does } = await begin(1, person)
  const owner = w.need('RentOwner', w.need('RentContract', id('contract.main')).fkOwnerId)
  does(() => w.put('RentLend', loanId, { objPersonId: owner.id }))
  for (const bankNo of ['111', '222']) ask(leaseApi.updateOwner, { ...w.need('RentOwner', owner.id), bankNo })
  ask(leaseBaseApi.dealRentLendBill, { fkLendBillId: bills(2)[0]!.id, repayType: 1, repayDate: today })
  const billId = bills(5)[0]!.id
  ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [billId] })
  const { accountNews } = ask(leaseBaseApi.getDetailRentLendFlow, { reqId: payment(billId) })
  expect(accountNews).toMatch(/的收款账户有变更.* 111”改为“.* 222”$/)
})

test('a returned instalment keeps its corrected amount, and the last ones make up for the principal', async () => {
  const { ask, answer, bills, read } = await begin(1)
  const { id } = bills(2)[0]!
  ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id, interest: 10 })
  const correct = (planAmount: string, amountReal: string) => {
    const body = { id, planAmount, interest: '12.345', amountAble: '1010', amountReal, operateType: 2 }
    return answer(leaseBaseApi.saveRentLendBill, body).msg
  }
  const sendBack = () => ask(leaseBaseApi.auditRentLendBill, { ...refuse, ids: [id] })
  for (const [planAmount, amountReal, principal, all] of [
    ['1000', '1012.3', [1000, 1000, 1000, 1000], 4042.3],
    ['2500', '2512.35', [2500, 1000, 500, 0], 4042.35],
    ['800', '812', [800, 1000, 1000, 1200], 4042],
  ] as const) {
    sendBack()
    expect(correct(planAmount, amountReal)).toBe('操作成功')
    expect([bills(2).map((bill) => bill.planAmount), read().totalAmount]).toEqual([principal, all])
  }
  sendBack()
  expect(correct('4000.01', '4010')).toBe('本金不能超过剩余本金')
  expect(correct('1000', '900')).toBe('复核金额不能小于本金')

  // 去支付 sends the amount that its dialog shows: the corrected one, until other interest is typed
  const pay = (interest: number, amountReal: number) => {
    ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id, interest, amountReal })
    return bills(2)[0]!.amountSubmit
  }
  expect(pay(12.35, 812)).toBe(812)
  sendBack()
  expect(pay(20, 820)).toBe(820)
  sendBack()
  expect(correct('800', '900')).toBe('操作成功')
  ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [id], itemList: [{ billId: id, auditAmount: 850 }] })
  sendBack()
  expect(pay(12.35, 900)).toBe(900)
})

test('once a wrong principal is corrected, the plan is as before, also after an early repayment', async () => {
  const { ask, bills, read } = await begin(1, { rateYear: '' })
  const plan = () => bills(2).map((bill) => [bill.planAmount, bill.amountReal, bill.payDateCreate, bill.statusDesc])
  const withdraw = (reqId: string) => ask(newfunctionApi.otherBillCancel, { reqId })
  const correct = (id: string, planAmount: number) =>
    ask(leaseBaseApi.saveRentLendBill, { id, planAmount, amountReal: planAmount, operateType: 2 })
  const [first, , , last] = bills(2).map(({ id }) => id) as [string, string, string, string]
  for (const id of [first, last]) {
    ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id, interest: 0 })
    ask(leaseBaseApi.auditRentLendBill, { ...refuse, ids: [id] })
  }
  correct(last, 1200)
  withdraw(last)
  const before = plan()
  expect(before.map(([planAmount]) => planAmount)).toEqual([1000, 1000, 800, 1200])

  correct(first, 4000)
  expect([bills(2).length, read().totalAmount]).toEqual([1, 4000])
  withdraw(first)
  correct(first, 2500)
  ask(leaseBaseApi.dealRentLendBill, { fkLendBillId: last, repayType: 2, repayAmount: 500, repayDate: today })
  withdraw(first)
  correct(first, 2400)
  expect(read().totalAmount).toBe(4000)
  for (const id of [bills(5)[0]!.id, first]) withdraw(id)
  correct(first, 1000)
  withdraw(first)
  expect(plan()).toEqual(before)
})

test('a refused loan payment can be paid again, or corrected from its message, beginning with what was refused', async () => {
  const { ask, answer, does, w, bills, payment, account } = await begin(1)
  const { id } = bills(2)[0]!
  const pay = (interest: number) =>
    answer(leaseBaseApi.updateRentLendBillPayCreateDate, { id, interest, billActive: '按实际天数' }).msg
  pay(99)
  expect(bills(2)[0]!.billMemo).toMatch(/^计息期.*；按实际天数$/)
  ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [id], itemList: [{ billId: id, auditAmount: 1005 }] })
  ask(leaseBaseApi.payRentLendFlow, { ...agree, ...account, ids: [payment(id)] })
  ask(leaseBaseApi.auditRentLendBill, { ...refuse, ids: [id] })
  expect(bills(2)[0]).toMatchObject({ status: 1, statusDesc: '已退回', interest: 10, amountSubmit: 0 })
  const submitted = { interestSubmit: 99, amountSubmit: 1099, refused: { interest: 99, amountReal: 1099 } }
  expect(ask(leaseBaseApi.getDetailRentLendBill, { reqId: id })).toMatchObject(submitted)

  does(() => notify(w, w.member!.id, { source: 2, header: '审核结果', message: '已驳回', fkBillId: id }))
  const link = () => ask(appApi.getMessage)[0].messagesList[0].sourceUrl
  expect(link()).toBe(`/pagesC/batch/borrow/detail?id=${id}&optState=2`)
  expect([pay(0), pay(10)]).toEqual(['支付金额不能小于已付金额', '操作成功'])
  expect(link()).toBe(`/pagesC/batch/borrow/detail?id=${id}`)
})

test('a refused instalment is corrected with its present principal, which another correction has changed', async () => {
  const { ask, bills } = await begin(1)
  const [first, , , last] = bills(2).map(({ id }) => id)
  for (const id of [first, last]) {
    ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id, interest: 40 })
    ask(leaseBaseApi.auditRentLendBill, { ...refuse, ids: [id] })
  }
  ask(leaseBaseApi.saveRentLendBill, { id: first, planAmount: 1500, interest: 40, amountReal: 1540, operateType: 2 })
  const refused = { interest: 40, amountReal: 540 }
  expect(ask(leaseBaseApi.getDetailRentLendBill, { reqId: last })).toMatchObject({ planAmount: 500, refused })
})

test('a refused collection for a loan can be corrected, and a loan that is ended owes nothing more', async () => {
  const { ask, answer, bills, payment, account, pay, read, loanId } = await begin(2)
  const [given] = bills(3) as [RentLendBill]
  ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id: given.id, interest: 0 })
  pay(given.id)

  const { id } = bills(4)[0]!
  const part = { fkLendBillId: id, payDate: today, planAmount: '500', commission: '2' }
  expect(
    answer(leaseBaseApi.saveRentLendBillPay, { ...part, payAmountPlan: '500', payAmountInterest: '0' }).msg,
  ).toContain('到账')
  ask(leaseBaseApi.saveRentLendBillPay, { ...part, payAmountPlan: '498', payAmountInterest: '' })
  const collection = payment(id)
  ask(leaseBaseApi.receiveRentLendFlow, { ...refuse, ids: [collection] })
  expect(ask(leaseBaseApi.getPageListRentLendBillPay, { queryType: 71, name: '何丽娟' })).toMatchObject([
    { id: collection, deptAuditMemo: '金额不符' },
  ])
  const anew = { ...part, payAmountPlan: 498, payAmountInterest: 0 }
  ask(leaseBaseApi.saveRentLendBillPay, anew)
  expect(ask(leaseBaseApi.getPageListRentLendBillPay, { queryType: 71, name: '何丽娟' })).toEqual([])
  ask(newfunctionApi.agreementBillPayCancel, { reqId: payment(id) })
  const record = ask(leaseBaseApi.getDetailRentLendBillPay, { reqId: collection })
  ask(leaseBaseApi.editRentLendBillPay, {
    ...record,
    billId: collection,
    planAmount: '400',
    commission: 2,
    payAmountPlan: 390,
    payAmountInterest: 8,
  })
  ask(leaseBaseApi.receiveRentLendFlow, { ...agree, ...account, ids: [collection] })
  expect(bills(4)[0]).toMatchObject({ totalAmountPay: 400, totalAmountPayUn: 610, payStatus: 1, amountSubmit: 398 })

  ask(workOvertimeApi.lendZZ, { reqId: loanId, note: '协商结清' })
  expect(read()).toMatchObject({ status: 4, statusRemark: '协商结清', totalAmount: 400, totalAmountUn: 0 })
  expect(read()).toMatchObject({ planAmountOk: 392, interestOk: 8 })
})

test('the user who recorded a loan is reminded once of each bill, and others if that user is away', async () => {
  const { w, ask, bills, loanId, id, does } = await begin(1, {
    billDayVal: '27',
    callConfigType: '1',
    callConfigValDay: '5',
  })
  const reminders = () => messagesOf(w).filter(({ fkBillId }) => fkBillId === bills(2)[0]!.id)
  for (const [day, count] of [
    ['2027-01-21', 0],
    ['2027-01-22', 1],
    ['2027-01-23', 1],
  ] as const) {
    w.clock.set(day)
    ask(leaseBaseApi.getRentLendBillStatic)
    expect([day, reminders().length]).toEqual([day, count])
  }
  expect(reminders()[0]!.message).toBe('应还何丽娟第1期借款1,010.00元，计划还款日期2027-01-27')
  const onLeave = id('staff.leasing')
  does(() => w.put('EnterpriseEmp', onLeave, { roleIds: [] }))
  for (const [day, createId, period] of [
    ['2027-02-22', id('staff.left'), 2],
    ['2027-03-22', onLeave, 3],
  ] as const) {
    does(() => w.put('RentLend', loanId, { createId }))
    w.clock.set(day)
    ask(leaseBaseApi.getRentLendBillStatic)
    expect(messagesOf(w)[0]!.message).toContain(`何丽娟第${period}期`)
  }
})

test('figures of due and owed loans equal the lists behind them', async () => {
  const { ask } = await openService()
  const [figures] = ask(leaseBaseApi.getRentLendBillStatic)
  for (const [billType, amount, count] of [
    ['2', figures.outAmountVal, figures.outNumVal],
    ['4', figures.inAmountVal, figures.inNumVal],
  ]) {
    const due = { queryType: '40', billType, dateRangeType: '1' }
    const people: { amount: number; personId: string }[] = ask(newfunctionApi.getPageListRentLendBill, due)
    const bills: RentLendBill[] = ask(leaseBaseApi.getPageListRentLendBill, due)
    expect(count).toBeGreaterThan(1)
    expect([sum(people.map((row) => row.amount)), bills.length]).toEqual([amount, count])
    expect(sum(bills.map(({ totalAmountPayUn }) => totalAmountPayUn))).toBe(amount)
  }
  for (const { objPersonId, fkCompanyId, surTotal } of ask(leaseBaseApi.getPageListRentLendStics)) {
    const loans: RentLend[] = ask(leaseBaseApi.getLendBillByObj, { objPersonId, fkCompanyId })
    expect(sum(loans.map(({ type, totalAmountUn }) => (type === 2 ? totalAmountUn! : -totalAmountUn!)))).toBe(surTotal)
  }
  for (const { companyId: fkCompanyId, objPersonId, type, amount, num } of ask(workOvertimeApi.getLendListByObj)) {
    const loans: RentLend[] = ask(leaseBaseApi.getPageListRentLend, { fkCompanyId, objPersonId, type })
    expect([sum(loans.map(({ applyAmount }) => applyAmount)), loans.length]).toEqual([amount, num])
  }
  const statistics = ask(leaseBaseApi.getRentLendStaticByObjPerson, { type: 1 })
  for (const { objPersonId, childList } of statistics.dataList)
    for (const { repayMethodId, amountTotal } of childList) {
      const query = { queryType: '90', objPersonId, repayMethod: repayMethodId }
      const behind: RentLendBill[] = ask(leaseBaseApi.getPageListRentLendBill, query)
      expect(sum(behind.map(({ amountReal }) => amountReal))).toBe(amountTotal)
    }
})

test('payments for loans wait in their queues, and cannot be reviewed twice', async () => {
  const { ask, answer, w } = await openService()
  const waiting = (queryType: number) => ask(leaseBaseApi.getPageListRentLendFlow, { queryType }).length
  expect([20, 30, 21].map(waiting).every(Boolean)).toBe(true)
  const [{ id }] = ask(leaseBaseApi.getPageListRentLendFlow, { queryType: 21 })
  ask(leaseBaseApi.reviewRentLendFlow, { ...agree, ids: [id] })
  expect(answer(leaseBaseApi.reviewRentLendFlow, { ...agree, ids: [id] }).code).not.toBe(200)
  expect(w.need('Payment', id).stage).toBe('done')
})

test('loans are visible only to members who handle money or whom a process names', async () => {
  const { w, does, signIn } = await openService()
  const read = (colleague: ReturnType<typeof signIn>) => colleague.answer(leaseBaseApi.getPageListRentLend).msg
  expect(read(signIn('member'))).toBe('您没有操作权限')
  does(() => w.add('RentProcess', { processId: 107, levels: [{ empIds: [signIn('member').w.member!.id] }] }))
  expect(read(signIn('member'))).toBe('操作成功')
})

test.each([
  [1, 'refused'],
  [2, 'refused'],
  [2, 'refused for approval'],
  [2, 'withdrawn'],
] as const)('a deleted payment of an ended loan can be entered again (%i), and is %s', async (type, end) => {
  const { w, ask, answer, does, loanId, bills, payment, account, pay } = await begin(type)
  const collect = ({ id: fkLendBillId, amountReal, planAmount, interest }: RentLendBill) => {
    const parts = type === 2 && { payAmountPlan: planAmount, payAmountInterest: interest }
    ask(leaseBaseApi.saveRentLendBillPay, { fkLendBillId, payDate: today, planAmount: amountReal, ...parts })
    ask(leaseBaseApi.receiveRentLendFlow, { ...agree, ...account, ids: [payment(fkLendBillId)] })
  }
  const spend = (bill: RentLendBill) => {
    ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id: bill.id, interest: bill.interest })
    pay(bill.id)
  }
  const [money, back] = type === 1 ? [collect, spend] : [spend, collect]
  money(bills(type === 1 ? 1 : 3)[0]!)
  const [first] = bills(type === 1 ? 2 : 4)
  back(first!)
  ask(workOvertimeApi.lendZZ, { reqId: loanId, note: '协商结清' })
  const remove = ({ id }: RentLendBill) => does(() => deleteFlow(w, w.by('Payment', 'billId', id).at(-1)!.id))
  remove(first!)
  expect(bills(type === 1 ? 2 : 4)[0]).toMatchObject({ totalAmountPayUn: 1010 })
  if (type === 1) {
    const { planAmount, interest } = first!
    const again = { id: first!.id, operateType: 2, planAmount, interest, amountReal: 1010 }
    expect(answer(leaseBaseApi.saveRentLendBill, again).msg).toBe('操作成功')
    pay(first!.id)
  } else collect(first!)
  // without any payment it leaves no bill
  const [granted] = bills(type === 1 ? 1 : 3)
  remove(granted!)
  expect(w.by('RentLendBill', 'lendId', loanId).length).toBe(2)
  if (type === 1) {
    ask(leaseBaseApi.saveRentLendBillPay, { fkLendBillId: granted!.id, payDate: today, planAmount: 5 })
    ask(leaseBaseApi.receiveRentLendFlow, { ...account, status: 4, ids: [payment(granted!.id)] })
  } else ask(leaseBaseApi.saveRentLendBill, { ...bills(3)[0], operateType: 2 })
  remove(first!)
  if (type === 2) {
    expect(w.by('RentLendBill', 'lendId', loanId).length).toBe(2)
    if (end === 'withdrawn') ask(newfunctionApi.otherBillCancel, { reqId: granted!.id })
    else ask(leaseBaseApi.auditRentLendBill, { ...(end === 'refused' ? agree : refuse), ids: [granted!.id] })
    if (end === 'refused') ask(leaseBaseApi.payRentLendFlow, { ...refuse, ids: [payment(granted!.id)] })
  }
  expect(w.by('RentLendBill', 'lendId', loanId)).toEqual([])
  expect(ask(leaseBaseApi.getPageListRentLendBillPay, { queryType: 71 })).toEqual(expect.any(Array))
})

test.each([1, 2] as const)(
  'a loan payment that needs approval first waits under 借款审核, then for booking (%i)',
  async (type) => {
    const { w, ask, does, bills, account } = await begin(type)
    const [kind, processId, desk, book] = (
      { 1: [1, 109, 30, leaseBaseApi.receiveRentLendFlow], 2: [3, 108, 20, leaseBaseApi.payRentLendFlow] } as const
    )[type]
    does(() => w.add('RentProcess', { processId, levels: [{ empIds: [] }, { empIds: [], flowFlag: 1 }] }))
    const [{ id }] = bills(kind) as [RentLendBill]
    const waiting = (endpoint: Endpoint<any>, query: object) =>
      ask(endpoint, query).filter((row: { fkLendBillId?: string }) => row.fkLendBillId === id)
    const audits = () => waiting(leaseBaseApi.getPageListRentLendBill, { queryType: 30, billType: kind })
    const moves = () => waiting(leaseBaseApi.getPageListRentLendFlow, { queryType: desk })
    if (type === 1) ask(leaseBaseApi.saveRentLendBillPay, { fkLendBillId: id, payDate: today, planAmount: '4000' })
    else {
      ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id, interest: 0 })
      ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [id] })
    }
    expect([audits(), moves()]).toMatchObject([[{ amountSubmit: 4000 }], []])
    ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [audits()[0].id] })
    expect([audits(), moves()]).toMatchObject([[], [{ amount: 4000 }]])
    ask(book, { ...agree, ...account, ids: [moves()[0].id] })
    expect([moves(), w.by('Payment', 'billId', id)]).toMatchObject([[], [{ stage: 'review' }]])
  },
)

test('a loan payment can be withdrawn until it is booked, and an early repayment with its new plan', async () => {
  const { ask, answer, bills, payment, pay } = await begin(1)
  const takeBack = (reqId: string) => answer(newfunctionApi.otherBillCancel, { reqId }).msg
  const [first] = bills(2) as [RentLendBill]
  const put = () => ask(leaseBaseApi.updateRentLendBillPayCreateDate, { id: first.id, interest: 10 })
  put()
  ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [first.id] })
  expect(ask(leaseBaseApi.getDetailRentLendBill, { reqId: first.id }).recallable).toBe(true)
  expect([takeBack(first.id), bills(2)[0]]).toMatchObject(['操作成功', { status: 1, totalAmountPay: 0 }])
  put()
  pay(first.id)
  expect(takeBack(first.id)).toContain('已入账')

  ask(leaseBaseApi.dealRentLendBill, { fkLendBillId: bills(2)[1]!.id, repayType: '1', repayDate: today })
  const early = bills(5)[0]!.id
  ask(leaseBaseApi.auditRentLendBill, { ...agree, ids: [early] })
  expect([takeBack(early), bills(2).length, bills(5).length]).toEqual(['操作成功', 4, 0])

  const [money] = bills(1) as [RentLendBill]
  ask(leaseBaseApi.saveRentLendBillPay, { fkLendBillId: money.id, payDate: today, planAmount: '4000' })
  ask(newfunctionApi.agreementBillPayCancel, { reqId: payment(money.id) })
  expect(bills(1)[0]).toMatchObject({ totalAmountPayUn: 4000 })
})
