// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { leaseBaseApi } from '../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../src/api/newfunctionApi'
import { roomStates } from '../../src/records/room'
import { minus, showAmount } from '../../src/utils/money'
import { openService, type TestService } from '../../tests/service'
import type { Doc } from '../kernel/store'
import { decideDocument } from './approvals'
import { amounts, billOf, bills } from './bills'
import { billsOf } from './contractBills'
import { approvalStates } from './documents'
import { endContract } from './endings'
import { decidePayments, deleteFlow, registerPayment, type Stage } from './payments'
import { settle } from './settlements'

let service: TestService
let w: TestService['w']
let does: TestService['does']
// Every test ends and settles the same main lease, so each one opens its own service and `w` and
// `does` are reassigned with it.
beforeEach(async () => {
  service = await openService()
  ;({ w, does } = service)
})
const today = '2026-12-22'
/**
 * The default for `by` is evaluated at each call, so it picks up the service that the current test
 * opened.
 */
const withdraw = (reqId: string, by = service.answer) => by(newfunctionApi.otherBillCancel, { reqId })

/** Ends the main lease today, with a settlement that owes the tenant this amount. */
function settlement(amount: number) {
  // `settle` refuses a contract without `abortDate`, so the lease has to be ended first. The form
  // line has no `due`, which makes `checkDues` skip it. The held deposit is added to the lines, so
  // the total needn't be the typed amount.
  const id = service.id('lease.main')
  does(() => endContract(w, 'lease', id, { abortDate: today }))
  for (const { id: billId } of billsOf(w, 'lease', id))
    for (const payment of w.by('Payment', 'billId', billId)) does(() => w.put('Payment', payment.id, { stage: 'done' }))
  return does(() =>
    settle(w, 'lease', id, { abortDate: today, outFeeItemList: [{ id: '8', name: '退还租金', amount }] }),
  )
}

test('only the submitter can withdraw a document, and only until money is under way', () => {
  // The total is kept to show that withdrawing changes the status but not the amount.
  const { id, totalAmountReal } = settlement(500)
  expect(withdraw(id, service.signIn('member').answer).code).not.toBe(200)
  does(() => decideDocument(w, 'RentAgreementBill', id, { agree: true }))
  expect(withdraw(id).code).toBe(200)
  const rows = service.ask(leaseBaseApi.getPageListRentBillAbort, { code: 71, queryType: 10 })
  expect(rows.find((row: Doc) => row.id === id)).toMatchObject({ status: approvalStates.draft, totalAmountReal })
  // Settling again finds the withdrawn draft and goes through `resubmitSettlement`, which keeps
  // the record, so `id` stays valid below.
  does(() => settle(w, 'lease', service.id('lease.main'), { abortDate: today }))
  does(() => decideDocument(w, 'RentAgreementBill', id, { agree: true }))
  // Approval alone didn't block the withdrawal above; a registered payment of 1 is enough to do
  // so.
  does(() => registerPayment(w, id, { planAmount: 1 }))
  expect(withdraw(id).code).not.toBe(200)

  const [room] = w.by('RentHousing', 'agreementStatus', roomStates.let)
  service.ask(leaseBaseApi.addRentHousingBill, { fkHousingId: room!.id, applyAgreementStatus: roomStates.ending })
  const { id: application } = w.by('RentHousingBill', 'fkHousingId', room!.id).at(-1)!
  expect(withdraw(application).code).toBe(200)
  expect(w.need('RentHousingBill', application).status).toBe(approvalStates.draft)
})

test('a settlement pays other bills only once it is agreed to and the money that it gives back is reviewed', () => {
  const { id } = settlement(500)
  // More than 9 must be open so that the deduction of 5 fits, and the refusals below can only come
  // from the settlement's side.
  const other = bills(w, {}, ['RentAgreementBill']).find(
    (bill) => bill.masterId !== service.id('lease.main') && bill.direction === 1 && amounts(w, bill).open > 9,
  )!
  // With a `planAmount` of 0, the bill is paid from the settlement's credit alone. The same
  // attempt is repeated in each state.
  const pay = () =>
    does(() => registerPayment(w, other.doc.id, { planAmount: 0, deductionAmount: 5, deductionBillId: id }))
  expect(pay).toThrow('剩余抵扣金额不足')
  does(() => decideDocument(w, 'RentAgreementBill', id, { agree: true }))
  const [paid] = billsOf(w, 'lease', service.id('lease.main')).flatMap((bill) => w.by('Payment', 'billId', bill.id))
  const { planAmount } = paid!
  // paid mostly with the credit of another settlement
  const parts = { planAmount: 100, deductionAmount: minus(planAmount, 100) }
  // Writes the stage straight to the store, without a decision. Both parts add up to the former
  // `planAmount`, and the refusal below names that whole sum, not just the 100 in money.
  const stand = (stage: Stage) => does(() => w.put('Payment', paid!.id, { ...parts, stage }))
  stand('review')
  expect(pay).toThrow(`有${showAmount(planAmount)}元尚未复核`)
  stand('done')
  // No `expect` is needed: a refusal would throw and fail the test.
  pay()
})

test('deleting one payment of a settlement leaves the other one counted', () => {
  const { id } = settlement(500)
  does(() => decideDocument(w, 'RentAgreementBill', id, { agree: true }))
  const fkAccountId = w.all('RentAccount')[0]!.id
  const [first, second] = [100, 200].map((planAmount) => {
    const payment = does(() => registerPayment(w, id, { planAmount }))
    return does(() => decidePayments(w, 'book', [payment.id], { agree: true, cashDate: today, fkAccountId }))[0]!
  })
  const rents = service.answer(leaseBaseApi.receiveRentFlowNew, { ids: [second!.id], status: 3 })
  expect(rents.msg).toContain('已被处理') // at a desk of their own
  does(() => deleteFlow(w, first!.id))
  expect(billOf(w, id).counts).toBe(true)
  // Of 100 and 200, only the deleted 100 may go: `paid` has to be 200, neither 300 nor 0.
  expect(amounts(w, billOf(w, id))).toMatchObject({ paid: second!.planAmount })
})
