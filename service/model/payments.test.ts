// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { openService, type TestService } from '../../tests/service'
import { decideDocument, processes, submit, timeline } from './approvals'
import { amounts, billOf, declareBills } from './bills'
import { declareDocuments, summaryOf } from './documents'
import { flows } from './flows'
import { registerGroup, spreadOverBills } from './groups'
import {
  cancelPayment,
  correctPayment,
  decidePayments,
  deleteFlow,
  registerAgreedPayments,
  registerPayment,
  withdrawDocument,
} from './payments'
import { allFunctions } from './people'
import { adjustLine, deleteSheet, saveLines } from './sheets'
import { undoneBookings } from './takenBack'

const person = { type: 6, id: '', name: '租客' }
// A bill kind that takes its amounts straight from the stored document, so a test sets up a case
// by writing `real`, `direction` or `fee`. Without a direction it is 1, money received. All these
// bills share the master id `contract`, by which their payments can be found together.
declareBills(
  'TestBill',
  ({ real, direction, fee }) => ({
    direction: direction ?? 1,
    real,
    fee,
    masterId: 'contract',
    companyId: '',
    person,
    rooms: [],
    counts: true,
  }),
  { due: () => '2026-12-01', page: () => '', flow: { name: '', page: () => '' } },
)
// Approval of this kind just stores the agreed amount, which shows the approval steps without any
// payments.
declareDocuments('TestDocument', {
  process: () => processes.payment,
  agreed: (doc, w, amount) => w.put('TestDocument', doc.id, { amount }),
})
// Approval of a bill registers payments on it. The function itself is passed, since `payments.ts`
// compares the effect of a kind with `registerAgreedPayments` to tell such documents apart.
declareDocuments('TestBill', { process: () => processes.payment, agreed: registerAgreedPayments })

let service: TestService
let w: TestService['w']
let does: TestService['does']
let bill: string
let account: string
/**
 * A function and not a constant, because `account` gets its value in `beforeEach`. The default of
 * `state` is likewise evaluated at the call and so means the bill of the running test.
 */
const booked = () => ({ agree: true, cashDate: '2026-12-10', fkAccountId: account })
const state = (id = bill) => amounts(w, billOf(w, id))

beforeEach(async () => {
  service = await openService()
  ;({ w, does } = service)
  does(() => {
    bill = w.add('TestBill', { real: 1000 }).id
    account = w.add('RentAccount', { name: '基本户' }).id
  })
})

test('a bill cannot be collected twice or beyond its open amount', () => {
  expect(() => does(() => registerPayment(w, bill, { planAmount: 1, commission: -1 }))).toThrow('手续费')
  does(() => registerPayment(w, bill, { planAmount: '600.10', commission: '0.1' }))
  // 1000 - 600.10 leaves 399.90, so 400 is too much by a tenth. The exact rest is accepted below.
  expect(() => does(() => registerPayment(w, bill, { planAmount: 400 }))).toThrow(
    '租客的单据的金额超过未发起金额（399.9元）',
  )
  for (const planAmount of [0, -5, '', 'abc'])
    expect(() => does(() => registerPayment(w, bill, { planAmount }))).toThrow()
  does(() => registerPayment(w, bill, { planAmount: 399.9 }))
  // Registering raises the whole amount but pays nothing; `paid` grows only with a booking.
  expect(state()).toEqual({ raised: 1000, open: 0, paid: 0, payStatus: 2 })
})

test('money counts once booked; a failed review returns it to booking, and a rejection reopens the bill', () => {
  const { id } = does(() => registerPayment(w, bill, { planAmount: 1000 }))
  const flowing = (query = {}) => flows(w, query).filter((payment) => payment.id === id).length
  // The payment is addressed by its bill's id. It brings 1000 to an account, so booking without an
  // account is refused.
  expect(() => does(() => decidePayments(w, 'book', [bill], { ...booked(), fkAccountId: '' }))).toThrow('请选择账户')
  does(() => decidePayments(w, 'book', [bill], booked()))
  expect([state().paid, flowing()]).toEqual([1000, 1])
  // The flow was received on 2026-12-10, so it shows up for incoming money but neither for
  // outgoing money nor for November.
  expect([{ timeType: 1, inOutType: 1 }, { inOutType: 2 }, { yearMonth: '2026-11' }].map(flowing)).toEqual([1, 0, 0])
  expect(() => does(() => cancelPayment(w, id))).toThrow('已入账')
  // A refusal at review clears the booking but keeps the amount raised, so the bill can't be
  // collected a second time while the payment waits at booking again.
  does(() => decidePayments(w, 'review', [id], { agree: false, memo: '金额不符' }))
  expect([state(), flowing()]).toMatchObject([{ raised: 1000, paid: 0 }, 0])
  // `contract` is the master id of the bill. A refusal at booking returns the payment and thereby
  // frees its 1000.
  does(() => decidePayments(w, 'book', ['contract'], { agree: false }))
  expect(state()).toEqual({ raised: 0, open: 1000, paid: 0, payStatus: 0 })
  // The steps in order are registration, booking, refused review and refused booking.
  expect(timeline(w, 'paymentId', id).map((step) => step.curAuditStatus)).toEqual([3, 3, 4, 4])
})

test('a request is refused as a whole when one of its payments is at another stage', () => {
  const first = does(() => registerPayment(w, bill, { planAmount: 100 }))
  const second = does(() => registerPayment(w, bill, { planAmount: 100 }))
  does(() => decidePayments(w, 'book', [first.id], booked()))
  // The first payment has moved on to review. All ids are looked up before any payment changes, so
  // the second one stays where it was, although it is listed first and could be booked.
  expect(() => does(() => decidePayments(w, 'book', [second.id, first.id], booked()))).toThrow('已被处理')
  expect(w.get('Payment', second.id)?.stage).toBe('book')
})

test('a returned collection can be corrected and submitted again, up to the open amount', () => {
  const { id } = does(() => registerPayment(w, bill, { planAmount: 1000, payDate: '2026-12-01' }))
  expect(() => does(() => correctPayment(w, id, { planAmount: 900 }))).toThrow('已被处理')
  does(() => decidePayments(w, 'book', [id], { agree: false }))
  does(() => registerPayment(w, bill, { planAmount: 300 }))
  // Without new fields the old 1000 is submitted again, but the 300 registered meanwhile leaves
  // only 700 open.
  expect(() => does(() => correctPayment(w, id, {}))).toThrow('超过未发起金额')
  // The correction keeps the payment's id, and fields that aren't given, such as the day, keep
  // their stored values.
  expect(does(() => correctPayment(w, id, { planAmount: 700 }))).toMatchObject({
    id,
    stage: 'book',
    payDate: '2026-12-01',
  })
  expect(state().open).toBe(0)
})

test('a sum collected over several bills fills them in order and is booked as one', () => {
  const bills = does(() => [bill, w.add('TestBill', { real: 500 }).id, w.add('TestBill', { real: 500 }).id])
  const collect = (amount: number, fee?: number) =>
    does(() => registerGroup(w, '十二月', spreadOverBills(w, bills, amount, fee), { payDate: '2026-12-10' }))
  // The three bills have 1000 + 500 + 500 = 2000 open.
  expect(() => collect(2000.01)).toThrow('比未发起金额多0.01元')
  const [group] = collect(1200, 5)
  const parts = does(() => decidePayments(w, 'book', [group!.id], booked()))
  // 1200 fills the first bill with 1000 and puts 200 on the second; the third gets no payment. The
  // fee of 5 lies wholly on the first part.
  expect(parts.map(({ planAmount, commission }) => [planAmount, commission])).toEqual([[1000, 5], [200, 0]]) // prettier-ignore
  expect(bills.map((id) => state(id).paid)).toEqual([1000, 200, 0])
})

test('a bill is on one sheet at a time, and its amount can be changed during approval', () => {
  const [sheet, other] = does(() => [w.add('RentCollect', { status: 1 }).id, w.add('RentCollect', { status: 1 }).id])
  const save = (id: string, planAmount: number) => does(() => saveLines(w, id, [{ billId: bill, planAmount }]))
  save(sheet!, 1000)
  // A line takes up the open amount as soon as it is saved, even on a sheet that isn't submitted,
  // so not even 1 is left for another sheet.
  expect(() => save(other!, 1)).toThrow('超过未发起金额')
  // Saving a sheet again replaces its own line, so the 1000 it held before doesn't block the 900.
  save(sheet!, 900)
  does(() => submit(w, 'RentCollect', sheet))
  expect(() => save(sheet!, 800)).toThrow('已提交')
  const line = w.by('Payment', 'sheetId', sheet)[0]!
  expect(() => does(() => cancelPayment(w, line.id))).toThrow('汇总单')
  for (const amount of [1000.01, -1]) expect(() => does(() => adjustLine(w, line.id, amount))).toThrow('超过未发起金额')
  // The line's own 900 counts as available to it, so it may rise to the bill's full 1000 but not
  // to 1000.01.
  does(() => adjustLine(w, line.id, 1000))
  expect(state().open).toBe(0)
  does(() => decideDocument(w, 'RentCollect', sheet, { agree: true }))
  // This moves the line from `held` to `audit`. Withdrawing the sheet must bring it back to `held`
  // with the adjusted 1000, not the 900 first saved.
  does(() => decidePayments(w, 'held', [sheet], { agree: true }))
  does(() => withdrawDocument(w, 'RentCollect', sheet))
  expect(w.get('Payment', line.id)).toMatchObject({ stage: 'held', planAmount: 1000 })
  does(() => submit(w, 'RentCollect', sheet))
  does(() => decideDocument(w, 'RentCollect', sheet, { agree: false }))
  expect(state().open).toBe(1000)
  // A returned line of a sheet can't be corrected alone, because `correctPayment` refuses payments
  // with a `sheetId`.
  expect(() => does(() => correctPayment(w, line.id, {}))).toThrow('已被处理')
})

test('a sheet drops lines with amount 0, but must keep one line', () => {
  const [other, sheet] = does(() => [w.add('TestBill', { real: 5 }).id, w.add('RentCollect', { status: 1 }).id])
  const save = (...amounts: number[]) =>
    does(() =>
      saveLines(
        w,
        sheet!,
        [bill, other!].map((billId, index) => ({ billId, planAmount: amounts[index] })),
      ),
    )
  expect(() => save(0, 0)).toThrow('至少')
  save(0, 5)
  expect(w.by('Payment', 'sheetId', sheet)).toMatchObject([{ billId: other, planAmount: 5 }])
  save(1000, 5)
  const [first, second] = w.by('Payment', 'sheetId', sheet)
  does(() => submit(w, 'RentCollect', sheet))
  // During approval too, an amount of 0 takes a line off the sheet, and the last line must stay.
  does(() => adjustLine(w, first!.id, 0))
  expect(() => does(() => adjustLine(w, second!.id, 0))).toThrow('至少')
  does(() => decideDocument(w, 'RentCollect', sheet, { agree: true }))
  expect(does(() => decidePayments(w, 'held', [sheet], { agree: true }))).toMatchObject([{ id: second!.id }])
  expect([state().open, state(other).open]).toEqual([1000, 0])
})

test('a bill is paid in its approved parts, and needs approval again after a rejection or withdrawal', () => {
  const status = () => w.get('TestBill', bill)?.status
  does(() => w.put('TestBill', bill, { status: 1, fee: 5 }))
  does(() => submit(w, 'TestBill', bill))
  // Of 1000 only 600 is agreed. That part becomes a payment, and the bill goes back to status 2,
  // waiting for approval of the other 400.
  does(() => decideDocument(w, 'TestBill', bill, { agree: true, amount: 600 }))
  expect([status(), state().open]).toEqual([2, 400])
  const { id: sheet } = does(() => w.add('RentCollect', { status: 1 }))
  does(() => saveLines(w, sheet, [{ billId: bill, planAmount: 400 }]))
  // The 400 now lies on a sheet, which has to release it before the bill can be withdrawn.
  expect(() => does(() => withdrawDocument(w, 'TestBill', bill))).toThrow('请先撤回汇总单')
  does(() => deleteSheet(w, sheet))
  does(() => decideDocument(w, 'TestBill', bill, { agree: true }))
  const [first, second] = w.by('Payment', 'billId', bill)
  expect([status(), state().open]).toEqual([3, 0])
  expect([first!.commission, second!.commission]).toEqual([5, 0]) // the fee is charged once
  // The first payment of 600 is still alive, so just the freed 400 needs a new approval and the
  // status is 2 instead of 4.
  does(() => decidePayments(w, 'book', [second!.id], { agree: false }))
  expect(status()).toBe(2)
  does(() => decideDocument(w, 'TestBill', bill, { agree: true, amount: 100 }))
  does(() => decideDocument(w, 'TestBill', bill, { agree: false }))
  // The payment of 100 is left, yet the status stays 4: a rest that was rejected waits for its
  // submitter and isn't put up for approval again.
  does(() => decidePayments(w, 'book', [first!.id], { agree: false }))
  expect(status()).toBe(4)

  does(() => submit(w, 'TestBill', bill))
  does(() => decideDocument(w, 'TestBill', bill, { agree: true }))
  // Withdrawal removes the payments that approval registered, both the earlier 100 and the 900
  // approved last, so nothing is raised any more.
  does(() => withdrawDocument(w, 'TestBill', bill))
  expect([status(), state().raised]).toEqual([1, 0])
  does(() => submit(w, 'TestBill', bill))
  does(() => decideDocument(w, 'TestBill', bill, { agree: true }))
  does(() => decidePayments(w, 'book', [bill], booked()))
  expect(() => does(() => withdrawDocument(w, 'TestBill', bill))).toThrow('已入账')
})

test.each([
  ['as much', 1000],
  ['more', 1500],
])('of two payments of %s as a deleted one the older replaces it, also once the other is paid', (_, planAmount) => {
  // 3000 has room for two payments of 1500 once the deleted 1000 is open again.
  does(() => w.put('TestBill', bill, { real: 3000, direction: 2 }))
  const pay = (amount: number) => does(() => registerPayment(w, bill, { planAmount: amount })).id
  const book = (id: string) => does(() => decidePayments(w, 'book', [id], booked()))
  const deleted = pay(1000)
  book(deleted)
  does(() => deleteFlow(w, deleted))
  const waiting = [pay(planAmount), pay(planAmount)]
  // Counts the undone bookings that each waiting payment replaces. One deletion may be matched
  // with one payment only, or both payers would be warned about the same money.
  const replaced = () => waiting.map((id) => undoneBookings(w, billOf(w, bill), w.need('Payment', id)).length)
  expect(replaced()).toEqual([1, 0])
  book(waiting[1]!)
  // Booking the newer payment must not move the match; the older one still carries it.
  expect(replaced()).toEqual([1, 0])
})

test('payments on a sheet wait until it is submitted, and are then always audited', () => {
  // No sheet document is needed here: the `sheetId` alone makes the payment start as `held`, and
  // lets it be found under `sheet`.
  const { id } = does(() => registerPayment(w, bill, { planAmount: 100, sheetId: 'sheet' }))
  const stages = ['held', 'audit', 'book', 'review'] as const
  // Each agreement moves the payment by one stage. The day and account are passed every time, but
  // only the booking step stores them.
  for (const stage of stages) does(() => decidePayments(w, stage, ['sheet'], booked()))
  expect(w.get('Payment', id)?.stage).toBe('done')
})

test('a deduction pays a bill from the open amount of a settlement', () => {
  // Status 3 means agreed. Without it, the withdrawal at the end would be refused for its status
  // and not for the use as credit.
  const settlement = does(() => w.add('TestBill', { real: 300, direction: 2, status: 3 })).id
  const other = does(() => w.add('TestBill', { real: 1000 })).id
  const take = (deductionAmount: number, billId = bill, planAmount = 500, deductionBillId = settlement) =>
    does(() => registerPayment(w, billId, { planAmount, deductionAmount, deductionBillId }))
  expect(() => take(301)).toThrow('剩余抵扣金额不足')
  // The deduction counts towards the bill as well: 900 + 200 exceeds 1000.
  expect(() => take(200, bill, 900)).toThrow('超过未发起金额')
  expect(() => take(-1)).toThrow('请填写正确的金额')
  expect(() => take(200, bill, 500, other)).toThrow('剩余抵扣金额不足') // which is owed, too
  take(200)
  expect(() => take(101, other)).toThrow('剩余抵扣金额不足')
  // The bill keeps 1000 - 500 - 200 = 300 open, the settlement 300 - 200 = 100. That is why 101 is
  // refused on another bill too.
  expect([state().open, state(settlement).open]).toEqual([300, 100])
  does(() => decidePayments(w, 'book', [bill], booked()))
  expect([state().paid, state(settlement).paid]).toEqual([700, 200])
  expect(() => does(() => withdrawDocument(w, 'TestBill', settlement))).toThrow('已用于抵扣')
})

test('a process decides who audits payments, and documents keep the levels that they began with', () => {
  const member = service.signIn('member').w
  const version = (levels: object[]) => does(() => w.add('RentProcess', { processId: 109, levels }))
  // The levels before the one with `flowFlag` are audits and those after it reviews, so this
  // process has one audit, by the member alone, then booking and a review.
  version([{ empIds: [member.member!.id] }, { empIds: [], flowFlag: 1 }, { empIds: [] }])
  const { id } = does(() => registerPayment(w, bill, { planAmount: 100 }))
  // A newer version without levels doesn't touch the payment, which stored its levels when it was
  // registered. It therefore still needs the member's audit.
  version([])
  expect(() => does(() => decidePayments(w, 'audit', [id], { agree: true }))).toThrow('没有处理该单据的权限')
  does(() => decidePayments(member, 'audit', [id], { agree: true }))
  expect(w.get('Payment', id)?.stage).toBe('book')
})

test('a role for one of approving, booking and reviewing money allows none of the others', () => {
  const { id } = does(() => registerPayment(w, bill, { planAmount: 100, sheetId: 'sheet' }))
  // Takes the payment from `held` to `audit`, so that the loop can lead it through all three
  // stages.
  does(() => decidePayments(w, 'held', [id], { agree: true }))
  const steps = { audit: '审核', book: '收付款', review: '复核' } as const
  const role = does(() => w.add('Role', { name: '出纳', status: 1 })).id
  does(() => w.put('EnterpriseEmp', service.signIn('member').w.member!.id, { roleIds: [role] }))
  for (const stage of ['audit', 'book', 'review'] as const) {
    // Gives the role just the function groups that fit, signs the member in again and tries the
    // decision.
    const moveWith = (fits: (group: string) => boolean) => {
      const groups: string[] = Object.values(steps).filter(fits)
      const functions = allFunctions().filter(({ typeName }) => groups.includes(typeName))
      does(() => w.put('Role', role, { functionIds: functions.map(({ id }) => id) }))
      does(() => decidePayments(service.signIn('member').w, stage, [id], booked()))
    }
    // With both other groups the decision fails and the payment stays at its stage. The next line
    // then moves it with the right group alone, which sets up the next round.
    expect(() => moveWith((group) => group !== steps[stage])).toThrow('没有处理该单据的权限')
    moveWith((group) => group === steps[stage])
  }
})

test('a document passes each approval level once, and each level may reduce the amount', () => {
  does(() => w.add('RentProcess', { processId: 102, levels: [{ empIds: [] }, { empIds: [] }] }))
  const { id } = does(() => w.add('TestDocument', { status: 1 }))
  does(() => submit(w, 'TestDocument', id))
  expect(() => does(() => submit(w, 'TestDocument', id))).toThrow('已提交')
  does(() => decideDocument(w, 'TestDocument', id, { agree: true }))
  // The second level is the last one, so its 80 is the amount that the document's approval effect
  // stores.
  expect(does(() => decideDocument(w, 'TestDocument', id, { agree: true, amount: 80 }))).toMatchObject({
    status: 3,
    amount: 80,
  })
  expect(() => does(() => decideDocument(w, 'TestDocument', id, { agree: true }))).toThrow('已被处理')

  does(() => w.put('TestBill', bill, { status: 1 }))
  does(() => submit(w, 'TestBill', bill))
  const level = (amount?: number) => does(() => decideDocument(w, 'TestBill', bill, { agree: true, amount }))
  level(600)
  expect(summaryOf(w, bill).amount).toBe(600)
  // The second level names no amount and so agrees to the 600 of the first. That registers 600,
  // and the remaining 400 starts again at the first level.
  level()
  expect([state().raised, summaryOf(w, bill).amount]).toEqual([600, 400])
  level(300)
  level(200)
  // Of the 400, the first level allowed 300 and the second 200. The last amount counts: 600 + 200
  // = 800 is raised and 200 waits.
  expect([state().raised, summaryOf(w, bill).amount]).toEqual([800, 200])
})
