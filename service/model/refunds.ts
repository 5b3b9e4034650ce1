import { billTypes, type Side } from '../../src/records/billPlan'
import type { SettlementFeeLine } from '../../src/records/settlement'
import { groupBy } from '../../src/utils/groupBy'
import { minus, showAmount, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { note, states } from './approvals'
import { amounts, billOf, type Bill } from './bills'
import { billsOf, dueOf, settlementOf, sides, subjectOfBill } from './contractBills'
import type { Contract, ContractBill, Payment } from './stored'
import { subjectOf, subjectPath } from './subjects'

type Line = SettlementFeeLine & { realAmount: number }

/** What a settlement gives back of the deposit; undefined where it says nothing of it. */
export const refundOf = (side: Side, { feeItemList = [] }: Doc): number | undefined =>
  feeItemList.find((line: Line) => line.fkFeeItemId === sides[side].refund)?.realAmount

/** A settlement's line that gives the deposit back. What is kept of it is earned, under whichever subject. */
export const isRefund = (kind: string, { fkFeeItemId }: Doc | Line) =>
  Object.values(sides).some(({ bill, refund }) => bill === kind && refund === fkFeeItemId)

/** Settlements that were withdrawn or rejected are handed in anew. */
export const correctable = ({ status }: Doc) => status === states.draft || status === states.rejected

/** What of a contract's deposit is registered: it is there, or on its way. */
export const depositOf = (w: World, side: Side, contractId: string) =>
  sum(
    billsOf(w, side, contractId)
      .filter(({ type }) => type === billTypes.deposit)
      .map(({ id }) => amounts(w, billOf(w, id)).raised),
  )

/** What the lines of a settlement come to; below zero it is the counterpart who gets something. */
export const worth = (lines: readonly Pick<Line, 'fkFeeItemType' | 'realAmount'>[]) =>
  sum(lines.map(({ fkFeeItemType, realAmount }) => (Number(fkFeeItemType) === 1 ? realAmount : -realAmount)))

/** Settled lines, of which that of the deposit gives back what is held, and what they come to: an amount, and who owes it. */
export function settled(w: World, side: Side, lines: Line[], held: number) {
  const { refund, direction } = sides[side]
  const said = lines.find(({ fkFeeItemId }) => fkFeeItemId === refund)
  const deposit = {
    fkFeeItemId: refund,
    fkFeeItemName: subjectOf(w, refund)?.name,
    fkFeeItemType: 3 - direction,
    ...said,
    realAmount: held,
  }
  const feeItemList = said ? lines.map((line) => (line === said ? deposit : line)) : held ? [...lines, deposit] : lines
  const owed = worth(feeItemList)
  return {
    feeItemList,
    direction: owed < 0 ? 2 : 1,
    totalAmountAble: Math.abs(owed),
    totalAmountReal: Math.abs(owed),
  }
}

/** Whether a settlement gives back what was paid on a bill: the deposit, or money for the time after the end. */
function givesBack(side: Side, contract: Contract, settlement: ContractBill, bill: ContractBill) {
  const { feeItemList = [] } = settlement
  if (bill.type === billTypes.deposit) return Boolean(refundOf(side, settlement))
  const { direction, refund } = sides[side]
  const returns = (line: Line) =>
    Number(line.fkFeeItemType) !== direction && line.fkFeeItemId !== refund && line.realAmount > 0
  return (
    bill.type !== billTypes.settlement &&
    dueOf(side, contract, bill).amount < minus(bill.totalAmountReal, bill.restWaived) &&
    feeItemList.some(returns)
  )
}

/** Why a settlement can't be paid yet: money that it gives back has not been checked, and may never have come. */
export function unchecked(w: World, side: Side, settlement: ContractBill) {
  const contract = w.need(sides[side].kind, settlement.contractId)
  for (const bill of billsOf(w, side, contract.id).filter((bill) => givesBack(side, contract, settlement, bill))) {
    const payment = w.by('Payment', 'billId', bill.id).find(({ stage }) => stage !== 'returned' && stage !== 'done')
    if (!payment) continue
    const missing = payment.cashDate ? '尚未复核' : '尚未入账'
    return `${contract[`${sides[side].person}Name`]}的${bill.billName}有${showAmount(payment.planAmount)}元${missing}，复核后才能结算`
  }
}

/** What was paid on bills of a subject for the time after the end. */
const paidAhead = (w: World, side: Side, contract: Contract, subject: string) =>
  sum(
    billsOf(w, side, contract.id)
      .filter((bill) => subjectOfBill(w, side, bill) === subject && bill.type !== billTypes.late)
      .map((bill) => minus(amounts(w, { doc: bill, real: 0 }).raised, dueOf(side, contract, bill).amount))
      .filter((ahead) => ahead > 0),
  )

/** Money that a settlement was to give back has not come after all, so that it has to be handed in anew with what has. */
export function reconsider(w: World, side: Side, contract: Contract, bill: ContractBill) {
  const settlement = settlementOf(w, side, contract.id)
  if (!settlement || settlement.id === bill.id || amounts(w, billOf(w, settlement.id)).raised) return
  if (!givesBack(side, contract, settlement, bill)) return
  const { refund, direction } = sides[side]
  const subject = subjectOfBill(w, side, bill)!
  const returned = (line: Line) =>
    line.fkFeeItemId === subject && line.fkFeeItemId !== refund && Number(line.fkFeeItemType) !== direction
  const lines = (settlement.feeItemList as Line[])
    .map((line) =>
      returned(line) ? { ...line, realAmount: Math.min(line.realAmount, paidAhead(w, side, contract, subject)) } : line,
    )
    .filter((line) => line.realAmount || !returned(line))
  w.put(sides[side].bill, settlement.id, {
    ...settled(w, side, lines, depositOf(w, side, contract.id)),
    status: states.rejected,
  })
  if (settlement.status === states.pending || settlement.status === states.agreed)
    note(w, { docId: settlement.id, status: 4, memo: `${bill.billName}的款项有变动，请按新的金额重新提交` })
}

/** What a settlement ends of a bill: its lines pay some of it, and what they leave open may be let off. */
interface Ended {
  paid: number
  off: number
  /** what the lines have left for it and all that is newer */
  left: number
}
const nothing: Ended = { paid: 0, off: 0, left: 0 }

/** A bill with what of it is open. */
export interface Open {
  doc: Doc
  amount: number
}
const oldestFirst = ({ doc: a }: Open, { doc: b }: Open) =>
  a.payDateCreate.localeCompare(b.payDateCreate) || a.id.localeCompare(b.id)

/** What of each open bill an amount pays, the oldest first. */
export function keptFor(open: readonly Open[], amount: number): Map<string, number> {
  let left = amount
  const kept = open.toSorted(oldestFirst).map(({ doc, amount }) => {
    const part = Math.min(amount, left)
    left = minus(left, part)
    return [doc.id, part] as const
  })
  return new Map(kept)
}

/** Open bills by what they are for, with what that comes to. */
export const bySubject = (w: World, side: Side, open: readonly Open[]) =>
  groupBy(open, ({ doc }) => subjectOfBill(w, side, doc)).map((bills) => ({
    subject: subjectOfBill(w, side, bills[0]!.doc),
    amount: sum(bills.map(({ amount }) => amount)),
    bills,
  }))

/** The lines that whoever owes the contract's bills owes, too. */
const owedLines = (side: Side, lines: readonly Line[]) =>
  lines.filter(({ fkFeeItemType }) => Number(fkFeeItemType) === sides[side].direction)

/** Each line pays the open bills of its own subject, the oldest first. What it has beyond them is for something new. */
export function paidBy(w: World, side: Side, lines: readonly Line[], open: readonly Open[]): Map<string, number> {
  const due = owedLines(side, lines)
  const paid = bySubject(w, side, open).flatMap(({ subject, bills }) => {
    const own = due.filter(({ fkFeeItemId }) => fkFeeItemId === subject)
    return [...keptFor(bills, sum(own.map(({ realAmount }) => realAmount)))]
  })
  return new Map(paid)
}

const ended = new WeakMap<Doc, Map<string, Ended>>()

function endedBills(w: World, side: Side, { covers, feeItemList }: Doc) {
  const bills = Object.entries(covers as Record<string, number>).flatMap(([id, amount]) => {
    const doc = w.get(sides[side].bill, id)
    return doc ? { doc, amount } : []
  })
  const paid = paidBy(w, side, feeItemList, bills)
  let left = sum(owedLines(side, feeItemList).map(({ realAmount }) => realAmount))
  const inOrder = bills.toSorted(oldestFirst).map(({ doc, amount }) => {
    const one = { paid: paid.get(doc.id)!, off: minus(amount, paid.get(doc.id)), left }
    left = minus(left, one.paid)
    return [doc.id, one] as const
  })
  return new Map(inOrder)
}

/** What a settlement ends of a bill, from the day on which it is handed in until it is refused or withdrawn. */
export function endedBy(w: World, side: Side, settlement: Doc | undefined, bill: ContractBill): Ended {
  if (!settlement || correctable(settlement)) return nothing
  if (!settlement.covers) return speaksOf(w, side, settlement, bill) ? { ...nothing, off: Infinity } : nothing
  const known = ended.get(settlement) ?? endedBills(w, side, settlement)
  ended.set(settlement, known)
  return known.get(bill.id) ?? nothing
}

const moved = (payments: readonly Payment[]) =>
  sum(payments.flatMap(({ cashDate, planAmount, deductionAmount }) => (cashDate ? [planAmount, deductionAmount] : [])))

/** What whoever owes a bill still has to pay on the settlement that pays it, where that keeps more than what goes back. */
export const awaited = (w: World, side: Side, settlement: ContractBill | undefined, { id }: ContractBill) =>
  settlement?.direction === sides[side].direction && settlement.covers?.[id]
    ? minus(settlement.totalAmountReal, w.fold('Payment', 'billId', settlement.id, moved))
    : 0

/** What a settlement pays of a bill has come once it is agreed to, but for what is awaited: that ends the latest bills. */
export function settledWith(w: World, side: Side, settlement: ContractBill, bill: ContractBill): Bill['settled'] {
  const { paid: amount, left } = endedBy(w, side, settlement, bill)
  const agreed = settlement.status === states.agreed
  const come = Math.max(0, minus(left, awaited(w, side, settlement, bill)))
  return { amount, paid: agreed ? Math.min(amount, come) : 0, agreed }
}

/**
 * The lines of a settlement, each with what of it pays open bills of the contract. The deposit's goes back (`isRefund`), and
 * all else is new: income, or a cost. What a settlement lets off of a bill says `endedBy`.
 */
export function settlementLines(w: World, side: Side, settlement: Doc): (Line & { pays: number })[] {
  const { feeItemList = [], contractId } = settlement
  const paid = billsOf(w, side, contractId).map((doc) => ({ doc, amount: endedBy(w, side, settlement, doc).paid }))
  const left = new Map(bySubject(w, side, paid).map(({ subject, amount }) => [subject, amount]))
  return feeItemList.map((line: Line) => {
    const open = Number(line.fkFeeItemType) === sides[side].direction ? (left.get(line.fkFeeItemId) ?? 0) : 0
    const pays = Math.min(open, line.realAmount)
    if (pays) left.set(line.fkFeeItemId, minus(open, pays))
    return { ...line, pays }
  })
}

/** The oldest settlements name no bills: a line with an amount has let off all that was open under its subject. */
function speaksOf(w: World, side: Side, { feeItemList = [] }: Doc, bill: ContractBill) {
  const subject = subjectOfBill(w, side, bill)
  return feeItemList.some(
    ({ fkFeeItemId, fkFeeItemType, realAmount }: Line) =>
      Number(fkFeeItemType) === sides[side].direction &&
      realAmount > 0 &&
      subjectPath(w, fkFeeItemId).some(({ id }) => id === subject),
  )
}
