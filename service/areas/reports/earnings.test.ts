// @vitest-environment node
import { expect, test } from 'vitest'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { depositSubjects } from '../../../src/records/contract'
import { minus, sum } from '../../../src/utils/money'
import { openService } from '../../../tests/service'
import type { Doc } from '../../kernel/store'
import { amounts, billOf } from '../../model/bills'
import { builtInSubject } from '../../model/subjects'
import { earnings } from './earnings'

/**
 * All tests share this one world and leave their changes in it. They therefore compare with a
 * profit read beforehand, or pick out flows by id, and take leases that no earlier test has ended.
 */
const { ask, does, id, w } = await openService()
const fkAccountId = id('account.main')
const agreed = { status: 3, memo: '', cashDate: w.today, fkAccountId }
/**
 * `earned` asks for this fixed year whatever the clock says, so income that moves to January 2027
 * drops out of its result. The tests of December settlements depend on that.
 */
const query = { dateRangeType: 4, staticParam: '2026' }

/** The profit of this year, which must equal the lists behind its subjects. */
function earned() {
  const { surplusTotal, showList } = ask(leaseBaseApi.getPageStaticFeeItemByHolder, query)
  // The index of the outer list gives the sign: the first list counts as income, any later one as
  // costs.
  const behind = showList.flatMap(({ showItemChild = [] }: Doc, side: number) =>
    showItemChild.map(({ oneFeeId, oneAmounts }: Doc) => {
      const rows: Doc[] = ask(leaseBaseApi.getDetailStaticFeeItemByCompany, { ...query, fkFeeItemOneId: oneFeeId })
      // The subject's id stands on both sides so that a failed comparison shows which subject is
      // off.
      expect([oneFeeId, sum(rows.map(({ amount }) => amount))]).toEqual([oneFeeId, oneAmounts])
      return side ? -oneAmounts : oneAmounts
    }),
  )
  expect(sum(behind)).toBe(surplusTotal)
  return surplusTotal as number
}

/** Leases whose deposit has been paid, and that nobody has renewed. */
const leases = w
  .all('RentAgreementBill')
  .filter(({ id, type }) => type === 1 && amounts(w, billOf(w, id)).paid > 1000 && !amounts(w, billOf(w, id)).open)
  .map(({ id, contractId }) => ({
    bill: id,
    lease: w.need('RentAgreement', contractId),
    deposit: amounts(w, billOf(w, id)).paid,
  }))
  .filter(({ lease }) => lease.status === 2 && lease.endDate > w.today)

const rent = builtInSubject(w, '租金收入').id

/**
 * Ends the lease today, then submits and approves its settlement, but doesn't pay it out. What the
 * tenant gets back is `refund` plus `overpaid`, less `kept` and `arrears`: a deposit of 3000 with
 * 200 kept leaves 2800. If the result is negative, the tenant still owes that much.
 */
function settle(lease: Doc, refund: number, kept: number, subject = '7', overpaid = 0, arrears = 0) {
  ask(leaseApi.updateRentAgreementStatus, { reqId: lease.id, abortDate: w.today })
  ask(newfunctionApi.createRentAgreementBillAbort, {
    id: lease.id,
    abortDate: w.today,
    inFeeItemList: [
      { id: subject, name: '提前退租违约金', amount: kept },
      ...(arrears ? [{ id: rent, name: '租金收入', amount: arrears }] : []),
    ],
    outFeeItemList: [
      { id: depositSubjects.paid, name: '押金', amount: refund },
      ...(overpaid ? [{ id: '2', name: '水费', amount: overpaid }] : []),
    ],
  })
  // The new settlement is found as the last lease bill, so nothing may add another one between the
  // request above and this line.
  const settlement = w.all('RentAgreementBill').at(-1)!
  ask(leaseBaseApi.auditRentAgreementBill, { ...agreed, ids: [settlement.id] })
  return settlement.id
}

test('a deposit counts as earned only as far as it is kept, and its channel fee as spent', () => {
  const before = earned()
  const since = () => minus(earned(), before)
  const [first, second, third] = leases
  const received = w.by('Payment', 'masterId', third!.lease.id).find(({ billId }) => billId === third!.bill)!
  // The fee is taken out of the amount received, so both together still cover the deposit. Profit
  // falls by the 6 of the fee, while the deposit itself is not income.
  does(() => w.put('Payment', received.id, { commission: 6, payAmount: minus(received.payAmount, 6) }))
  expect(since()).toBe(-6)
  ask(workOvertimeApi.delOhterFlow, { reqId: received.id, note: '记错账户' })
  // Deleting the flow takes its fee away too, which brings the profit back to where it began.
  expect(since()).toBe(0)

  const settlement = settle(first!.lease, first!.deposit, 200)
  expect(since()).toBe(200)
  ask(leaseBaseApi.cashRentAgreementBill, { ...agreed, ids: [settlement] })
  // Approval has already counted the 200. Paying out the rest returns the tenant's own money and
  // must not change the profit.
  expect(since()).toBe(200)

  // a kept deposit is income under any subject
  settle(second!.lease, second!.deposit, second!.deposit, depositSubjects.received)
  expect(since()).toBe(sum([200, second!.deposit]))
})

test('a bill paid from a settlement is earned in full, beside the amount that the settlement keeps', () => {
  const { lease, deposit } = leases[3]!
  const paid = {
    billId: w.by('RentAgreementBill', 'type', 2)[0]!.id,
    deductionBillId: settle(lease, deposit, 200),
    deductionAmount: minus(deposit, 200),
    cashDate: w.today,
    stage: 'done',
  } as const
  const payment = does(() => w.add('Payment', paid))
  // One payment by credit can give two flows: the bill's side has the payment's id, and the
  // settlement's side adds its own id after it. What the settlement keeps has the settlement's id,
  // hence the second condition.
  const told = earnings(w, {}).filter(({ id }) => id.startsWith(payment.id) || id === paid.deductionBillId)
  expect(told.map(({ direction, amount, bill }) => [direction, amount, bill.doc.id])).toEqual([
    [1, paid.deductionAmount, paid.billId],
    [1, 200, paid.deductionBillId],
  ])
})

test('a settlement used up in many small parts is earned to the cent', () => {
  const { lease, deposit } = leases[4]!
  // With a deposit of 3000 the overpaid water is 1000, so the credit is 3900. Spending it earns
  // 3900, the settlement keeps 100 and the returned water costs 1000, which leaves exactly the
  // deposit of 3000.
  const [kept, overpaid] = [100, Math.round(deposit / 3)]
  const before = earned()
  const deductionBillId = settle(lease, deposit, kept, '7', overpaid)
  const [rent] = w.by('RentAgreementBill', 'type', 2)
  const paid = { billId: rent!.id, deductionBillId, cashDate: w.today, stage: 'done' } as const
  const bits = Array<number>(10).fill(0.01)
  // Ten payments of one cent come first, each too small to be split between deposit and water. The
  // last one takes all that remains, 3899.90 in the example, so that rounding differences would
  // show in the sum.
  for (const deductionAmount of [...bits, minus(sum([deposit, overpaid]), sum([kept, ...bits]))])
    does(() => w.add('Payment', { ...paid, deductionAmount }))
  expect(earned()).toBe(sum([before, deposit]))
})

test('a refund that pays rent in another building stays a cost of its own building', () => {
  const { lease, deposit } = leases[6]!
  const buildingOf = ({ rooms }: { rooms: string[] }) => w.need('RentHousing', rooms[0]).fkBuildingId
  // The credit is the deposit plus 300 for water less the 200 kept, which is the deposit plus 100
  // that the payment below uses up.
  const deductionBillId = settle(lease, deposit, 200, '7', 300)
  const refund = billOf(w, deductionBillId)
  // The bill must belong to the same company, because `creditChanges` gives the settlement the
  // rooms of the paid bill if the companies differ.
  const rent = w
    .by('RentAgreementBill', 'type', 2)
    .map(({ id }) => billOf(w, id))
    .find((bill) => bill.companyId === refund.companyId && buildingOf(bill) !== buildingOf(refund))!
  const paid = { deductionBillId, deductionAmount: sum([deposit, 100]), cashDate: w.today, stage: 'done' } as const
  const { id } = does(() => w.add('Payment', { ...paid, billId: rent.doc.id }))
  const told = [refund, rent].map((bill) =>
    earnings(w, { fkBuildingId: buildingOf(bill) })
      .filter((flow) => flow.id.startsWith(id))
      .map(({ direction, amount }) => [direction, amount]),
  )
  // The refund's building bears the 300 of returned water, and the other building earns the whole
  // rent paid. The 200 kept doesn't appear, since its flow has the settlement's id and not the
  // payment's.
  expect(told).toEqual([[[2, 300]], [[1, paid.deductionAmount]]])
})

test('a deposit is earned in full when the tenant leaves in debt, and the rest once it is paid', () => {
  const { lease, deposit } = leases[5]!
  const before = earned()
  // The debts exceed the deposit by 3000. Approval earns no more than the deposit covers, and the
  // 3000 follow with the payment below.
  const settlement = settle(lease, deposit, sum([deposit, 3000]))
  expect(earned()).toBe(sum([before, deposit]))
  does(() =>
    w.add('Payment', { billId: settlement, planAmount: 3000, payAmount: 3000, cashDate: w.today, fkAccountId }),
  )
  expect(earned()).toBe(sum([before, deposit, 3000]))
})

/** A lease with open rent. */
function inArrears() {
  const open = ({ id }: Doc) => {
    const bills = w
      .by('RentAgreementBill', 'contractId', id)
      .filter(({ type, billDate }) => type === 2 && billDate < '2026-09-01')
    return sum(bills.map((bill) => amounts(w, billOf(w, bill.id)).open))
  }
  // The lease is read again because `leases` was collected before the tests ended some of them.
  // More than 500 must be open, since the callers settle 500 of rent.
  return leases.find(({ lease }) => !w.need('RentAgreement', lease.id).abortDate && open(lease) > 500)!
}

test('a deposit that does not cover all debts pays the rent in arrears first', () => {
  const { lease, deposit } = inArrears()
  // The debts are the deposit plus 3500, of which 500 is rent. The deposit covers that 500 first,
  // and what is left of it goes to the other charge.
  const settlement = settle(lease, deposit, sum([deposit, 3000]), '7', 0, 500)
  const told = earnings(w, {}).filter(({ bill }) => bill.doc.id === settlement)
  // Both lists are sorted the same way, so the order of the two flows doesn't matter.
  expect(told.map(({ amount, bill }) => [amount, bill.feeItemId === rent]).sort()).toEqual(
    [
      [500, true],
      [minus(deposit, 500), false],
    ].sort(),
  )
})

test('rent kept from a deposit is earned as rent, once', () => {
  const { lease, deposit } = inArrears()
  const before = earned()
  const settlement = settle(lease, deposit, 500, rent)
  // Paying out the refund must not add the 500 a second time after the approval has earned it.
  ask(leaseBaseApi.cashRentAgreementBill, { ...agreed, ids: [settlement] })
  expect(earned()).toBe(sum([before, 500]))
  const told = earnings(w, {}).filter(({ bill }) => bill.doc.id === settlement)
  expect(told.map(({ direction, amount, bill }) => [direction, amount, bill.feeItemId])).toEqual([[1, 500, rent]])
})

// Each row gives the number of approval levels in December, the number at the correction in
// January, the corrected bill date, and whether the income stays in 2026.
test.each([
  ['stays in December when it is corrected', 1, 1, '2026-12-22', true],
  ['stays in December when it is corrected, also if the lease ended later that month', 1, 1, '2026-12-31', true],
  ['stays in December when a level is added and it is corrected', 1, 2, '2026-12-22', true],
  ['moves to January when the end is postponed', 1, 1, '2027-01-04', false],
  ['counts in January if the second level refused it before', 2, 2, '2026-12-22', false],
  ['counts in January if the second level refused it before and was removed', 2, 1, '2026-12-22', false],
])('what a settlement of December keeps %s', (_, levels, later, billDate, stays) => {
  const setLevels = (count: number) =>
    does(() => w.add('RentProcess', { processId: 105, levels: Array(count).fill({ empIds: [] }) }))
  w.clock.set('2026-12-22')
  setLevels(levels)
  // Searching from the end keeps clear of the leases that the tests above take by index. Each row
  // uses up one more lease.
  const { lease, deposit } = leases.findLast(({ lease }) => !w.need('RentAgreement', lease.id).abortDate)!
  const before = earned()
  // `settle` approves once. With one level the settlement is then agreed to on 2026-12-22, but
  // with two levels it still lacks an agreement, so December leaves no day that `agreedOn` could
  // use.
  const settlement = settle(lease, deposit, 200)
  w.clock.set('2027-01-05')
  // A settlement waiting for its second level is refused in the approval step. With a single level
  // it is already approved, so the refusal comes from the step that books the money.
  const refuse = levels > 1 ? leaseBaseApi.auditRentAgreementBill : leaseBaseApi.cashRentAgreementBill
  ask(refuse, { status: 4, memo: '账号有误', ids: [settlement] })
  setLevels(later)
  const inFeeItemList = [{ id: '7', name: '提前退租违约金', amount: 200 }]
  ask(leaseBaseApi.editRentAgreementBillAbort, { billId: settlement, billDate, inFeeItemList })
  // The correction needs a full new round of approvals. For a bill date in December `agreedOn`
  // still picks 2026-12-22, but for 2027-01-04 that day lies before the bill's month, and
  // 2027-01-05 counts.
  for (let level = 0; level < later; level++) ask(leaseBaseApi.auditRentAgreementBill, { ...agreed, ids: [settlement] })
  expect(earned()).toBe(stays ? sum([before, 200]) : before)
})
