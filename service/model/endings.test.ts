// @vitest-environment node
import { beforeEach, describe, expect, test } from 'vitest'
import { leaseApi } from '../../src/api/leaseApi'
import { leaseBaseApi } from '../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../src/api/workOvertimeApi'
import { planBills, type Side } from '../../src/records/billPlan'
import { cancelledTotal } from '../../src/records/ending'
import { roomStates } from '../../src/records/room'
import { addDays } from '../../src/records/term'
import { minus, sum } from '../../src/utils/money'
import { openService, type TestService } from '../../tests/service'
import type { Doc } from '../kernel/store'
import { decideDocument, submit } from './approvals'
import { billRow } from './billRow'
import { amounts, billOf, paymentFault } from './bills'
import { billsOf, owedOnPlan, settlementOf, sides } from './contractBills'
import { adjustBill, formerLeaseCredit, lockContract, storeContract, unlockContract, waiveBill } from './contracts'
import { approvalStates } from './documents'
import { boardDues } from './dues'
import { dueAgain, endContract, revokeEnd } from './endings'
import {
  cancelPayment,
  correctPayment,
  decidePayments,
  deleteFlow,
  registerPayment,
  withdrawDocument,
} from './payments'
import { pendingWork } from './pending'
import { depositRefund } from './refunds'
import { addRequests } from './requests'
import { selectRooms } from './rooms'
import {
  linkedContractsWarning,
  proposedSettlement,
  resubmitSettlement,
  settle,
  settlementEffects,
} from './settlements'
import { deleteSheet, saveLines } from './sheets'

/**
 * `beforeEach` replaces these three with a new service, so no test sees another's contracts. The
 * helpers below read them when called. A `test.each` table is built while the tests are collected,
 * before a service exists, so its rows may hold plain values but nothing taken from `w`.
 */
let service: TestService
let w: TestService['w']
let does: TestService['does']
beforeEach(async () => {
  service = await openService()
  ;({ w, does } = service)
})
/**
 * The expected amounts rest on this day. A part of a month costs a thirtieth of the price per day,
 * so a contract of 3,000 since 1 December that ends today owes 22 days, 2,200 of rent, and 220 of
 * the fee of 300. Another day here changes figures all over these tests.
 */
const today = '2026-12-22'

/** A contract in force since the first of the month, for 3,000 a month, on which nothing has been paid. */
function begin(side: Side, changes: object = {}) {
  // At least one vacant room of the side must be left at every call, even if `changes` brings its
  // own `housingFormList`: the default list below is built first and reads the id of the last room
  // found.
  const rooms = selectRooms(w, { optionUseFlag: side === 'lease' ? 1 : 2, agreementStatus: roomStates.vacant })
  // An existing contract lends the fields that don't matter here. The terms that shape the bills
  // are then set one by one, most of them to zero, so that expected amounts can be worked out by
  // hand. `changes` comes last and wins.
  const form = {
    ...w.need(sides[side].kind, service.id(side === 'lease' ? 'lease.main' : 'contract.main')),
    housingFormList: [{ fkHousingId: rooms.at(-1)!.id, fkHousingSize: 50 }],
    fkPredId: '',
    begDate: '2026-12-01',
    endDate: '2027-11-30',
    deposit: 6000,
    priceIssue: 3000,
    periodVal: 1,
    periodUnit: 1,
    propertyPrice: 0,
    garbagePrice: 300,
    otherAmount: 0,
    commAmount: 0,
    begDateAfterDayNum: 0,
    payConfigValDay: 0,
    freeMonthNum: 0,
    preYearMonthNum: 0,
    delayAmount: 0,
    configDelayDay: 0,
    ...changes,
  }
  // The empty id makes a new contract of the copied one. The bills are planned from the same form
  // that is stored, so changed terms reach both the contract and its plan.
  const contract = does(() =>
    storeContract(w, side, { ...form, id: '', billFormList: planBills(side, form as never, 50) }),
  )
  // Locking puts the contract in force on the day that the clock shows. Late charges depend on
  // that day, which is why tests about them set the clock before they call `begin`.
  does(() => lockContract(w, side, contract.id))
  return {
    id: contract.id,
    // Reads the bills anew at each call; an array kept from before doesn't follow later changes.
    // The types used here are 1 for the deposit, 2 for rent, 3 for the monthly fee, 6 for the
    // commission and 7 for late charges. Settlements have type 4.
    bills: (type: number) => billsOf(w, side, contract.id).filter((bill) => bill.type === type),
    // Can be called again to correct the last day. `dates` gives an owner's contract separate last
    // days for rent and property fees, and it may also replace `abortDate`, since it is spread
    // last.
    finish: (abortDate: string, dates: object = {}) =>
      does(() => endContract(w, side, contract.id, { abortDate, ...dates })),
    // Gives the settlement bill, which still has to be approved before money can move on it.
    // Without lines in `form`, what is left to settle is the deposit as far as it was paid.
    settle: (form: object = {}) => does(() => settle(w, side, contract.id, { abortDate: today, ...form })),
  }
}
/**
 * First of two decisions of finance: the money is booked on an account with the day it moved. It
 * returns the id it was given, so that calls can be nested, as in `check(pay(bill, 6000))`.
 */
const book = (id: string, cashDate = today) => {
  const fkAccountId = w.all('RentAccount')[0]!.id
  does(() => decidePayments(w, 'book', [id], { agree: true, cashDate, fkAccountId }))
  return id
}
/**
 * Second decision, after `book`. A refund that rests on received money needs this step as well, so
 * tests that pay out must call it on the receipts first.
 */
const check = (id: string) => does(() => decidePayments(w, 'review', [id], { agree: true }))
/**
 * Money registered here is under way: it already lowers the open amount of its bill, although
 * nothing is booked. `more` carries the day of payment, a payee or a deduction from another
 * settlement.
 */
const register = (bill: Doc, planAmount: number, more: object = {}) =>
  does(() => registerPayment(w, bill.id, { planAmount, ...more })).id
/**
 * Registers and books, but leaves out the review. That is enough for a bill to count as paid, not
 * for a refund of the money.
 */
const pay = (bill: Doc, amount: number) => book(register(bill, amount))
/** Puts a bill on a new sheet, which stays a draft. */
const gather = ({ id: billId }: Doc, planAmount: number) =>
  does(() => {
    // The sheet must exist before its lines, which are saved under its id. While it is a draft,
    // its lines don't count as money under way.
    const { id } = w.add('RentCollect', { name: '汇总', status: approvalStates.draft })
    saveLines(w, id, [{ billId, planAmount }])
    return id
  })
/**
 * What the bill claims in total, whether paid or not. Like `open`, it looks the bill up by id, so
 * a document fetched before a change still gives the present figure.
 */
const claim = ({ id }: Doc) => billOf(w, id).real
/**
 * What is still to be registered on the bill. A bill of 3,000 with 1,000 under way has 2,000 open,
 * while `claim` stays at 3,000.
 */
const open = ({ id }: Doc) => amounts(w, billOf(w, id)).open
const rentNames = { lease: '租金收入', owner: '业主租金' }
/**
 * One line of a settlement form. The id comes from the fee item with exactly this name, and a name
 * that has none fails here at once instead of giving a line without a subject.
 */
const subject = (name: string, amount: number) => ({ id: w.root.by('RentFeeItem', 'name', name)[0]!.id, name, amount })

// The rent of the first row is 11 days at 100. With `freeMonthNum` 10, 25 days cost 2,500 less
// 1,000, while the fee stays at 250. A price of 36,500 with a period of 0 gives 36,500 / 365 = 100
// per day. The owner's row has separate last days: rent for all of December, and fees of 300 plus
// 100 for ten days of January; its `abortDate` decides neither.
test.each([
  ['lease', {}, '2026-12-11', {}, 1100, 110],
  ['lease', { periodVal: 12 }, '2026-12-11', {}, 1100, 110],
  ['lease', { periodVal: 12 }, '2027-02-28', {}, 9000, 900],
  ['lease', { periodVal: 3, periodUnit: 1, freeMonthNum: 10, endDate: '2028-11-30' }, '2026-12-25', {}, 1500, 250],
  ['lease', { periodVal: 0, periodUnit: 0, priceIssue: 36500 }, '2026-12-11', {}, 1100, 110],
  ['lease', { periodVal: -1, periodUnit: 2, priceIssue: 100, endDate: '2026-12-31' }, '2026-12-11', {}, 1100, 110],
  [
    'owner',
    { periodVal: 6 },
    '2027-01-15',
    { abortDateRent: '2026-12-31', abortDateProperty: '2027-01-10' },
    3000,
    400,
  ],
] as const)('a contract (%s, %j) that ends on %s %j owes %i of rent', (side, terms, abortDate, dates, rent, fees) => {
  const { id, bills, finish } = begin(side, terms)
  const total = (type: number) => bills(type).reduce((sum, bill) => sum + claim(bill), 0)
  // Both the sums and the number of rent bills are kept from before the end. The last step
  // compares with them after the end date has moved past the agreed one, which must bring back
  // bills that the early end had reduced to nothing.
  const [agreed, before] = [[total(2), total(3)], bills(2).length]
  finish(abortDate, dates)
  expect([total(2), total(3)]).toEqual([rent, fees])
  const detail = service.ask(side === 'lease' ? leaseApi.detailRentAgreement : leaseApi.detailRentContract, {
    reqId: id,
  })
  // The last rent bill shown must name the last day of rent. For the owner's row that is
  // `abortDateRent` and not the day on which the contract ends.
  const last = detail.billFormList.findLast(({ type }: Doc) => type === 2)
  expect(last.billMemo).toMatch(new RegExp(`~ ${(dates as Doc).abortDateRent ?? abortDate}$`))
  // no agreed amount is lost, so that an end date that was wrong by months can be corrected
  finish(addDays(detail.endDate, 1))
  expect([[total(2), total(3)], bills(2).length]).toEqual([agreed, before])
})

// The dates are tried in one contract, so the second and third start from an end that is already
// set. From 10 to 20 January the fee of that month rises from 100 to 200 and nothing is cancelled;
// the difference would be negative, and the form must name 0.
test.each([
  ['lease', leaseApi.detailRentAgreement],
  ['owner', leaseApi.detailRentContract],
] as const)('the end of a contract (%s) cancels the amount that its form has named', (side, endpoint) => {
  // A part payment on January's rent makes the case harder: at the end on 10 January only 1,000
  // would be owed for it, but 2,000 is paid, so less is cancelled than the days alone suggest.
  const { id, bills, finish } = begin(side)
  pay(bills(2)[1]!, 2000)
  const total = () => sum(billsOf(w, side, id).map(open))
  // the others correct the first
  for (const abortDate of ['2027-02-10', '2027-01-10', '2027-01-20']) {
    // Both values must be taken before `finish`: the form computes from the contract as it stands,
    // and `total` afterwards reads the reduced bills.
    const [named, before] = [cancelledTotal(side, service.ask(endpoint, { reqId: id }), { abortDate }), total()]
    finish(abortDate)
    expect(named).toBe(Math.max(0, minus(before, total())))
  }
})

// The first call ends both rent and fees today. The second takes back the rent alone to 10
// December, 10 days or 1,000, while the fees keep their 22 days, 220.
test('the last day of rent of an owner’s contract can be corrected alone', () => {
  const { bills, finish } = begin('owner')
  finish(today)
  finish(today, { abortDateRent: '2026-12-10', abortDateProperty: today })
  expect([claim(bills(2)[0]!), claim(bills(3)[0]!)]).toEqual([1000, 220])
})

test('money under way or paid stays on its bills when a lease ends, and can be registered anew', () => {
  const { bills, finish } = begin('lease')
  // The slice drops December and the empty place skips January, so these are the rents of the
  // third to fifth month, all after the end. Without money on them they would claim nothing.
  const [, february, march, april] = bills(2).slice(1)
  const paid = pay(february!, 3000)
  const [underWay, refused] = [march!, april!].map((bill) => register(bill, 1000)) as [string, string]
  finish(today)
  // The claims shrink to the money on the bills, not to zero: 3,000 paid for February and 1,000
  // under way for March. Nothing is open on either, so nobody is asked for more.
  expect([claim(february!), open(february!), claim(march!), open(march!)]).toEqual([3000, 0, 1000, 0])
  does(() => cancelPayment(w, underWay))
  // The claim of March doesn't fall with the cancelled payment. The 1,000 becomes open, so that
  // the same money can be entered again; a waiver is what ends it.
  expect(open(march!)).toBe(1000)
  does(() => waiveBill(w, 'lease', march!.id))
  expect(billOf(w, march!.id)).toMatchObject({ real: 0, counts: false })
  // finance refuses a wrong voucher, and gets the same payment with the right one
  does(() => decidePayments(w, 'book', [refused], { agree: false }))
  // A corrected payment is under way again without being registered anew, which is why April has
  // nothing open although finance had refused it.
  does(() => correctPayment(w, refused, { picPaths: 'b.png' }))
  expect([claim(april!), open(april!)]).toEqual([1000, 0])
  // a payment on the wrong account is deleted and entered again
  does(() => deleteFlow(w, paid))
  expect(open(february!)).toBe(3000)
  does(() => deleteFlow(w, pay(february!, 3000)))
  pay(february!, 1000)
  does(() => waiveBill(w, 'lease', february!.id))
  // A waiver takes off what is open and leaves what was paid. With 1,000 of the 3,000 received,
  // the bill keeps a claim of 1,000 and still counts, unlike March above, which had no money left.
  expect(billOf(w, february!.id)).toMatchObject({ real: 1000, counts: true })
})

describe.each(['lease', 'owner'] as const)('settlement of a contract (%s)', (side) => {
  const { bill, refund, direction } = sides[side]
  const agree = ({ id }: Doc) => does(() => decideDocument(w, bill, id, { agree: true }))
  // Money due runs in opposite directions on the two sides. The lists are swapped here so that
  // `form(due, back)` means the same for both: first what the contract still owes, then what is
  // returned.
  const lists = direction === 1 ? ['inFeeItemList', 'outFeeItemList'] : ['outFeeItemList', 'inFeeItemList']
  const form = (due: object[], back: object[] = []) => ({ [lists[0]!]: due, [lists[1]!]: back })

  test.each([
    ['was never paid', 0],
    ['was paid in part', 2500],
    ['was paid', 6000],
  ])('a deposit that %s is refunded as paid, not as entered: %i', (_, paid) => {
    // The line of 4,000 in the form has no effect on the deposit. With 2,500 paid, the refund and
    // the total are both 2,500, and the unpaid 3,500 is no longer open. With nothing paid, all
    // three figures are 0.
    const contract = begin(side)
    const [deposit] = contract.bills(1)
    if (paid) pay(deposit!, paid)
    contract.finish(today)
    const settlement = contract.settle(form([], [{ id: refund, name: '押金', amount: 4000 }]))
    expect([depositRefund(side, settlement), settlement.totalAmountReal, open(deposit!)]).toEqual([paid, paid, 0])
  })

  test('a deposit that is not booked yet can be settled, but is refunded only after its review', () => {
    const contract = begin(side)
    const [deposit] = contract.bills(1)
    // The deposit is registered only. That is enough for the settlement to count it and to be
    // approved, but `payOut` is tried after each later step to show which one still holds it back.
    const payment = register(deposit!, 6000)
    contract.finish(today)
    const settlement = contract.settle()
    agree(settlement)
    const payOut = () => pay(settlement, 6000)
    expect(payOut).toThrow('尚未入账')
    book(payment)
    expect(payOut).toThrow('尚未复核')
    check(payment)
    const refund = payOut()
    // a deposit that was returned but never received is due again
    does(() => deleteFlow(w, payment))
    // The refund has been paid when its receipt is deleted. The deposit becomes open again in
    // full, and it can't be waived while the settlement still has money to return, which the
    // refused review of the refund brings about.
    expect(open(deposit!)).toBe(6000)
    does(() => decidePayments(w, 'review', [refund], { agree: false }))
    expect(() => does(() => waiveBill(w, side, deposit!.id))).toThrow(/^结算账单还要/)
  })

  test.each([
    ['deposit', 1, 6000, '少于要退的6,000.00元'],
    ['rent for the days after the end', 2, 36000, '少于要退的账单金额36,000.00元'],
  ])('the rest of a refund waits after its %s was deleted, until a new one is reviewed', (_, type, amount, less) => {
    // A year's rent of 36,000 is paid at once. Up to today 2,200 of it is owed, so 33,800 goes
    // back beside the deposit of 6,000. `type` picks which of the two receipts is deleted: 1 the
    // deposit, 2 the rent.
    const contract = begin(side, { periodVal: 12 })
    const [deposit, rent] = [contract.bills(1)[0]!, contract.bills(2)[0]!]
    const payments = [pay(deposit, 6000), pay(rent, 36000)]
    payments.forEach(check)
    contract.finish(today)
    const settlement = contract.settle(form([], [subject(rentNames[side], 33800)]))
    agree(settlement)
    const first = pay(settlement, 1000)
    does(() => deleteFlow(w, payments[type - 1]!))
    const payRest = () => pay(settlement, 5000)
    // The first 1,000 has already gone out. The rest is held back because no reviewed money stands
    // behind that part of the refund any more, and the message compares with the full amount of
    // the bill, 6,000 or 36,000.
    expect(payRest).toThrow(`只有0.00元已复核，${less}`)
    expect(() => does(() => waiveBill(w, side, [deposit, rent][type - 1]!.id))).toThrow(/^结算账单还要/)
    // a payment that its review has refused waits to be made again
    does(() => decidePayments(w, 'review', [first], { agree: false }))
    expect(() => book(first)).toThrow('0.00元已复核')
    // Paying the bill again isn't enough; the new receipt must be reviewed before the refused
    // payment can be booked again and the rest paid out. Swapping `check` with either of those
    // steps would make it throw.
    const anew = pay(type === 1 ? deposit : rent, amount)
    expect(payRest).toThrow('0.00元已复核')
    check(anew)
    book(first)
    payRest()
  })

  test('a deposit can be returned after rent was deleted that its settlement keeps', () => {
    const contract = begin(side)
    // The fourth rent bill, March, lies after the end and is paid. The settlement's line for rent
    // is 0, so this money isn't returned. Its receipt then doesn't back the refund, and deleting
    // it must not hold up the 6,000 of the deposit.
    const [deposit, rent] = [contract.bills(1)[0]!, contract.bills(2)[3]!]
    const payments = [pay(deposit, 6000), pay(rent, 3000)]
    payments.forEach(check)
    contract.finish(today)
    const settlement = contract.settle(form([], [subject(rentNames[side], 0)]))
    agree(settlement)
    does(() => deleteFlow(w, payments[1]!))
    pay(settlement, 6000)
    expect(open(settlement)).toBe(0)
  })

  test('a settlement is returned with a lower amount when a receipt for its deposit is refused', () => {
    const contract = begin(side)
    const [deposit] = contract.bills(1)
    // The deposit comes in two receipts that are both still under way. After the second is
    // refused, 2,000 is all that can be returned, so the approval is taken back and the settlement
    // has to be submitted again with the new total.
    const payments = [2000, 4000].map((amount) => register(deposit!, amount))
    contract.finish(today)
    const { id } = contract.settle()
    agree({ id } as Doc)
    does(() => decidePayments(w, 'book', [payments[1]!], { agree: false }))
    expect(w.need(bill, id)).toMatchObject({ status: approvalStates.rejected, totalAmountReal: 2000 })
    does(() => resubmitSettlement(w, side, id, { abortDate: today }))
    expect(w.need(bill, id)).toMatchObject({ status: approvalStates.pending, totalAmountReal: 2000 })
  })

  test('a settlement line pays open bills of its own subject only; the rest stays due or is waived', () => {
    const contract = begin(side)
    contract.finish(today)
    // After the end, December's rent has 2,200 open and its fee 220. For an owner the fee isn't
    // part of the proposed settlement, since it may belong to a property company.
    const [[rent], [fee]] = [contract.bills(2), contract.bills(3)]
    const left = () => [open(rent!), open(fee!)]
    // fees for a property company aren't the owner's
    const { arrears } = proposedSettlement(w, side, w.need(sides[side].kind, contract.id))
    expect(arrears.map(({ due }) => due)).toEqual(side === 'lease' ? left() : [2200])
    const name = rentNames[side]
    // The line of 1,900 is taken off the rent alone: 300 stays open, and the fee keeps its 220.
    // The settlement pays the bill and doesn't lower its claim, which remains 2,200.
    const { id } = contract.settle(form([subject(name, 1900)]))
    expect(left()).toEqual([300, 220])
    // the bill of that month claims as much as before
    expect(claim(rent!)).toBe(2200)
    agree({ id } as Doc)
    const leaves = () => settlementEffects(w, side, w.need(bill, id)).leftDebts
    // Withdrawing must undo the whole effect of the settlement on the bills before new lines are
    // tried, so each round starts from 2,200 and 220 open. The debts it leaves are read before and
    // after, since they must not depend on its being withdrawn.
    const anew = (settled: object) => {
      const before = leaves()
      does(() => withdrawDocument(w, bill, id))
      expect([...left(), leaves()]).toEqual([2200, 220, before])
      does(() => resubmitSettlement(w, side, id, { abortDate: today, ...settled }))
    }
    // The fee line of 500 exceeds the 220 open on the fee. The surplus doesn't spill over to the
    // rent, and the parking line finds no bill, so the rent stays at 2,200.
    anew(form([subject('停车费', 20), subject(side === 'lease' ? '物业费收入' : '物业费支出', 500)]))
    expect(left()).toEqual([2200, 0])
    // With `letOff` the 300 that the line leaves on the rent is waived, which lowers the claim
    // from 2,200 to 1,900. The fee of 220 is waived for a lease, but stays due on the owner's
    // side, where it isn't part of the settlement.
    anew({ ...form([subject(name, 1900)]), letOff: true })
    expect([left(), claim(rent!)]).toEqual([[0, side === 'lease' ? 0 : 220], 1900])
  })

  test('the part of a settlement beyond the deposit pays the oldest bills first, as money comes in', () => {
    // November's 3,000 and December's 2,200 make the rent line of 5,200. With 100 for water the
    // settlement comes to 5,300, of which the deposit covers 2,000, and 3,300 remains to be paid.
    const contract = begin(side, { begDate: '2026-11-01' })
    check(pay(contract.bills(1)[0]!, 2000))
    contract.finish(today)
    const rents = contract.bills(2).slice(0, 2)
    const name = rentNames[side]
    const settlement = contract.settle(form([subject(name, 5200), { id: '2', name: '水费', amount: 100 }]))
    const state = () =>
      rents.map((rent) => {
        const { open, paid } = amounts(w, billOf(w, rent.id))
        return [open, paid, billRow(w, w.need(sides[side].kind, contract.id), rent).auditStatusDesc]
      })
    const [some, all] = side === 'lease' ? ['收款中', '已收款'] : ['付款中', '已付款']
    const underWay = [0, 0, some]
    // Before the approval both rents are covered by the settlement and have nothing open, yet not
    // even the deposit counts as paid on them.
    expect(state()).toEqual([underWay, underWay])
    agree(settlement)
    // The approval spends the deposit: its 2,000 goes to November, the oldest bill. The first
    // payment of 1,500 then adds up to 3,500, which fills November and leaves 500 for December.
    expect(state()).toEqual([[0, 2000, some], underWay])
    const payment = pay(settlement, 1500)
    expect(state()).toEqual([
      [0, 3000, all],
      [0, 500, some],
    ])
    pay(settlement, 1800)
    expect(state()[1]).toEqual([0, 2200, all])
    // The shares are worked out again from what is left and not tied to single payments: 2,000 of
    // deposit and 1,800 of cash are 3,800, so November stays paid and December falls back to 800.
    does(() => deleteFlow(w, payment))
    expect(state()[1]).toEqual([0, 800, some])
  })
})

describe.each(['lease', 'owner'] as const)('a contract (%s)', (side) => {
  const { bill, kind } = sides[side]
  const agree = ({ id }: Doc) => does(() => decideDocument(w, bill, id, { agree: true }))

  // The contract starts on 10 January and ends today, so there isn't a day to charge for. Besides
  // rent and fees, the commission of 800 must be dropped too; the deposit is left out of that
  // check, because it was received and goes back.
  test('claims nothing, returns the deposit and frees its rooms when it ends before it begins', () => {
    const terms = { begDate: '2027-01-10', endDate: '2028-01-09', commAmount: 800 }
    const contract = begin(side, terms)
    pay(contract.bills(1)[0]!, 6000)
    contract.finish(today)
    const { status, housingFormList } = w.need(kind, contract.id)
    expect(status).toBe(3)
    const owed = billsOf(w, side, contract.id).filter(({ type }) => type !== 1)
    expect(owed.map(claim)).toEqual(owed.map(() => 0))
    const settlement = contract.settle()
    expect([depositRefund(side, settlement), settlement.totalAmountReal]).toEqual([6000, 6000])
    // Has no `expect`, because a room that is still taken would make this contract throw.
    begin(side, { housingFormList, begDate: '2026-12-01' })
  })

  test('is restored as it was when its end is undone, until its settlement has been paid', () => {
    const contract = begin(side)
    check(pay(contract.bills(1)[0]!, 6000))
    const { housingFormList } = w.need(kind, contract.id)
    // A snapshot of what an end touches: bills, boards, pending work, rooms and the contract
    // itself. The bills are compared with their ids, so that a bill added or lost shows as well as
    // a changed amount. A missing `abortDate` and an empty one count as the same.
    const state = () => ({
      open: billsOf(w, side, contract.id).map((one) => [one.id, open(one)]),
      due: boardDues(w, sides[side].direction, 1).length,
      waits: pendingWork(w).length,
      rooms: housingFormList.map(({ fkHousingId }) => w.need('RentHousing', fkHousingId).agreementStatus),
      contract: [w.need(kind, contract.id).status, w.need(kind, contract.id).abortDate || ''],
    })
    const before = state()
    const name = side === 'lease' ? 'inFeeItemList' : 'outFeeItemList'
    // Goes the whole way to an approved settlement, which uses 500 of the deposit for rent.
    // Undoing the end must therefore also give back what the settlement had paid on the bills.
    const leave = () => {
      contract.finish(today)
      const settled = contract.settle({ [name]: [subject(rentNames[side], 500)] })
      agree(settled)
      return settled
    }
    leave()
    does(() => revokeEnd(w, side, contract.id))
    expect(state()).toEqual(before)
    // The second round pays 100 of the 5,500 to be returned. From then on money has moved because
    // of the end, and it can no longer be undone.
    pay(leave(), 100)
    expect(() => does(() => revokeEnd(w, side, contract.id))).toThrow('不能撤销终止')
  })

  test('cannot go on once its room was deleted, but its last day can be corrected', () => {
    const contract = begin(side)
    contract.finish('2026-12-10')
    const [room] = w.need(kind, contract.id).housingFormList
    // The room is removed after the contract ended. A corrected last day before that removal is
    // still possible, while going on would need the room again.
    does(() => w.put('RentHousing', room!.fkHousingId, { status: 0, removedOn: '2026-12-15' }))
    contract.finish('2026-12-12')
    expect(() => does(() => revokeEnd(w, side, contract.id))).toThrow('已删除')
  })
})

test.each(['lease', 'owner'] as const)(
  'the amount announced as due again becomes due when the contract goes on (%s)',
  (side) => {
    const { id, bills, finish, settle } = begin(side, { begDate: '2026-06-01' })
    for (const rent of bills(2).slice(0, 3)) pay(rent, 3000)
    finish('2026-09-15')
    const name = side === 'lease' ? 'inFeeItemList' : 'outFeeItemList'
    settle({ [name]: [subject(rentNames[side], 500)] })
    // Sums what is payable by today. Settlements are left out, because the end that is undone
    // takes its settlement with it and would blur the comparison.
    const due = () =>
      billsOf(w, side, id)
        .filter(({ type, payDateCreate }) => type !== 4 && payDateCreate <= today)
        .reduce((sum, bill) => sum + open(bill), 0)
    // Both figures must be read before `revokeEnd`. The rents of October to December alone come to
    // 9,000, and the second half of September and the 500 settled are added, so the announced
    // amount has to exceed 9,000.
    const [before, again] = [due(), dueAgain(w, side, w.need(sides[side].kind, id))]
    does(() => revokeEnd(w, side, id))
    expect([again > 9000, due() - before]).toEqual([true, again])
  },
)

test('a waived rent is no longer owed, unless its amount is confirmed anew', () => {
  const { id, bills } = begin('lease')
  const [rent] = bills(2)
  does(() => waiveBill(w, 'lease', rent!.id))
  const { counts } = billOf(w, rent!.id)
  // Status -1 marks a bill that was waived entirely, which tells it apart from one that was paid.
  // Confirming 2,500 on the unlocked contract replaces the waiver, and the bill claims that amount
  // again.
  expect([claim(rent!), open(rent!), counts, amounts(w, billOf(w, rent!.id)).payStatus]).toEqual([0, 0, false, -1])
  does(() => unlockContract(w, 'lease', id))
  does(() => adjustBill(w, 'lease', rent!.id, { totalAmountReal: 2500 }))
  expect(claim(rent!)).toBe(2500)
})

test('waiving a partly paid bill waives only the rest', () => {
  const { bills } = begin('lease')
  const [rent] = bills(2)
  // The waiver covers the last 100 of the 3,000. It outlives the payment: once that is deleted,
  // 2,900 is open and not the full rent.
  const payment = pay(rent!, 2900)
  does(() => waiveBill(w, 'lease', rent!.id))
  expect([claim(rent!), open(rent!)]).toEqual([2900, 0])
  expect(() => waiveBill(w, 'lease', rent!.id)).toThrow('没有可免收的金额')
  does(() => deleteFlow(w, payment))
  expect(open(rent!)).toBe(2900)
})

test('a withdrawn payment is awaited until it was entered again or its bill covers those days', () => {
  const { id, bills, finish } = begin('lease')
  const [, january] = bills(2)
  // `reopened` is the part of the open amount that exceeds what the contract owes for its days. Up
  // to 10 January it owes 1,000; the withdrawn 3,000 leaves all of it open, so 2,000 is awaited.
  const awaited = () => billRow(w, w.need('RentAgreement', id), january!).reopened
  const first = register(january!, 3000)
  finish('2027-01-10')
  does(() => cancelPayment(w, first))
  expect([open(january!), awaited()]).toEqual([3000, 2000])
  const second = register(january!, 2500)
  // The new payment of 2,500 covers the 1,000 owed and part of the rest, so the 500 still open is
  // all awaited money. With the end moved to 31 January the days account for the full 3,000, and
  // nothing is awaited.
  expect([open(january!), awaited()]).toEqual([500, 500])
  does(() => cancelPayment(w, second))
  finish('2027-01-31')
  expect([open(january!), awaited()]).toEqual([3000, 0])
  does(() => waiveBill(w, 'lease', january!.id))
  expect(open(january!)).toBe(0)
})

test.each(['lease', 'owner'] as const)(
  'rent waived until the end of a contract (%s) is due again for the days up to a later end',
  (side) => {
    const { id, bills, finish } = begin(side, { periodVal: 12 })
    const [rent] = bills(2)
    finish('2026-12-31')
    // The single bill for the year is cut to December, so the waiver covers 3,000 and no more. A
    // later end adds January's 3,000, and undoing the end leaves 36,000 less the waived 3,000,
    // which is 33,000.
    expect(open(rent!)).toBe(3000)
    does(() => waiveBill(w, side, rent!.id))
    expect(open(rent!)).toBe(0)
    expect(() => waiveBill(w, side, rent!.id)).toThrow(/没有可免.的金额/)
    const detail = side === 'lease' ? leaseApi.detailRentAgreement : leaseApi.detailRentContract
    const shown = service.ask(detail, { reqId: id }).billFormList.find((bill: Doc) => bill.id === rent!.id)
    expect(shown.payStatus).toBe(-1)
    finish('2027-01-31')
    expect(open(rent!)).toBe(3000)
    does(() => revokeEnd(w, side, id))
    expect(open(rent!)).toBe(33000)
    // the confirmed amount on a draft is the agreed one
    does(() => unlockContract(w, side, id))
    does(() => adjustBill(w, side, rent!.id, { totalAmountReal: 30000 }))
    // The waiver isn't deducted once more: an amount confirmed after unlocking is taken as it was
    // entered.
    expect(claim(rent!)).toBe(30000)
  },
)

test.each(['lease', 'owner'] as const)(
  'a waiver on a year’s rent is spread over its months when the contract ends early (%s)',
  (side) => {
    const { id, bills, finish } = begin(side, { periodVal: 12 })
    const [rent] = bills(2)
    // All but 3,000 of the year's 36,000 is paid, and that rest is waived. Spread over twelve
    // months it takes 250 off each, so December alone is owed at 2,750. Moving the end back to the
    // agreed day must give 33,000 again without a loss from rounding.
    pay(rent!, 33000)
    does(() => waiveBill(w, side, rent!.id))
    finish('2026-12-31')
    const due = () => owedOnPlan(side, w.need(sides[side].kind, id), w.need(sides[side].bill, rent!.id)).amount
    expect(due()).toBe(2750)
    finish('2027-11-30')
    expect(due()).toBe(33000)
  },
)

test('rent paid ahead and then deleted is neither owed nor refunded until it is entered again', () => {
  const { id, bills, finish, settle } = begin('lease', { reletAgreementId: '' })
  const january = bills(2)[1]!
  const begun = () => service.ask(newfunctionApi.defaultItem, { type: 1, id, abortDate: today })
  // Keeps the proposed lines whose amount isn't zero and joins them with their names, so a line
  // that appears or vanishes shows as well as a changed amount.
  const proposed = () =>
    [...begun().inItem, ...begun().outItem].flatMap(({ name, due }: Doc) => (due ? [`${name} ${due}`] : []))
  const wrong = pay(january, 3000)
  finish(today)
  const settlement = settle({ outFeeItemList: [subject('租金收入', 3000)] })
  does(() => deleteFlow(w, wrong))
  // The deposit was never paid, so the refund consisted of January's 3,000 alone. With that
  // receipt deleted nothing is left to return, and the settlement comes back with a total of 0.
  expect(w.need('RentAgreementBill', settlement.id)).toMatchObject({
    status: approvalStates.rejected,
    totalAmountReal: 0,
  })
  // January's 3,000 is open but isn't proposed as a debt, because its days lie after the end; it
  // is mentioned beside the form. Once the money is entered again, it turns into a refund line.
  const owed = ['租金收入 2200', '物业费收入 220']
  expect([open(january), proposed()]).toEqual([3000, owed])
  expect(begun().besides).toContain('3,000.00元')
  const right = pay(january, 3000)
  expect(proposed()).toEqual([...owed, '租金收入（退还） 3000'])
  does(() => deleteFlow(w, right))
  // Submitting the settlement anew ends the waiting for the money: January has nothing open any
  // more and the remark is gone.
  does(() => resubmitSettlement(w, 'lease', settlement.id, { abortDate: today }))
  expect([open(january), begun().besides]).toEqual([0, ''])
})

test('rent paid ahead is refunded once its receipt has been reviewed', () => {
  const { bills, finish, settle } = begin('lease')
  const payment = pay(bills(2)[1]!, 3000)
  finish(today)
  // The refund line bears a subject other than that of the rent it returns. It still waits for the
  // review of the receipt, and deleting the receipt sends the approved settlement back.
  const settlement = settle({ outFeeItemList: [{ id: '8', name: '退还租金', amount: 3000 }] })
  does(() => decideDocument(w, 'RentAgreementBill', settlement.id, { agree: true }))
  expect(() => pay(settlement, 3000)).toThrow('尚未复核')
  does(() => deleteFlow(w, payment))
  expect(settlementOf(w, 'lease', settlement.contractId)).toMatchObject({ status: approvalStates.rejected })
})

test('a refund on an unpaid sheet comes back when its deposit turns out never to have come', () => {
  const { bills, finish, settle } = begin('lease')
  const deposit = check(pay(bills(1)[0]!, 6000))[0]!.id
  finish(today)
  const settlement = settle({ inFeeItemList: [subject('租金收入', 2200)] })
  does(() => decideDocument(w, 'RentAgreementBill', settlement.id, { agree: true }))
  const sheet = gather(settlement, 3800)
  does(() => submit(w, 'RentCollect', sheet))
  does(() => deleteFlow(w, deposit))
  // The deposit of 6,000 less 2,200 of rent had left 3,800 to return. Without it the tenant owes
  // the 2,200, so the bill changes its direction, and a sheet that was to pay out 3,800 can't stay
  // submitted.
  const returned = { status: approvalStates.rejected, direction: 1, totalAmountReal: 2200 }
  expect(w.need('RentAgreementBill', settlement.id)).toMatchObject(returned)
  expect(w.need('RentCollect', sheet).status).toBe(approvalStates.rejected)
  const again = {
    summaryName: '退款',
    billType: 4,
    fkCollectId: sheet,
    childList: [{ id: settlement.id, newAmount: 3800 }],
  }
  expect(service.answer(leaseApi.saveCollectProperty, again).msg).toContain('应收款')
})

test('an owner returns neither rent on a draft nor fees that a property company got', () => {
  const { id, bills, finish, settle } = begin('owner')
  // The deposit and January's rent stand on drafts. No money has moved for them, so the owner
  // holds nothing and has got nothing ahead, even though both bills lie on a sheet.
  const sheets = [bills(1)[0]!, bills(2)[1]!].map((bill) => gather(bill, 3000))
  const [december, january] = bills(3)
  const fee = register(january!, 300, { payeeId: service.id('company.main') })
  gather(december!, 220)
  finish(today)
  const { held, ahead, arrears } = proposedSettlement(w, 'owner', w.need('RentContract', id))
  expect([held, ahead, arrears.map(({ due }) => due)]).toEqual([0, [], [2200]])
  const settlement = settle({ inFeeItemList: [subject('业主租金', 100)] })
  does(() => decideDocument(w, 'RentContractBill', settlement.id, { agree: true }))
  // No fault means that the owner can pay: the registered fee went to another payee and must not
  // hold up the settlement. Deleting the sheets and cancelling the fee afterwards mustn't send it
  // back either.
  expect(paymentFault(w, billOf(w, settlement.id))).toBeUndefined()
  // a refused sheet that was saved as a draft is one, too
  does(() => w.put('RentCollect', sheets[0]!, { status: approvalStates.rejected }))
  for (const sheet of sheets) does(() => deleteSheet(w, sheet))
  does(() => cancelPayment(w, fee))
  expect(w.need('RentContractBill', settlement.id).status).toBe(approvalStates.agreed)
})

test('an agreed refund neither waits for receipts that were registered later, nor comes back with them', () => {
  const { bills, finish, settle } = begin('lease', { periodVal: 3 })
  check(pay(bills(1)[0]!, 6000))
  check(pay(bills(3)[0]!, 900))
  finish(today)
  // The fee for three months, 900, is paid and reviewed, and 220 of it is used up, so 680 goes
  // back. Money registered later on the rent wasn't part of this when it was agreed, so `pay` must
  // not throw on its account.
  const settlement = settle({ outFeeItemList: [subject('物业费收入', 680)] })
  does(() => decideDocument(w, 'RentAgreementBill', settlement.id, { agree: true }))
  const [rent] = bills(2)
  const withdrawn = register(rent!, 1000)
  does(() => cancelPayment(w, withdrawn))
  register(rent!, 1000)
  pay(settlement, 680)
  expect(w.need('RentAgreementBill', settlement.id).status).toBe(approvalStates.agreed)
})

test('a settlement is refused when bills have changed since its form was opened', () => {
  const { id, bills, finish, settle } = begin('lease')
  finish(today)
  const begun = () => service.ask(newfunctionApi.defaultItem, { type: 1, id, abortDate: today })
  const { inItem: inFeeItemList, outItem: outFeeItemList } = begun()
  const receipt = register(bills(2)[0]!, 2200)
  // The form was opened with 2,200 of rent due. The receipt has covered that in the meantime, and
  // settling by the old lines would count it twice.
  expect(() => settle({ inFeeItemList, outFeeItemList })).toThrow('租金收入的账单已有变动')
  const now = begun()
  expect(now.others).toMatchObject([{ name: '租金收入', due: 0 }])
  // no more is waived than `letOffAmount`, even if the form had no line for it
  const form = { inFeeItemList: now.inItem, outFeeItemList: now.outItem, letOff: true, letOffAmount: 220 }
  does(() => cancelPayment(w, receipt))
  expect(() => settle(form)).toThrow('账单已有变动')
  register(bills(2)[0]!, 2200)
  settle(form)
})

test('the settlement of a renewed lease names what the other lease holds or is owed', () => {
  const first = begin('lease', { begDate: '2026-01-01', endDate: '2026-11-30', reletAgreementId: '' })
  const { housingFormList } = w.need('RentAgreement', first.id)
  pay(first.bills(1)[0]!, 6000)
  const next = begin('lease', { housingFormList, reletAgreementId: first.id, deposit: 0, garbagePrice: 0 })
  const read = (contractId: string) => linkedContractsWarning(w, 'lease', w.need('RentAgreement', contractId))
  // Eleven months at 3,000 of rent and 300 of fees are 36,300. The old lease's deposit of 6,000 is
  // named separately and not set off against it. The new lease has neither deposit nor fees, so
  // its first rent of 3,000 is what is owed there.
  const behind = '上一份合约还有36,300.00元未收。'
  expect(read(next.id)).toBe(`${behind}上一份合约还有6,000.00元未退还租客，可用来抵扣欠款。`)
  expect(read(first.id)).toBe('下一份合约有3,000.00元未收，本次结算有退款的，可用来抵扣。')
  first.finish(today)
  const settlement = first.settle()
  does(() => decideDocument(w, 'RentAgreementBill', settlement.id, { agree: true }))
  for (const { id } of w.by('Payment', 'billId', first.bills(1)[0]!.id)) check(id)
  // The payment brings no cash: 3,000 is deducted from the old lease's settlement. That leaves
  // 3,000 of its refund and covers the first rent of the new lease, so the remark on the old one
  // is empty.
  register(next.bills(2)[0]!, 0, { deductionAmount: 3000, deductionBillId: settlement.id })
  expect([read(next.id), read(first.id)]).toEqual([`${behind}上一份合约还有3,000.00元未退还租客，可用来抵扣欠款。`, ''])
})

test.each([
  ['lease', 1, 'reletAgreementId'],
  ['owner', 2, 'reletContractId'],
] as const)('the settlement of a contract (%s) that ends early names a renewal that goes on', (side, type, link) => {
  const { id, finish } = begin(side, { [link]: '' })
  const { housingFormList } = w.need(sides[side].kind, id)
  finish('2027-11-30')
  w.clock.set(`${today} 12:00:00`)
  const next = begin(side, { housingFormList, [link]: id, begDate: '2027-12-01', endDate: '2028-11-30' })
  const note = (abortDate: string) => service.ask(newfunctionApi.defaultItem, { type, id, abortDate }).besides
  // An end on the agreed last day doesn't clash with a renewal that follows it. An earlier end
  // does, since the renewal would keep the room after a gap, and the remark then gives its days,
  // with a name if it is held by someone else.
  expect(note('2027-11-30')).toBe('')
  if (side === 'owner') finish(today)
  expect(note(today)).toBe('续租合约（2027-12-01 ~ 2028-11-30）仍占用房源，不再续租的请删除或终止。')
  const other = does(() => w.add(side === 'lease' ? 'RentTenant' : 'RentOwner', { name: '方静怡', status: 1 }))
  const theirs = { [`${sides[side].person}Id`]: other.id }
  does(() => w.put(sides[side].kind, next.id, theirs))
  expect(note(today)).toBe('续租合约（方静怡，2027-12-01 ~ 2028-11-30）仍占用房源，不再续租的请删除或终止。')
  // The renewal is ended and another contract, linked to the first, takes the room from February.
  // Neither is a renewal left behind by this end, so nothing is named.
  next.finish(today)
  finish(today)
  begin(side, { ...theirs, housingFormList, [link]: id, begDate: '2027-02-01', endDate: '2028-01-31' }) // moves in next
  finish('2026-12-20')
  expect(note('2026-12-20')).toBe('')
})

test('the form of a lease’s settlement names what its tenant owes and has deposited without the lease', () => {
  const tenant = does(() => w.add('RentTenant', { name: '夏沫', tel: '13500000001', status: 1 }))
  const { id } = begin('lease', { fkTenantId: tenant.id, reletAgreementId: '' })
  const [room] = w.need('RentAgreement', id).housingFormList
  const elsewhere = service.id('room.let')
  // Files a request with a single line for the tenant. An empty `fkHousingId` ties it to no room,
  // and `type` tells income, 1, from expense, 2. The request is pending until it is approved.
  const request = (name: string, applyAmount: number, fkHousingId = '', type = 1) => {
    const { id: fkFeeItemId } = subject(name, applyAmount)
    const feeFormList = [{ fkFeeItemId, applyAmount, fkHousingId }]
    const person = { objPersonId: tenant.id, objPersonType: 6, objPersonName: tenant.name }
    const fkCompanyId = service.id('company.main')
    const head = { ...person, type, fkCompanyId, billDate: today, status: approvalStates.pending }
    return does(() => addRequests(w, 'RentOtherBill', { ...head, feeFormList }))[0]!
  }
  const receive = (bill: Doc) => {
    does(() => decideDocument(w, 'RentOtherBill', bill.id, { agree: true }))
    book(bill.id)
  }
  const note = () => service.ask(newfunctionApi.defaultItem, { type: 1, id, abortDate: today }).besides
  receive(request('停车费', 300))
  // The requested deposit isn't counted yet, as it is neither a debt nor received money. The 80
  // for another room doesn't concern this lease. The paid parking fee is done with, so the remark
  // is still empty.
  const deposit = request('押金收入', 500)
  request('电费', 80, elsewhere)
  expect(note()).toBe('')
  const power = request('电费', 1000.5, room!.fkHousingId)
  request('水费', 260)
  receive(deposit)
  // The 1,000.50 for the lease's own room and the 260 without a room add up to 1,260.50. The
  // deposit of 500 is named now, because `receive` has booked it.
  const owed = '租客另有1,260.50元其他收入未收，不在本次结算内，要从押金中扣除的请先撤回或驳回。'
  const held = (amount: string) => `租客另交的押金${amount}元不在本次结算内，要退还的请用付款申请。`
  expect(note()).toBe(`${owed}${held('500.00')}`)
  does(() => withdrawDocument(w, 'RentOtherBill', power.id))
  // The request to return 200 counts before it is approved: 300 of the 500 is still named as held,
  // so the same money isn't offered twice.
  request('押金支出', 200, '', 2)
  expect(note()).toBe(`${owed.replace('1,260.50', '260.00')}${held('300.00')}`)
})

test('the form of an owner’s settlement names the rent until the end that stands on a draft', () => {
  const { id, bills, finish } = begin('owner')
  const [december, january] = bills(2)
  // Each of the four bills has 300 on a draft. After the end 2,200 is owed for December and 2,000
  // is under way, so 200 of its 300 is named. January lies after the end, and the deposit and the
  // fee aren't rent.
  const sheets = [december, january, bills(1)[0], bills(3)[0]].map((bill) => gather(bill!, 300))
  register(december!, 2000)
  finish(today)
  const note = () => service.ask(newfunctionApi.defaultItem, { type: 2, id }).besides
  expect(note()).toBe('业主另有200.00元在汇总草稿中，不在本次结算内，要一起结算的请先删除草稿。')
  // A submitted sheet is no draft any more, so its money counts as under way and the remark
  // disappears.
  does(() => submit(w, 'RentCollect', sheets[0]!))
  expect(note()).toBe('')
})

test('a room stands empty since its last tenant left, whenever that was entered', () => {
  const { id, finish } = begin('lease')
  const { housingFormList } = w.need('RentAgreement', id)
  const reqId = housingFormList[0]!.fkHousingId
  // The days are shown in two places, the room's page and the chart, and both must agree. Counted
  // to 22 December, an end on the 12th gives 10 and one on the 20th gives 2, even though both were
  // entered today.
  const days = () => {
    const { dayByCacancy, simpleName } = service.ask(leaseApi.detailHouse, { reqId })
    const rows = service.ask(workOvertimeApi.cartogram).flatMap(({ dataList }: Doc) => dataList)
    return [dayByCacancy, rows.find(({ houseName }: Doc) => houseName === simpleName).idleDay]
  }
  finish('2026-12-12')
  expect(days()).toEqual([10, 10])
  finish('2026-12-20')
  expect(days()).toEqual([2, 2])
  begin('lease', { housingFormList, begDate: '2026-12-21' })
  service.ask(leaseApi.setAgreementStatusRentHousing, { reqId })
  expect(days()).toEqual([0, 0])
})

test('a room that was never let stands empty since the contract with its owner began', () => {
  const add = (type: number, more: object) => {
    // The id is dropped from the copied room so that a new one is added. `vacantSince` is today,
    // the day of entry, which would give wrong days if it alone were counted.
    const { id: _, ...like } = selectRooms(w, { type, agreementStatus: roomStates.vacant })[0]!
    return does(() => w.add('RentHousing', { ...like, vacantSince: today, ...more })).id
  }
  const ownerHousingId = add(1, {})
  begin('owner', { housingFormList: [{ fkHousingId: ownerHousingId }], begDate: '2027-01-05' })
  const reqId = add(2, { source: 2, sizesFormList: [{ ownerHousingId, tenantSize: '50' }] })
  const days = (day: string) => {
    w.clock.set(`${day} 12:00:00`)
    return service.ask(leaseApi.detailHouse, { reqId }).dayByCacancy
  }
  // The owner's contract starts on 5 January, so the room isn't empty before that and has stood
  // empty for 20 days on the 25th. If the room itself was entered later, on the 15th, the later of
  // the two days counts.
  expect(['2026-12-30', '2027-01-05', '2027-01-25'].map(days)).toEqual([0, 0, 20])
  does(() => w.put('RentHousing', reqId, { vacantSince: '2027-01-15' })) // entered later
  expect(days('2027-01-25')).toBe(10)
})

test.each(['lease', 'owner'] as const)('the third contract in a row (%s) names the deposit of the first', (side) => {
  const link = side === 'lease' ? 'reletAgreementId' : 'reletContractId'
  // The price of 0.01 and the missing fees keep rent from mattering, so what the contracts name is
  // the deposit. Each is linked to the one before it.
  const next = (before: string, begDate: string, endDate: string, terms: object) =>
    begin(side, { garbagePrice: 0, priceIssue: 0.01, [link]: before, begDate, endDate, ...terms })
  const first = next('', '2026-06-01', '2026-06-30', {})
  check(pay(first.bills(1)[0]!, 6000))
  const { housingFormList } = w.need(sides[side].kind, first.id)
  const second = next(first.id, '2026-07-01', '2026-11-30', { housingFormList, deposit: 0 })
  const third = next(second.id, '2026-12-01', '2027-11-30', { housingFormList, deposit: 0 })
  // The second contract has no deposit of its own. The search must go on through it to the first,
  // whose 6,000 is then named here and, once settled and approved, offered as a deduction for the
  // third lease.
  expect(linkedContractsWarning(w, side, w.need(sides[side].kind, third.id))).toContain('以前的合约还有6,000.00元')
  if (side === 'owner') return
  first.finish('2026-06-30')
  const settlement = first.settle()
  does(() => decideDocument(w, 'RentAgreementBill', settlement.id, { agree: true }))
  expect(formerLeaseCredit(w, w.need('RentAgreement', third.id))).toMatchObject({ deductionAmount: 6000 })
})

test.each([
  ['the same', {}, true],
  ['the same, entered again', { name: '夏沫', tel: '13500000001' }, true],
  ['the same, entered again under the corrected name', { name: '夏茉', tel: '13500000001' }, true],
  ['another', { name: '乔木', tel: '13500000001' }, false],
])('the refund of a former lease pays bills of the next one if its tenant is %s', (_, tenant, pays) => {
  const old = does(() => w.add('RentTenant', { name: '夏沫', tel: '13500000001', status: 1 }))
  // A lease carries its own copy of the tenant's name and phone number. The tenant is renamed
  // after the first lease was made, so the old name remains on the lease while the record has the
  // new one, and a tenant entered again may match either.
  const person = (one: Doc) => ({ fkTenantId: one.id, fkTenantName: one.name, fkTenantTel: one.tel })
  const first = begin('lease', { begDate: '2026-01-01', endDate: '2026-11-30', reletAgreementId: '', ...person(old) })
  does(() => w.put('RentTenant', old.id, { name: '夏茉' }))
  const deposit = pay(first.bills(1)[0]!, 6000)
  first.finish('2026-11-30')
  const { housingFormList } = w.need('RentAgreement', first.id)
  const next = does(() => ('name' in tenant ? w.add('RentTenant', { ...tenant, status: 1 }) : old))
  const terms = { housingFormList, reletAgreementId: first.id, ...person(next) }
  // The plan for the new lease is asked before it exists, with an empty id. Its first bill tells
  // in its memo what can be deducted, first before the settlement and then after it, so the same
  // call is used at both stages.
  const planned = () =>
    service.ask(leaseApi.createAgreenPrevBill, { ...w.need('RentAgreement', first.id), ...terms, id: '' })[0].billMemo
  expect(planned().includes('上一份合约押金 6,000.00 结算后可抵扣')).toBe(pays)
  const settlement = first.settle()
  does(() => decideDocument(w, 'RentAgreementBill', settlement.id, { agree: true }))
  check(deposit)
  expect(planned().includes('上一份合约的结算款审核后可抵扣')).toBe(pays)
  const [bill] = begin('lease', terms).bills(1)
  const { hasDeduction, deductionAmount } = service.ask(leaseBaseApi.getDetailRentAgreementBill, { reqId: bill!.id })
  expect([hasDeduction, deductionAmount]).toEqual(pays ? [1, 6000] : [0, undefined])
  const form = { fkAgreementBillId: bill!.id, payDate: today, deductionAmount: 6000 }
  // The saving itself must refuse another tenant and not rely on the form, which merely leaves the
  // deduction out.
  expect(service.answer(leaseApi.saveRentAgreementBillPayNew, form).code === 200).toBe(pays)
})

test('a lease whose settlement has paid for the next one cannot be unlocked', () => {
  const [before, next] = [begin('lease'), begin('lease')]
  before.finish('2027-01-31')
  const settlement = before.settle({ outFeeItemList: [{ id: '8', name: '退还租金', amount: 500 }] })
  does(() => decideDocument(w, 'RentAgreementBill', settlement.id, { agree: true }))
  // Of the settlement 500 is used to pay rent of the other lease. Unlocking would take away a
  // settlement that this payment rests on.
  register(next.bills(2)[0]!, 0, { deductionAmount: 500, deductionBillId: settlement.id })
  expect(() => unlockContract(w, 'lease', before.id)).toThrow('不能解锁')
})

test('a lease that ended early cannot be unlocked once its room is let to others', () => {
  const first = begin('lease')
  first.finish('2027-01-31')
  const { housingFormList } = w.need('RentAgreement', first.id)
  begin('lease', { housingFormList, begDate: '2027-02-01' })
  expect(() => unlockContract(w, 'lease', first.id)).toThrow('已在其他合约中')
})

test('a settlement cannot be reduced below the amount used of it, nor waived', () => {
  const { finish, settle } = begin('lease')
  // The total is the difference of the two lines, so `form(0, 500)` returns 500 and `form(300, 0)`
  // asks for 300 instead.
  const form = (income: number, expense: number) => ({
    abortDate: today,
    inFeeItemList: [{ id: '7', name: '水费', amount: income }],
    outFeeItemList: [{ id: '8', name: '退还租金', amount: expense }],
  })
  expect(() => settle(form(0, 500))).toThrow('未终止')
  finish(today)
  const { id } = settle(form(0, 500))
  expect(() => settle(form(0, 500))).toThrow('已结算')
  expect(() => waiveBill(w, 'lease', id)).toThrow('不能免收')
  expect(() => registerPayment(w, id, { planAmount: 200 })).toThrow('尚未生效') // not approved yet
  does(() => decideDocument(w, 'RentAgreementBill', id, { agree: true }))
  // Type 2 is money going out, though the contract is a lease. The 200 leaves 300 of the refund,
  // so the payment doesn't close the bill.
  expect(does(() => registerPayment(w, id, { planAmount: 200 }))).toMatchObject({ type: 2, closes: false })
  does(() => w.put('RentAgreementBill', id, { status: approvalStates.rejected }))
  // With 200 already used, 199 is too little, and a settlement that asks for money can't cover it
  // at all. Exactly 200 is accepted.
  for (const wrong of [form(0, 199), form(300, 0)])
    expect(() => does(() => resubmitSettlement(w, 'lease', id, wrong))).toThrow('已发起收付或抵扣200.00元')
  does(() => resubmitSettlement(w, 'lease', id, form(0, 200)))
})

describe('the late charge of a lease with 10 per day after two days of grace', () => {
  const late = { delayAmount: 10, configDelayDay: '2' }
  /** begins a day, and runs its daily jobs */
  const on = (day: string) => {
    // The clock must move before the jobs run, as they charge up to the day it shows. Setting the
    // clock alone adds no charges.
    w.clock.set(day)
    service.ask(newfunctionApi.getStaticAgreementBill)
  }
  /** the late charges by month */
  const charges = ({ bills }: ReturnType<typeof begin>) =>
    Object.fromEntries(
      bills(7)
        .filter((bill) => claim(bill))
        .map((bill) => [bill.billDate, claim(bill)]),
    )

  test('grows while a bill is open, with an amount for each month', () => {
    w.clock.set('2026-12-01')
    const lease = begin('lease', late)
    // With the deposit and the fees waived, the rent is the one late bill. It was due on the 1st,
    // the 2nd and 3rd are days of grace, and the 4th is charged first; up to the 13th that makes
    // 10 days, 100.
    for (const { id } of lease.bills(1)) does(() => waiveBill(w, 'lease', id))
    for (const { id } of lease.bills(3)) does(() => waiveBill(w, 'lease', id))
    on('2026-12-03')
    expect(charges(lease)).toEqual({})
    on('2026-12-13')
    expect(charges(lease)).toEqual({ '2026-12-04': 100 })
    pay(lease.bills(7)[0]!, 50)
    on('2027-01-03')
    // December counts from the 4th to the 31st, 28 days. The 30 in January is still for December's
    // rent, because January's own rent has its days of grace until the 3rd. The 50 paid lowers
    // what is left, 230, and not the charge.
    expect(charges(lease)).toEqual({ '2026-12-04': 280, '2027-01-01': 30 })
    expect(service.ask(leaseBaseApi.getDetailRentAgreementBill, { reqId: lease.bills(7)[0]!.id })).toMatchObject({
      totalAmountAble: 280,
      totalAmountReal: 280,
      totalAmountSurplus: 230,
    })
    // The new last day cuts the charge for January, while that for December stays as it was.
    lease.finish('2026-12-31')
    expect(charges(lease)).toEqual({ '2026-12-04': 280 })
  })

  test.each([
    ['in time', '2026-12-03', {}],
    ['five days late', '2026-12-08', { '2026-12-04': 50 }],
  ])('is the same for rent paid %s, whenever the payment is registered or corrected', (_, payDate, asked) => {
    // The day of payment decides, not the day of entry. Paid on the 8th, the rent was late from
    // the 4th to the 8th, 50, even if this is entered on the 10th or the 20th. While no payment
    // stands, the charge runs on to the 20th, 17 days or 170.
    w.clock.set('2026-12-01')
    const lease = begin('lease', { ...late, garbagePrice: 0, deposit: 0 })
    const [rent] = lease.bills(2)
    on('2026-12-10')
    const first = register(rent!, 3000, { payDate })
    expect(charges(lease)).toEqual(asked)
    on('2026-12-20')
    does(() => cancelPayment(w, first))
    expect(charges(lease)).toEqual({ '2026-12-04': 170 })
    const second = register(rent!, 3000, { payDate })
    expect(charges(lease)).toEqual(asked)
    // registered with the day of entry, and booked with that of the bank
    does(() => cancelPayment(w, second))
    const third = register(rent!, 3000, { payDate: w.today })
    expect(charges(lease)).toEqual({ '2026-12-04': 170 })
    // The booking replaces the day given at registration, and the charge is worked out again from
    // it. When the review is refused, the rent is open once more and the full 170 returns.
    book(third, payDate)
    expect(charges(lease)).toEqual(asked)
    does(() => decidePayments(w, 'review', [third], { agree: false }))
    expect(charges(lease)).toEqual({ '2026-12-04': 170 })
  })

  test.each([
    ['renewal', 'reletAgreementId'],
    ['move', 'replaceAgreementId'],
  ])('is not due for the deposit of a %s that is deducted later from the old one', (_, link) => {
    const first = begin('lease', { endDate: '2026-12-31', garbagePrice: 0 })
    check(pay(first.bills(1)[0]!, 6000))
    const { housingFormList } = w.need('RentAgreement', first.id)
    // The rent is 0.01 and there are no fees, so the deposit is what matters. Its 170 on 20
    // January are the 17 days since the 4th: for a deposit that the old lease will cover, the days
    // count from the start of the new one.
    const ahead = { payConfigValDayType: 1, payConfigValDay: 15 }
    const terms = { begDate: '2027-01-01', endDate: '2027-12-31', housingFormList, reletAgreementId: '' }
    const lease = begin('lease', { ...late, ...terms, ...ahead, [link]: first.id, priceIssue: 0.01, garbagePrice: 0 })
    on('2027-01-20')
    const due = () =>
      lease
        .bills(7)
        .filter(({ lateBillId }) => lateBillId === lease.bills(1)[0]!.id)
        .map(claim)
    expect(due()).toEqual([170])
    first.finish('2026-12-31')
    const settlement = first.settle({ abortDate: '2027-01-20' })
    does(() => decideDocument(w, 'RentAgreementBill', settlement.id, { agree: true }))
    const deduction = { payDate: '2027-01-20', deductionAmount: 6000, deductionBillId: settlement.id }
    register(lease.bills(1)[0]!, 0, deduction)
    // The deduction is dated 20 January, later than the days of grace, and yet the charge falls to
    // 0, since the old deposit was with the landlord all along.
    expect(due()).toEqual([0])
  })

  test('counts from the signing for the deposit of a renewal by another tenant', () => {
    const { id } = begin('lease', { endDate: '2026-12-31' })
    const { housingFormList } = w.need('RentAgreement', id)
    const terms = { begDate: '2027-01-01', endDate: '2027-12-31', housingFormList, reletAgreementId: id }
    const lease = begin('lease', { ...late, ...terms, garbagePrice: 0, payConfigValDayType: 1, payConfigValDay: 15 })
    // The renewal is by another tenant, so the old deposit doesn't stand in for the new one. The
    // days run from the locking on 22 December: after two days of grace the 25th is the first, and
    // up to the 31st there are 7, which gives 70.
    does(() => w.add('Signing', { contractId: lease.id, otherTenant: true }))
    on('2026-12-31')
    expect(charges(lease)).toEqual({ '2026-12-25': 70 })
  })

  test.each([0, 2000])('ends for a deposit of which %i was paid when its lease is settled before the end', (paid) => {
    w.clock.set('2026-12-01')
    const lease = begin('lease', { ...late, garbagePrice: 0 })
    for (const { id } of lease.bills(2)) does(() => waiveBill(w, 'lease', id))
    // The part payment is made before any charge, and the charge is the same for both rows: 10 per
    // day as long as something is open, whatever the amount.
    if (paid) register(lease.bills(1)[0]!, paid)
    on('2026-12-10')
    lease.finish('2027-01-31')
    const { id } = lease.settle()
    on('2026-12-20')
    // The settlement was made on the 10th, so 7 days are charged and the 20th adds none. Once it
    // is withdrawn, the deposit is late again for all 17 days, including those in between.
    expect(charges(lease)).toEqual({ '2026-12-04': 70 })
    does(() => withdrawDocument(w, 'RentAgreementBill', id))
    expect(charges(lease)).toEqual({ '2026-12-04': 170 })
  })

  test('is not returned once it was paid, even if the lease then ends earlier', () => {
    w.clock.set('2026-12-01')
    const lease = begin('lease', { ...late, garbagePrice: 0, deposit: 0 })
    on('2026-12-13')
    pay(lease.bills(7)[0]!, 100)
    lease.finish('2026-12-10')
    // With the new end, the days from the 4th to the 10th would give 70. The 100 that was paid
    // stays on the bill, and the settlement doesn't offer the difference as money paid ahead.
    expect(charges(lease)).toEqual({ '2026-12-04': 100 })
    expect(proposedSettlement(w, 'lease', w.need('RentAgreement', lease.id)).ahead).toEqual([])
  })

  test('does not grow for rent whose charge was waived', () => {
    w.clock.set('2026-12-01')
    const lease = begin('lease', { ...late, garbagePrice: 0, deposit: 0 })
    on('2026-12-10')
    // The waiver must last for the rent that caused the charge, beyond the month in which it was
    // given, or the daily jobs would bring it back in January.
    does(() => waiveBill(w, 'lease', lease.bills(7)[0]!.id))
    on('2027-01-03')
    expect(charges(lease)).toEqual({})
  })

  test('is not added later for rent that was paid long ago', () => {
    w.clock.set('2026-12-01')
    const lease = begin('lease', { ...late, garbagePrice: 0, deposit: 0 })
    // The clock is moved without the daily jobs. The payment on the 8th was late, but its charges
    // are removed by hand below, and a later run must not make up for them.
    w.clock.set('2026-12-10')
    register(lease.bills(2)[0]!, 3000, { payDate: '2026-12-08' })
    // as if nobody had been charged for it then
    for (const { id } of lease.bills(7)) does(() => w.remove('RentAgreementBill', id))
    on('2026-12-20')
    expect(charges(lease)).toEqual({})
  })

  test.each([
    [true, {}, 50],
    [true, {}, 0],
    [false, { fkTenantId: '1' }, 50],
    [false, { configDelayDay: 3 }, 50],
    [false, { priceIssue: 2999 }, 50],
  ])('stays like waivers (%s) when the remark of a lease is corrected (%j, fee %i)', (stays, changes, fee) => {
    w.clock.set('2026-12-01')
    const lease = begin('lease', { ...late, periodVal: 12, garbagePrice: 0, commAmount: 50 })
    on('2026-12-21')
    does(() => waiveBill(w, 'lease', lease.bills(1)[0]!.id))
    // A lease is unlocked for any correction, even that of a remark. Charges and waivers survive
    // when who owes what and by when is unchanged; another tenant, grace or price drops them, and
    // the deposit claims 6,000 again.
    does(() => unlockContract(w, 'lease', lease.id))
    does(() => adjustBill(w, 'lease', lease.bills(6)[0]!.id, { totalAmountReal: fee }))
    const form: Doc = { ...w.need('RentAgreement', lease.id), memo: '带车位', commAmountDesc: '钥匙', ...changes }
    const billFormList = planBills('lease', form as never, 50)
    does(() => storeContract(w, 'lease', { ...form, billFormList }))
    does(() => lockContract(w, 'lease', lease.id))
    on('2026-12-22')
    expect([w.need('RentAgreement', lease.id).memo, lease.bills(6)[0]!.billMemo]).toEqual(['带车位', fee ? '钥匙' : ''])
    // If they stay, the charge runs from the 4th to the 22nd, 19 days or 190. If not, the lease
    // counts as locked on the 21st, and its new days of grace aren't over on the 22nd.
    expect([charges(lease), claim(lease.bills(1)[0]!)]).toEqual(stays ? [{ '2026-12-04': 190 }, 0] : [{}, 6000])
  })

  test.each([
    ['last', 'on the same day', '2026-12-01', {}],
    ['first', 'later', '2026-12-02', { '2026-12-04': 90 }],
  ])('counts from the %s locking if the lease was unlocked %s', (_, __, day, asked) => {
    w.clock.set('2026-12-01')
    const lease = begin('lease', { ...late, garbagePrice: 0, deposit: 0 })
    on(day)
    // Unlocked on the day it was locked, the lease is treated as not yet begun: counting from the
    // 11th, it is still within its grace on the 12th. Unlocked a day later, it keeps its first
    // locking, and the 4th to the 12th make 90.
    does(() => unlockContract(w, 'lease', lease.id))
    on('2026-12-11')
    does(() => lockContract(w, 'lease', lease.id))
    on('2026-12-12')
    expect(charges(lease)).toEqual(asked)
  })

  test('starts only after the lease was locked and the days of grace have passed', () => {
    const lease = begin('lease', late)
    on('2026-12-24')
    expect(charges(lease)).toEqual({})
    on('2026-12-25')
    // The rent was due on 1 December, but the lease was locked on the 22nd. Grace covers the 23rd
    // and 24th, and the 25th is the first day charged.
    expect(charges(lease)).toEqual({ '2026-12-25': 10 })
    // a changed lease gets new days of grace
    does(() => unlockContract(w, 'lease', lease.id))
    const { data: form } = service.answer(leaseApi.detailRentAgreement, { reqId: lease.id })
    // The form as shown includes the late charges. They are taken out before it is stored, since
    // they come from the daily jobs and not from the plan.
    const billFormList = form.billFormList.filter(({ type }: Doc) => type !== 7)
    does(() => storeContract(w, 'lease', { ...form, configDelayDay: 3, billFormList }))
    on('2027-01-10')
    // Locked on 10 January with three days of grace, the lease is free of charges up to the 13th.
    // The 14th brings the first 10, and the old charge of December is gone.
    does(() => lockContract(w, 'lease', lease.id))
    on('2027-01-13')
    expect(charges(lease)).toEqual({})
    on('2027-01-14')
    expect(charges(lease)).toEqual({ '2027-01-14': 10 })
  })
})
