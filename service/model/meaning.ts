import { minus, round, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import type { Bill } from './bills'
import { sides } from './contractBills'
import { isDecorationDeposit } from './deposits'
import { isLoan, principalOf } from './loans'
import { isDepositRefund, settlementLines, settlementTotal } from './refunds'
import type { Payment } from './stored'
import { builtInSubject, subjectPath } from './subjects'

/**
 * The economic meaning of money, whichever form it came through. Only `ours` is income or cost: deposits and loans are
 * returned, and a dividend distributes earlier profit.
 */
export type Meaning = 'ours' | 'deposit' | 'borrowed' | 'lent' | 'dividend'

/** The meaning of subjects and all below them, unless a closer one has another. */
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

export function meaningOf(w: World, subject: unknown): Meaning {
  const known = (subject: Doc) => meanings[subject.key] ?? (isDecorationDeposit(subject) ? 'deposit' : undefined)
  return subjectPath(w, subject).map(known).findLast(Boolean) ?? 'ours'
}

/** A part of an amount; negative for expenses. */
export interface Part {
  is: Meaning
  amount: number
  /** the subject, if it isn't the bill's */
  subject?: string
}

const feeSubject = (w: World) => builtInSubject(w, '银行手续费').id
const interestSubject = (w: World, { direction }: Bill) =>
  builtInSubject(w, direction === 1 ? '利息收入' : '利息支出').id

const signedAmount = (direction: unknown, amount: number) => (Number(direction) === 1 ? amount : -amount)

/**
 * The parts of a settlement. The returned deposit counts as `deposit`; the kept part of it is income, under any
 * subject. The part that pays an open bill is income under that bill's subject.
 */
function settlementParts(w: World, { kind, doc }: Bill): Part[] {
  const side = kind === sides.lease.bill ? 'lease' : 'owner'
  const { direction } = sides[side]
  return settlementLines(w, side, doc).flatMap((line): Part[] => {
    const amount = signedAmount(line.fkFeeItemType, line.realAmount)
    const is = isDepositRefund(kind, line) ? 'deposit' : meaningOf(w, line.fkFeeItemId)
    if (is === 'deposit' && Number(line.fkFeeItemType) !== direction) return [{ is, amount, subject: line.fkFeeItemId }]
    const pays = signedAmount(line.fkFeeItemType, line.pays)
    return [
      { is: 'ours', amount: pays, subject: line.fkFeeItemId },
      { is: 'ours', amount: minus(amount, pays) },
    ]
  })
}

/** Scales parts to an amount, exact to the cent. */
function scaleParts(parts: Part[], amount: number): Part[] {
  const whole = sum(parts.map((part) => part.amount))
  const some = parts.slice(0, -1).map((part) => ({ ...part, amount: round((part.amount * amount) / whole) }))
  return [...some, { ...parts.at(-1)!, amount: minus(amount, sum(some.map((part) => part.amount))) }]
}

/**
 * Limits parts to an amount. If all have the same meaning, they are filled one after another, arrears first, so that
 * reports show the amounts that users typed. Otherwise all shrink in proportion, so that profit doesn't depend on their
 * order.
 */
function limitParts(parts: Part[], amount: number): Part[] {
  const isLike = (part: Part) => part.is === parts[0]!.is && part.amount * amount >= 0
  if (!parts.length || !parts.every(isLike)) return scaleParts(parts, amount)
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
 * The parts of a settlement that concern the kept deposit. That money came in long before, so it is income from the
 * approval on, even if the rest is never paid. If a settlement leaves nothing to pay, these are all of its parts.
 */
export function keptDepositParts(w: World, bill: Bill): Part[] {
  const parts = settlementParts(w, bill)
  if (!settlementTotal(bill.doc.feeItemList)) return parts
  const held = parts.filter(({ is }) => is === 'deposit')
  const all = sum(held.map(({ amount }) => amount))
  const keeps = parts.filter(({ is, amount }) => is !== 'deposit' && amount * all < 0)
  const amount = Math.min(Math.abs(all), Math.abs(sum(keeps.map((part) => part.amount))))
  const way = Math.sign(all)
  const kept = amount ? [...limitParts(held, way * amount), ...limitParts(keeps, -way * amount)] : []
  const changedParts = [...held, ...keeps]
  return parts.map((part) => ({ ...part, amount: kept[changedParts.indexOf(part)]?.amount ?? 0 }))
}

/**
 * Divides an amount on a bill by meaning. If a settlement is used bit by bit, each use gets the difference to the parts
 * before, so that in the end all parts are complete.
 */
export function partsByMeaning(w: World, bill: Bill, amount: number, before = 0): Part[] {
  const all = signedAmount(bill.direction, amount)
  if (!bill.doc.feeItemList) return [{ is: meaningOf(w, bill.feeItemId), amount: all }]
  const kept = keptDepositParts(w, bill)
  const parts = settlementParts(w, bill)
    .map((part, at) => ({ ...part, amount: minus(part.amount, kept[at]!.amount) }))
    .filter((part) => part.amount)
  const used = signedAmount(bill.direction, before)
  const earlier = limitParts(parts, used)
  return limitParts(parts, sum([used, all])).map((part, at) => ({
    ...part,
    amount: minus(part.amount, earlier[at]!.amount),
  }))
}

/** The amount of a settlement that was paid, or used for other bills, before a payment. */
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

/** The parts of a payment on a loan: principal and interest. */
function loanParts(w: World, bill: Bill, payment: Payment): Part[] {
  const principal = principalOf(w, bill, payment)
  const interest = minus(payment.planAmount, principal)
  return [
    { is: meaningOf(w, bill.feeItemId), amount: signedAmount(bill.direction, principal) },
    { is: 'ours', amount: signedAmount(bill.direction, interest), subject: interestSubject(w, bill) },
  ]
}

/**
 * The parts of a payment by meaning, whose sum is the amount on the account. Loans and deposits count in full, and a
 * channel's fee apart.
 */
export function paidParts(w: World, bill: Bill, payment: Payment): Part[] {
  const { planAmount, payAmount } = payment
  const parts = isLoan(bill)
    ? loanParts(w, bill, payment)
    : partsByMeaning(w, bill, planAmount, usedBefore(w, bill, payment))
  const fee = signedAmount(bill.direction, minus(payAmount, planAmount))
  const own = parts.length === 1 && parts[0]!.is === 'ours'
  return fee ? [...parts, { is: 'ours', amount: fee, subject: own ? undefined : feeSubject(w) }] : parts
}

/** For a deduction, the parts of the paid bill and those of the used settlement. */
export function deductionByMeaning(w: World, bill: Bill, settlement: Bill, payment: Payment) {
  const { planAmount, deductionAmount } = payment
  return {
    paid: partsByMeaning(w, bill, deductionAmount, sum([usedBefore(w, bill, payment), planAmount])),
    taken: partsByMeaning(w, settlement, deductionAmount, usedBefore(w, settlement, payment)),
  }
}
