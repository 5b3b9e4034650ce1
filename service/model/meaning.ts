import { minus, round, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import type { Bill } from './bills'
import { sides } from './contractBills'
import { isDecorationDeposit } from './deposits'
import { isLoan, principalOf } from './loans'
import { isRefund, settlementLines, worth } from './refunds'
import type { Payment } from './stored'
import { deliveredSubject, subjectPath } from './subjects'

/**
 * What money is, whichever form it came through. Only `ours` is earned or spent: deposits and loans go back one day, and
 * a dividend hands out what was earned before.
 */
export type Meaning = 'ours' | 'deposit' | 'borrowed' | 'lent' | 'dividend'

/** What stands under one of these subjects is the same, unless a closer one says something else. */
const meanings: Record<string, Meaning> = {
  押金收入: 'deposit',
  押金支出: 'deposit',
  借款收入: 'borrowed',
  借入本金: 'borrowed',
  收回借款: 'lent',
  借款支出: 'borrowed',
  归还借款: 'borrowed',
  借出本金: 'lent',
  股东分红: 'dividend',
}

export function moneyUnder(w: World, subject: unknown): Meaning {
  const known = (subject: Doc) => meanings[subject.key] ?? (isDecorationDeposit(subject) ? 'deposit' : undefined)
  return subjectPath(w, subject).map(known).findLast(Boolean) ?? 'ours'
}

/** Part of an amount. Below zero it has gone out. */
export interface Part {
  is: Meaning
  amount: number
  /** where it is not that of the bill */
  subject?: string
}

const feeSubject = (w: World) => deliveredSubject(w, '银行手续费').id
const interestSubject = (w: World, { direction }: Bill) =>
  deliveredSubject(w, direction === 1 ? '利息收入' : '利息支出').id

const signed = (direction: unknown, amount: number) => (Number(direction) === 1 ? amount : -amount)

/**
 * What the lines of a settlement are. A deposit that goes back is one; what is kept of it is earned, under whichever subject.
 * What pays an open bill is earned under the subject of that.
 */
function settledParts(w: World, { kind, doc }: Bill): Part[] {
  const side = kind === sides.lease.bill ? 'lease' : 'owner'
  const { direction } = sides[side]
  return settlementLines(w, side, doc).flatMap((line): Part[] => {
    const amount = signed(line.fkFeeItemType, line.realAmount)
    const is = isRefund(kind, line) ? 'deposit' : moneyUnder(w, line.fkFeeItemId)
    if (is === 'deposit' && Number(line.fkFeeItemType) !== direction) return [{ is, amount }]
    const pays = signed(line.fkFeeItemType, line.pays)
    return [
      { is: 'ours', amount: pays, subject: line.fkFeeItemId },
      { is: 'ours', amount: minus(amount, pays) },
    ]
  })
}

/** Parts in the same proportion that come to an amount to the cent. */
function inProportion(parts: Part[], amount: number): Part[] {
  const whole = sum(parts.map((part) => part.amount))
  const some = parts.slice(0, -1).map((part) => ({ ...part, amount: round((part.amount * amount) / whole) }))
  return [...some, { ...parts.at(-1)!, amount: minus(amount, sum(some.map((part) => part.amount))) }]
}

/**
 * Parts that come to an amount. Where all mean the same, they come whole, one after the other and arrears first, so that
 * reports show what people typed. Otherwise profit would depend on their order.
 */
function upTo(parts: Part[], amount: number): Part[] {
  const isLike = (part: Part) => part.is === parts[0]!.is && part.amount * amount >= 0
  if (!parts.length || !parts.every(isLike)) return inProportion(parts, amount)
  const ordered = parts.toSorted((a, b) => Number(!a.subject) - Number(!b.subject))
  const sizes = new Map<Part, number>()
  let left = amount
  for (const part of ordered) {
    const isWhole = part !== ordered.at(-1) && Math.abs(part.amount) < Math.abs(left)
    sizes.set(part, isWhole ? part.amount : left)
    left = minus(left, sizes.get(part))
  }
  return parts.map((part) => ({ ...part, amount: sizes.get(part)! }))
}

/**
 * What a settlement keeps of a deposit has come long before, so it is earned as soon as that is agreed to, whether or not the
 * rest is ever paid. One that leaves nothing to pay has all its parts then.
 */
export function keptParts(w: World, bill: Bill): Part[] {
  const parts = settledParts(w, bill)
  if (!worth(bill.doc.feeItemList)) return parts
  const held = parts.filter(({ is }) => is === 'deposit')
  const all = sum(held.map(({ amount }) => amount))
  const keeps = parts.filter(({ is, amount }) => is !== 'deposit' && amount * all < 0)
  const amount = Math.min(Math.abs(all), Math.abs(sum(keeps.map((part) => part.amount))))
  const way = Math.sign(all)
  const kept = amount ? [...upTo(held, way * amount), ...upTo(keeps, -way * amount)] : []
  const of = [...held, ...keeps]
  return parts.map((part) => ({ ...part, amount: kept[of.indexOf(part)]?.amount ?? 0 }))
}

/**
 * What an amount on a bill is; the parts come to it. A settlement that is used bit by bit gives each time what its parts have
 * grown by, so that in the end each has come whole.
 */
export function partsOf(w: World, bill: Bill, amount: number, before = 0): Part[] {
  const all = signed(bill.direction, amount)
  if (!bill.doc.feeItemList) return [{ is: moneyUnder(w, bill.feeItemId), amount: all }]
  const kept = keptParts(w, bill)
  const parts = settledParts(w, bill)
    .map((part, at) => ({ ...part, amount: minus(part.amount, kept[at]!.amount) }))
    .filter((part) => part.amount)
  const used = signed(bill.direction, before)
  const earlier = upTo(parts, used)
  return upTo(parts, sum([used, all])).map((part, at) => ({
    ...part,
    amount: minus(part.amount, earlier[at]!.amount),
  }))
}

/** What of a settlement had been paid, or taken to pay other bills, before a payment. */
function usedBefore(w: World, { doc }: Bill, { cashDate = '', id }: Payment) {
  if (!doc.feeItemList) return 0
  const earlier = (field: 'billId' | 'deductionBillId') =>
    w
      .by('Payment', field, doc.id)
      .filter((other) => other.cashDate && (other.cashDate === cashDate ? other.id < id : other.cashDate < cashDate))
  return sum([
    ...earlier('billId').flatMap(({ planAmount, deductionAmount }) => [planAmount, deductionAmount]),
    ...earlier('deductionBillId').map(({ deductionAmount }) => deductionAmount),
  ])
}

/** What a payment on a loan is: a part of that, and interest. */
function loanParts(w: World, bill: Bill, payment: Payment): Part[] {
  const principal = principalOf(w, bill, payment)
  const interest = minus(payment.planAmount, principal)
  return [
    { is: moneyUnder(w, bill.feeItemId), amount: signed(bill.direction, principal) },
    { is: 'ours', amount: signed(bill.direction, interest), subject: interestSubject(w, bill) },
  ]
}

/** What a payment is: its parts come to what has reached an account or left it. Loans and deposits go back whole. */
export function paidParts(w: World, bill: Bill, payment: Payment): Part[] {
  const { planAmount, payAmount } = payment
  const parts = isLoan(bill) ? loanParts(w, bill, payment) : partsOf(w, bill, planAmount, usedBefore(w, bill, payment))
  const fee = signed(bill.direction, minus(payAmount, planAmount))
  const own = parts.length === 1 && parts[0]!.is === 'ours'
  return fee ? [...parts, { is: 'ours', amount: fee, subject: own ? undefined : feeSubject(w) }] : parts
}

/** What a payment takes from a settlement to pay a bill: what that is, and what it was. */
export function deductedParts(w: World, bill: Bill, settlement: Bill, payment: Payment) {
  const { planAmount, deductionAmount } = payment
  return {
    paid: partsOf(w, bill, deductionAmount, sum([usedBefore(w, bill, payment), planAmount])),
    taken: partsOf(w, settlement, deductionAmount, usedBefore(w, settlement, payment)),
  }
}
