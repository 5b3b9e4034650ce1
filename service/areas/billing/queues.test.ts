// @vitest-environment node
import { expect, test } from 'vitest'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workApi } from '../../../src/api/workApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { WorkTask } from '../../../src/records/work'
import { openService } from '../../../tests/service'
import { decideDocument } from '../../model/approvals'
import { amounts, billOf } from '../../model/bills'
import { billsOf } from '../../model/contractBills'
import { formerLeaseCredit } from '../../model/contracts'
import { endContract, revokeEnd } from '../../model/endings'
import { correctPayment, decidePayments, registerPayment } from '../../model/payments'
import { settle } from '../../model/settlements'

test('a collection waits for booking, then for review, and its submitter is told of each result', async () => {
  const { w, id, ask, does, signIn } = await openService()
  const colleague = signIn('member')
  // The counts are read anew at each call, so one snapshot can be compared with later states.
  const waiting = () =>
    Object.fromEntries(
      (ask(workApi.getListShowFunByTask) as WorkTask[]).map(({ itemName, staticCount }) => [itemName, staticCount]),
    )
  // The sample data already fills the queues, so expectations add to this snapshot. Comparing the
  // whole object also shows that no other queue has changed.
  const before = waiting()

  const bill = billOf(w, id('bill.overdue'))
  const money = { payDate: '2026-12-22', payMethod: '1', img: 'a.png', planAmount: amounts(w, bill).open }
  // The colleague registers the collection and the main user decides on it, so the messages reach
  // someone other than the one who acts.
  colleague.ask(leaseApi.saveRentAgreementBillPayNew, { fkAgreementBillId: bill.doc.id, ...money })
  expect(waiting()).toEqual({ ...before, 账单收款: before.账单收款! + 1 })

  const booking = { agree: true, cashDate: '2026-12-22', fkAccountId: id('account.main') }
  does(() => decidePayments(w, 'book', [bill.doc.id], booking))
  expect(waiting()).toEqual({ ...before, 收款流水复核: before.收款流水复核! + 1 })

  // A refused review sends the collection back one step. Both counts are again compared with
  // `before`: booking has one more, and review is back at its old number.
  does(() => decidePayments(w, 'review', [bill.doc.id], { agree: false, memo: '金额与回单不符' }))
  expect(waiting()).toEqual({ ...before, 账单收款: before.账单收款! + 1 })
  // The order of the stages matters, as a collection can be reviewed only after it is booked
  // again.
  for (const stage of ['book', 'review'] as const) does(() => decidePayments(w, stage, [bill.doc.id], booking))
  const what = `您提交的租金账单（${bill.person.name}）的收款`
  const told = w.by('Message', 'toId', colleague.w.member!.id).map(({ message }) => message)
  // Four decisions leave these three messages at the end. The closing review adds none; otherwise
  // the last three would begin with the refusal.
  expect(told.slice(-3)).toEqual([`林晓完成了${what}`, `林晓复核退回了${what}：金额与回单不符`, `林晓完成了${what}`])
})

test('a withdrawn or deleted collection is named to its submitter and in the history of its bill', async () => {
  const { ask, does, id, signIn, w } = await openService()
  const colleague = signIn('member')
  const bill = billOf(w, id('bill.overdue'))
  // Registers 500 as the colleague and returns the id of the newest payment on the bill, which
  // relies on the index keeping the order of registration.
  const collect = () => {
    const money = { fkAgreementBillId: bill.doc.id, payDate: w.today, payMethod: '1', planAmount: 500 }
    colleague.ask(leaseApi.saveRentAgreementBillPayNew, money)
    return w.by('Payment', 'billId', bill.doc.id).at(-1)!.id
  }
  // Both ways of removal send the same wording to the submitter. Only `did` in the history of the
  // bill tells a withdrawal from a deletion.
  const isNamed = (did: string, memo: string) => {
    expect(w.by('Message', 'toId', colleague.w.member!.id).at(-1)!.message).toBe(
      `林晓撤回了您提交的租金账单（${bill.person.name}）的收款：${memo}`,
    )
    const { auditItemList } = ask(leaseBaseApi.getDetailRentAgreementBill, { reqId: bill.doc.id })
    expect(auditItemList.at(-1)).toMatchObject({ did, curAuditEmpName: '林晓', curAuditMemo: memo })
  }
  // This collection is still waiting to be booked. No note is given, so its amount serves as the
  // memo.
  ask(newfunctionApi.agreementBillPayCancel, { reqId: collect() })
  isNamed('撤回收款', '500.00元')

  // The second collection is booked before it is deleted, and here the note of the request becomes
  // the memo.
  const reqId = collect()
  does(() => decidePayments(w, 'book', [reqId], { agree: true, fkAccountId: id('account.main') }))
  ask(workOvertimeApi.delOhterFlow, { reqId, note: '付款人有误' })
  isNamed('删除流水', '付款人有误')
})

test('a refused collection can be corrected until the same amount is registered again', async () => {
  const { ask, does, id, w } = await openService()
  const billId = id('bill.overdue')
  const register = (planAmount: number) =>
    does(() => registerPayment(w, billId, { planAmount, payDate: '2026-12-22' })).id
  const refuse = (reqId: string) => does(() => decidePayments(w, 'book', [reqId], { agree: false, memo: '未到账' }))
  // Narrowed to the one bill, because the sample has returned collections of its own.
  const listed = () =>
    (ask(leaseApi.listAccountRentPay, { queryType: 71 }) as { id: string; fkAgreementBillId: string }[])
      .filter((row) => row.fkAgreementBillId === billId)
      .map((row) => row.id)
  register(30) // an equal part that was registered before
  const refused = register(30)
  refuse(refused)
  // Another amount does not replace the refused 30, so that one stays listed.
  register(20)
  expect(listed()).toEqual([refused])
  // A new 30 takes the place of the refused one, which leaves the list and can no longer be
  // corrected.
  const again = register(30)
  expect(listed()).toEqual([])
  expect(() => does(() => correctPayment(w, refused, {}))).toThrow('已被处理') // from a form that was opened before
  // With its replacement refused as well, the first one waits for correction again. The list has
  // the latest first.
  refuse(again)
  expect(listed()).toEqual([again, refused])
  // Correcting one of the two is enough: it counts as a registered 30 again, and that also covers
  // the older one.
  does(() => correctPayment(w, again, {}))
  expect(listed()).toEqual([])
})

// The columns are the corrected payment, the corrected deduction and the deduction before. The
// smaller deduction decides whether the old settlement is kept: with '30' after 99999, only 30
// must be left of its credit.
test.each([
  ['keeps its credit as long as that is left', 20, '30', 30],
  ['can be corrected if the tenant paid the deducted part, too', 50, '', 30],
  ['keeps its credit if enough is left for a smaller deduction', 20, '30', 99999],
])('a refused collection %s', async (_, planAmount, deductionAmount, before) => {
  const { answer, does, id, w } = await openService()
  const deductionBillId = id('settlement.lease.agreed')
  const [refused] = does(() => {
    const payment = registerPayment(w, id('bill.overdue'), { planAmount: 20, payDate: w.today })
    // The deduction is written straight into the store, so that even 99999, more than the
    // settlement can cover, can be the starting point.
    w.put('Payment', payment.id, { deductionAmount: before, deductionBillId })
    return decidePayments(w, 'book', [payment.id], { agree: false })
  })
  const form = { billId: refused!.id, payDate: w.today, planAmount, commission: 0, deductionAmount }
  expect(answer(leaseBaseApi.editRentAgreementBillPay, form).code).toBe(200)
  // For an empty deduction, `Number('')` gives 0 and `'' && deductionBillId` gives '', so the
  // payment must have lost its reference to the settlement, too.
  const used = { deductionAmount: Number(deductionAmount), deductionBillId: deductionAmount && deductionBillId }
  expect(w.need('Payment', refused!.id)).toMatchObject({ stage: 'book', planAmount, ...used })
})

test('the correction of a collection warns of credit whose money may have left, also if too little of it is left', async () => {
  const { ask, does, id, w } = await openService()
  const deductionBillId = id('settlement.lease.agreed')
  const money = { status: 3, cashDate: w.today, fkAccountId: id('account.main') }
  ask(leaseBaseApi.cashRentAgreementBill, { ...money, ids: [deductionBillId] })
  const ids = w.by('Payment', 'billId', deductionBillId).map((payment) => payment.id)
  ask(newfunctionApi.updateRentFlowStatusByTypeFour, { ids, status: 4 })
  const { id: reqId } = does(() => registerPayment(w, id('bill.overdue'), { planAmount: 20, payDate: w.today }))
  // No settlement has 99999 left, so the check for the full amount turns to the former lease's
  // credit. The warning comes from the second check, for an amount of 0, which still finds this
  // settlement.
  does(() => w.put('Payment', reqId, { deductionAmount: 99999, deductionBillId }))
  does(() => decidePayments(w, 'book', [reqId], { agree: false }))
  expect(ask(leaseApi.getDetailRentAgreementBillPay, { reqId }).deductionNews).toContain('请勿抵扣')
})

test('a refused collection whose credit is gone opens, and uses that of the next settlement', async () => {
  const { answer, ask, does, id, w } = await openService()
  const [lease, left] = [w.need('RentAgreement', id('lease.replacing')), id('lease.left')]
  // Takes the first bill with an open amount, since a paid one could not take another collection.
  const fkAgreementBillId = billsOf(w, 'lease', lease.id).find((bill) => amounts(w, billOf(w, bill.id)).open > 0)!.id
  const { deductionAmount } = formerLeaseCredit(w, lease)
  const money = { payDate: w.today, planAmount: 500, deductionAmount }
  ask(leaseApi.saveRentAgreementBillPayNew, { ...money, fkAgreementBillId })
  const billId = w.by('Payment', 'billId', fkAgreementBillId)[0]!.id
  does(() => decidePayments(w, 'book', [billId], { agree: false, memo: '未到账' }))
  // Revoking the end of the former lease takes away the settlement that the refused collection
  // refers to.
  does(() => revokeEnd(w, 'lease', left))
  const { data } = answer(leaseApi.listAccountRentPay, { queryType: 71 })
  // The list must still show the collection with its old deduction, although the settlement behind
  // it cannot be found.
  expect(data).toContainEqual(expect.objectContaining({ id: billId, deductionAmount }))
  const submit = () => answer(leaseBaseApi.editRentAgreementBillPay, { ...money, billId })
  expect(submit().msg).toBe('剩余抵扣金额不足')

  // The lease is ended and settled again, and the settlement is approved before the form is sent a
  // second time. The unchanged form then passes, and the payment refers to the new settlement.
  does(() => endContract(w, 'lease', left, { abortDate: w.today }))
  const settlement = does(() => settle(w, 'lease', left, { abortDate: w.today }))
  does(() => decideDocument(w, 'RentAgreementBill', settlement.id, { agree: true }))
  expect(submit().code).toBe(200)
  expect(w.need('Payment', billId)).toMatchObject({ stage: 'book', deductionAmount, deductionBillId: settlement.id })
})

test('a booking adds its voucher and remark to the registered ones, and takes them back when it is refused', async () => {
  const { answer, does, id, w } = await openService()
  const registered = { picPaths: 'tenant.png', memo: '代付' }
  const payment = does(() =>
    registerPayment(w, id('bill.overdue'), { planAmount: 20, payDate: w.today, ...registered }),
  )
  const fkAccountId = id('account.main')
  // Returns the payment as the decision leaves it. A step can override `agree` or add a voucher
  // and a remark.
  const decide = (stage: 'book' | 'review', step: object) =>
    does(() => decidePayments(w, stage, [payment.id], { agree: true, fkAccountId, ...step }))[0]
  // Vouchers are joined by a comma and remarks by a Chinese semicolon, the registered ones first.
  const booked = { picPaths: 'tenant.png,bank.png', memo: '代付；已到账' }
  expect(decide('book', { picPaths: 'bank.png', memo: '已到账' })).toMatchObject(booked)
  expect(decide('review', { agree: false })).toMatchObject({ stage: 'book', ...registered })
  // This way of booking replaces the vouchers: an empty `picPaths` clears the registered one,
  // while the remark, which is not sent, stays.
  expect(
    answer(leaseBaseApi.updateRentFlowAccount, { id: payment.id, fkAccountId, picPaths: '', status: 2 }).code,
  ).toBe(200)
  expect(w.need('Payment', payment.id)).toMatchObject({ stage: 'review', picPaths: '', memo: '代付' })
})

test('an approved settlement can be refused only by those who may pay it', async () => {
  const { id, answer, signIn } = await openService()
  const refusal = { ids: [id('settlement.lease.agreed')], status: '4', memo: '户名不符' }
  // The refusal without permission comes first. That the same request succeeds afterwards shows
  // that the settlement was left as it was.
  expect(signIn('member').answer(leaseBaseApi.cashRentAgreementBill, refusal).msg).toBe('您没有处理该单据的权限')
  expect(answer(leaseBaseApi.cashRentAgreementBill, refusal).code).toBe(200)
})

test('a decision on what a colleague has just handled is refused by name', async () => {
  const { id, answer } = await openService()
  const agree = { status: 3, memo: '' }
  const money = { ...agree, cashDate: '2026-12-22', fkAccountId: id('account.main'), picPaths: 'a.png' }
  const sheet = (name: string) => ({ ...agree, collectList: [{ collectId: id(name) }] })
  // prettier-ignore
  const cases: [name: string, Parameters<typeof answer>[0], object][] = [
    ['梧桐里春季租金第6批', leaseApi.saveBatchBillAuditCollect, sheet('sheet.2.pending')],
    ['梧桐里春季租金第4批', leaseApi.saveBatchPayAuditCollect, sheet('sheet.2.audit')],
    ['梧桐里春季租金第4批', leaseApi.saveBatchSubmit, { ...agree, operaType: 4, dataType: 401, ids: [id('sheet.2.audit')] }],
    ['梧桐里春季租金第3批', leaseApi.saveBatchPayAuditCollectFlow, { ...sheet('sheet.2.book'), objPayFlow: money }],
    ['2026年11月工资', leaseBaseApi.auditRentWageBill, { ...agree, ids: [id('wages.main.submitted')] }],
    ['滨江403-钟灵的结算账单', leaseBaseApi.cashRentAgreementBill, { ...money, ids: [id('settlement.lease.agreed')] }],
  ]
  // The cases share one world and run in order. The first request handles the document, and only
  // the answer to its repetition is checked. The two cases for the fourth batch use the same
  // sheet, so the later one starts with a sheet that has already been decided on.
  for (const [name, endpoint, body] of cases) {
    answer(endpoint, body)
    expect(answer(endpoint, body).msg).toBe(`${name}已被处理，请核对后重试`)
  }
})
