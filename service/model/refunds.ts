import { billTypes, type Side } from '../../src/records/billPlan'
import type { SettlementFeeLine } from '../../src/records/settlement'
import { groupBy } from '../../src/utils/groupBy'
import { minus, showAmount, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { amounts, billOf, livePayments, type Bill } from './bills'
import { billsOf, owedOnPlan, settlementOf, sides, subjectOfBill } from './contractBills'
import { noteDecision, submissionOf } from './decisionNews'
import { approvalStates, canBeCorrected } from './documents'
import { isDrafted, takeOffSheets } from './sheets'
import type { Contract, ContractBill, Payment } from './stored'
import { subjectOf, subjectPath } from './subjects'

type StoredFeeLine = SettlementFeeLine & { realAmount: number }

/** The part of the deposit that a settlement returns; undefined without such a line. */
export const depositRefund = (side: Side, { feeItemList = [] }: Doc): number | undefined =>
  feeItemList.find((line: StoredFeeLine) => line.fkFeeItemId === sides[side].refund)?.realAmount

/** Whether a line of a settlement returns the deposit. The kept part is income, under any subject. */
export const isDepositRefund = (kind: string, { fkFeeItemId }: Doc | StoredFeeLine) =>
  Object.values(sides).some(({ bill, refund }) => bill === kind && refund === fkFeeItemId)

/** Whether a payment is the counterpart's: not one to a property company, nor a line of a draft. */
const isOfCounterpart = (w: World, payment: Payment) => !payment.payeeId && !isDrafted(w, payment)

/** The registered payments of the counterpart on a bill, arrived or under way. */
export function registeredAmount(w: World, doc: Doc) {
  const others = livePayments(w, doc.id).filter((one) => !isOfCounterpart(w, one))
  return minus(amounts(w, { doc, real: 0 }).raised, sum(others.map(({ planAmount }) => planAmount)))
}

/** The registered payments of a contract's deposit, arrived or under way. */
export const depositOf = (w: World, side: Side, contractId: string) =>
  sum(
    billsOf(w, side, contractId)
      .filter(({ type }) => type === billTypes.deposit)
      .map((bill) => registeredAmount(w, bill)),
  )

/** The total of a settlement's lines; negative if the counterpart gets money. */
export const settlementTotal = (lines: readonly Pick<StoredFeeLine, 'fkFeeItemType' | 'realAmount'>[]) =>
  sum(lines.map(({ fkFeeItemType, realAmount }) => (Number(fkFeeItemType) === 1 ? realAmount : -realAmount)))

/** Sets the line of the deposit to the held amount, and returns the lines with their total and direction. */
export function withDepositLine(w: World, side: Side, lines: StoredFeeLine[], held: number) {
  const { refund, direction } = sides[side]
  const depositLine = lines.find(({ fkFeeItemId }) => fkFeeItemId === refund)
  const deposit = {
    fkFeeItemId: refund,
    fkFeeItemName: subjectOf(w, refund)?.name,
    fkFeeItemType: 3 - direction,
    ...depositLine,
    realAmount: held,
  }
  const feeItemList = depositLine
    ? lines.map((line) => (line === depositLine ? deposit : line))
    : held
      ? [...lines, deposit]
      : lines
  const owed = settlementTotal(feeItemList)
  return {
    feeItemList,
    direction: owed < 0 ? 2 : 1,
    totalAmountAble: Math.abs(owed),
    totalAmountReal: Math.abs(owed),
  }
}

/** Whether a settlement returns a payment on a bill: the deposit, or money for the time after the end. */
function givesBack(side: Side, contract: Contract, settlement: ContractBill, bill: ContractBill) {
  const { feeItemList = [] } = settlement
  if (bill.type === billTypes.deposit) return Boolean(depositRefund(side, settlement))
  const { direction, refund } = sides[side]
  const returns = (line: StoredFeeLine) =>
    Number(line.fkFeeItemType) !== direction && line.fkFeeItemId !== refund && line.realAmount > 0
  return (
    bill.type !== billTypes.settlement &&
    owedOnPlan(side, contract, bill).amount < minus(bill.totalAmountReal, bill.restWaived) &&
    feeItemList.some(returns)
  )
}

/** Whether a payment was registered after a settlement was last submitted, which therefore doesn't return it. */
function isRegisteredLater(w: World, settlement: ContractBill, payment: Payment) {
  const submitted = submissionOf(w, { docId: settlement.id })
  // a refused receipt that was corrected is registered anew
  const registered = w.by('Decision', 'paymentId', payment.id).findLast(({ status }) => status === 1) ?? payment
  return Boolean(submitted && registered.id > submitted.id)
}

/** The amount paid in advance under a subject, for the time after the contract's end. */
const paidAhead = (w: World, side: Side, contract: Contract, subject: string) =>
  sum(
    billsOf(w, side, contract.id)
      .filter((bill) => subjectOfBill(w, side, bill) === subject && bill.type !== billTypes.late)
      .map((bill) => minus(registeredAmount(w, bill), owedOnPlan(side, contract, bill).amount))
      .filter((ahead) => ahead > 0),
  )

/** Returns a filter for the lines that return payments on a bill other than the deposit, and not only keep them. */
function returnsPaymentsOn(w: World, side: Side, bill: ContractBill) {
  const { refund, direction } = sides[side]
  const subject = subjectOfBill(w, side, bill)
  return ({ fkFeeItemId, fkFeeItemType, realAmount }: StoredFeeLine) =>
    fkFeeItemId === subject && fkFeeItemId !== refund && Number(fkFeeItemType) !== direction && realAmount > 0
}

/**
 * Whether a settlement returns more than was registered, since it was submitted when lines of drafts still counted as
 * paid. Later ones may return more only because somebody typed that.
 */
function returnsTooMuch(w: World, side: Side, contract: Contract, settlement: ContractBill, bill: ContractBill) {
  if (settlement.theirsOnly) return false
  if (bill.type === billTypes.deposit) return depositRefund(side, settlement)! > depositOf(w, side, contract.id)
  const lines: StoredFeeLine[] = settlement.feeItemList!.filter(returnsPaymentsOn(w, side, bill))
  return sum(lines.map(({ realAmount }) => realAmount)) > paidAhead(w, side, contract, subjectOfBill(w, side, bill)!)
}

const reviewedAmount = (w: World, bills: readonly ContractBill[]) =>
  sum(
    bills
      .flatMap(({ id }) => w.by('Payment', 'billId', id))
      .filter(({ stage }) => stage === 'done')
      .flatMap(({ planAmount, deductionAmount }) => [planAmount, deductionAmount]),
  )

/** Whether a settlement returns rent for the time after the end whose payment was deleted since. */
const returnsDeletedRent = (w: World, side: Side, settlement: ContractBill, bill: ContractBill) =>
  (bill.reopened ?? 0) > reviewedAmount(w, [bill]) && settlement.feeItemList!.some(returnsPaymentsOn(w, side, bill))

/** Whether a settlement that isn't paid up returns a deposit, or rent, whose payment was deleted. */
export function returnsDeletedPayment(w: World, side: Side, bill: ContractBill) {
  const settlement = settlementOf(w, side, bill.contractId)
  const due = settlement && billOf(w, settlement.id)
  if (!due?.counts || amounts(w, due).paid >= due.real) return false
  if (bill.type !== billTypes.deposit) return returnsDeletedRent(w, side, settlement!, bill)
  const isRefunded = due.direction !== sides[side].direction
  return isRefunded && depositRefund(side, settlement!)! > depositOf(w, side, bill.contractId)
}

/**
 * Returns a message if a settlement returns a deposit, or rent for the time after the end, without enough reviewed
 * payments. One of these was deleted after a part of the settlement had been paid: otherwise `reconsiderSettlement`
 * would have rejected it.
 */
function refundFault(w: World, side: Side, settlement: ContractBill) {
  if (settlement.direction === sides[side].direction) return
  const bills = billsOf(w, side, settlement.contractId)
  const { name } = billOf(w, settlement.id).person
  const deposits = bills.filter(({ type }) => type === billTypes.deposit)
  const held = reviewedAmount(w, deposits)
  const refund = depositRefund(side, settlement) ?? 0
  if (refund > held)
    return `${name}的押金只有${showAmount(held)}元已复核，少于要退的${showAmount(refund)}元；流水误删的，请重新登记并复核`
  const rent = bills.find((bill) => returnsDeletedRent(w, side, settlement, bill))
  if (rent)
    return `${name}的${rent.billName}只有${showAmount(reviewedAmount(w, [rent]))}元已复核，少于要退的账单金额${showAmount(rent.reopened)}元；流水误删的，请重新登记并复核`
}

/**
 * Returns a message if a settlement can't be paid yet, since a payment that it returns has not been reviewed and may
 * never have arrived, or was deleted.
 */
export function settlementFault(w: World, side: Side, settlement: ContractBill) {
  const contract = w.need(sides[side].kind, settlement.contractId)
  for (const bill of billsOf(w, side, contract.id).filter((bill) => givesBack(side, contract, settlement, bill))) {
    const payment = livePayments(w, bill.id)
      .filter((one) => one.stage !== 'done' && !isRegisteredLater(w, settlement, one))
      .find((one) => isOfCounterpart(w, one) || (!one.payeeId && returnsTooMuch(w, side, contract, settlement, bill)))
    if (!payment) continue
    const missing = payment.cashDate ? '尚未复核' : '尚未入账'
    const amount = showAmount(sum([payment.planAmount, payment.deductionAmount]))
    return `${billOf(w, bill.id).person.name}的${bill.billName}有${amount}元${missing}，复核后才能结算`
  }
  return refundFault(w, side, settlement)
}

/**
 * Rejects a settlement if a payment that it was to return no longer counts, and corrects its amounts. It is taken off
 * its sheets, and has to be submitted again. `payment` is as it was before. Lowered lines keep their former amount,
 * which the form proposes again once the payment was entered anew.
 */
export function reconsiderSettlement(w: World, side: Side, contract: Contract, bill: ContractBill, payment: Payment) {
  const settlement = settlementOf(w, side, contract.id)
  if (!settlement || settlement.id === bill.id || !givesBack(side, contract, settlement, bill)) return
  if (isRegisteredLater(w, settlement, payment)) return
  const counted = payment.stage !== 'returned' && !payment.payeeId
  if (!counted && !returnsTooMuch(w, side, contract, settlement, bill)) return
  takeOffSheets(w, settlement.id, `${bill.billName}的款项有变动`)
  const { raised } = amounts(w, billOf(w, settlement.id))
  const returned = returnsPaymentsOn(w, side, bill)
  const ahead = paidAhead(w, side, contract, subjectOfBill(w, side, bill)!)
  const lines = (settlement.feeItemList as StoredFeeLine[]).map((line) =>
    returned(line) && line.realAmount > ahead
      ? { ...line, realAmount: raised ? line.realAmount : ahead, lowered: line.lowered ?? line.realAmount }
      : line,
  )
  // its payments have to be taken back first; the form then proposes what is still paid ahead
  if (raised) return void w.put(sides[side].bill, settlement.id, { feeItemList: lines })
  w.put(sides[side].bill, settlement.id, {
    ...withDepositLine(w, side, lines, depositOf(w, side, contract.id)),
    status: approvalStates.rejected,
  })
  if (settlement.status === approvalStates.pending || settlement.status === approvalStates.agreed)
    noteDecision(w, { docId: settlement.id, status: 4, memo: `${bill.billName}的款项有变动，请按新的金额重新提交` })
}

/** The parts of a bill that a settlement pays and waives. */
interface CoveredParts {
  paid: number
  off: number
  /** the amount that the lines have left for this bill and all newer ones */
  left: number
}
const nothingCovered: CoveredParts = { paid: 0, off: 0, left: 0 }

/** A bill with its open amount. */
export interface OpenBill {
  doc: Doc
  amount: number
}
const oldestFirst = ({ doc: a }: OpenBill, { doc: b }: OpenBill) =>
  a.payDateCreate.localeCompare(b.payDateCreate) || a.id.localeCompare(b.id)

/** Divides an amount over open bills, the oldest first. */
export function spreadAmount(open: readonly OpenBill[], amount: number): Map<string, number> {
  let left = amount
  const kept = open.toSorted(oldestFirst).map(({ doc, amount }) => {
    const part = Math.min(amount, left)
    left = minus(left, part)
    return [doc.id, part] as const
  })
  return new Map(kept)
}

/** Groups open bills by subject, with their total. */
export const openBySubject = (w: World, side: Side, open: readonly OpenBill[]) =>
  groupBy(open, ({ doc }) => subjectOfBill(w, side, doc)).map((bills) => ({
    subject: subjectOfBill(w, side, bills[0]!.doc),
    amount: sum(bills.map(({ amount }) => amount)),
    bills,
  }))

/** The lines in the direction of the contract's bills. */
const owedLines = (side: Side, lines: readonly StoredFeeLine[]) =>
  lines.filter(({ fkFeeItemType }) => Number(fkFeeItemType) === sides[side].direction)

/** Divides each line over the open bills of its subject, the oldest first. The rest of a line is a new charge. */
export function spreadLines(
  w: World,
  side: Side,
  lines: readonly StoredFeeLine[],
  open: readonly OpenBill[],
): Map<string, number> {
  const due = owedLines(side, lines)
  const paid = openBySubject(w, side, open).flatMap(({ subject, bills }) => {
    const own = due.filter(({ fkFeeItemId }) => fkFeeItemId === subject)
    return [...spreadAmount(bills, sum(own.map(({ realAmount }) => realAmount)))]
  })
  return new Map(paid)
}

const coveredCache = new WeakMap<Doc, Map<string, CoveredParts>>()

function coveredBills(w: World, side: Side, { covers, feeItemList }: Doc) {
  const bills = Object.entries(covers as Record<string, number>).flatMap(([id, amount]) => {
    const doc = w.get(sides[side].bill, id)
    return doc ? { doc, amount } : []
  })
  const paid = spreadLines(w, side, feeItemList, bills)
  let left = sum(owedLines(side, feeItemList).map(({ realAmount }) => realAmount))
  const inOrder = bills.toSorted(oldestFirst).map(({ doc, amount }) => {
    const one = { paid: paid.get(doc.id)!, off: minus(amount, paid.get(doc.id)), left }
    left = minus(left, one.paid)
    return [doc.id, one] as const
  })
  return new Map(inOrder)
}

/** The parts of a bill that a settlement pays and waives, from its submission until it is refused or withdrawn. */
export function coveredParts(w: World, side: Side, settlement: Doc | undefined, bill: ContractBill): CoveredParts {
  if (!settlement || canBeCorrected(settlement)) return nothingCovered
  if (!settlement.covers)
    return coversBill(w, side, settlement, bill) ? { ...nothingCovered, off: Infinity } : nothingCovered
  const known = coveredCache.get(settlement) ?? coveredBills(w, side, settlement)
  coveredCache.set(settlement, known)
  return known.get(bill.id) ?? nothingCovered
}

const movedAmount = (payments: readonly Payment[]) =>
  sum(payments.flatMap(({ cashDate, planAmount, deductionAmount }) => (cashDate ? [planAmount, deductionAmount] : [])))

/** The unpaid amount of a settlement that keeps more than it returns, if it covers this bill. */
export const settlementArrears = (w: World, side: Side, settlement: ContractBill | undefined, { id }: ContractBill) =>
  settlement?.direction === sides[side].direction && settlement.covers?.[id]
    ? minus(settlement.totalAmountReal, w.fold('Payment', 'billId', settlement.id, movedAmount))
    : 0

/**
 * The part of a bill that a settlement pays. Once that is approved it counts as paid, except for the newest bills, up
 * to the amount that the counterpart still has to pay.
 */
export function settledPart(w: World, side: Side, settlement: ContractBill, bill: ContractBill): Bill['settled'] {
  const { paid: amount, left } = coveredParts(w, side, settlement, bill)
  const agreed = settlement.status === approvalStates.agreed
  const arrived = Math.max(0, minus(left, settlementArrears(w, side, settlement, bill)))
  return { amount, paid: agreed ? Math.min(amount, arrived) : 0, agreed }
}

/**
 * The lines of a settlement, each with the part that pays open bills of the contract. The deposit's line returns money
 * (`isDepositRefund`), and all else is new income or cost. For waived amounts see `coveredParts`.
 */
export function settlementLines(w: World, side: Side, settlement: Doc): (StoredFeeLine & { pays: number })[] {
  const { feeItemList = [], contractId } = settlement
  const paid = billsOf(w, side, contractId).map((doc) => ({ doc, amount: coveredParts(w, side, settlement, doc).paid }))
  const left = new Map(openBySubject(w, side, paid).map(({ subject, amount }) => [subject, amount]))
  return feeItemList.map((line: StoredFeeLine) => {
    const open = Number(line.fkFeeItemType) === sides[side].direction ? (left.get(line.fkFeeItemId) ?? 0) : 0
    const pays = Math.min(open, line.realAmount)
    if (pays) left.set(line.fkFeeItemId, minus(open, pays))
    return { ...line, pays }
  })
}

/**
 * Whether an old settlement without a list of bills covers this one: a line has waived all open amounts under its
 * subject.
 */
function coversBill(w: World, side: Side, { feeItemList = [] }: Doc, bill: ContractBill) {
  const subject = subjectOfBill(w, side, bill)
  return feeItemList.some(
    ({ fkFeeItemId, fkFeeItemType, realAmount }: StoredFeeLine) =>
      Number(fkFeeItemType) === sides[side].direction &&
      realAmount > 0 &&
      subjectPath(w, fkFeeItemId).some(({ id }) => id === subject),
  )
}
