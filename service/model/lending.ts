import { loanStates } from '../../src/records/loan'
import { groupBy } from '../../src/utils/groupBy'
import { minus, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import { shared, type World } from '../kernel/world'
import { billOf, type Bill } from './bills'
import { saidSince } from './history'
import { grants, paidOn, principalOf } from './loans'
import { moneyUnder } from './meaning'
import type { Payment } from './stored'

/** The part of a payment that repays money which came through another form: a loan, or a sum lent without one. */
interface PaidBack {
  payment: string
  lendId?: string
  amount: number
}

/** A change to a debt; negative for repayments. */
interface Move {
  payment: string
  date: string
  amount: number
  /** kind of debt, company and person */
  between: string
  lendId?: string
}

function movesOn(w: World, bill: Bill, amountOf: (payment: Payment) => number, lendId?: string): Move[] {
  const is = moneyUnder(w, bill.feeItemId)
  const owes = (is === 'borrowed') === (bill.direction === 1)
  const between = `${is} ${bill.companyId} ${bill.person.id}`
  return w.by('Payment', 'billId', bill.doc.id).flatMap((payment) => {
    const { id, cashDate: date } = payment
    const amount = owes ? amountOf(payment) : -amountOf(payment)
    return date ? { payment: id, date, amount, between, lendId } : []
  })
}

const billsOfLoan = (w: World, { id }: Doc) => w.by('RentLendBill', 'lendId', id).map((bill) => billOf(w, bill.id))

/**
 * Assigns repayments outside a loan's own plan: users also enter them as other bills under 归还借款 or 收回借款, or make a plan
 * for money that came in as 借入本金. A repayment counts for money that came in the same way, then for other debts with the
 * same person, the oldest first.
 */
export const paidBackElsewhere = shared((w): readonly PaidBack[] => {
  const elsewhere = w
    .all('RentFeeItem')
    .filter(({ id }) => ['borrowed', 'lent'].includes(moneyUnder(w, id)))
    .flatMap(({ id }) => w.by('RentOtherBill', 'fkFeeItemId', id))
    .flatMap(({ id }) => movesOn(w, billOf(w, id), ({ planAmount }) => planAmount))
  if (!elsewhere.length) return []
  const loans = w
    .all('RentLend')
    .flatMap((loan) =>
      billsOfLoan(w, loan).flatMap((bill) => movesOn(w, bill, (payment) => principalOf(w, bill, payment), loan.id)),
    )
  return groupBy([...elsewhere, ...loans], ({ between }) => between).flatMap((moves) => divided(w, moves))
})

/** key of debts without a loan record */
const loose = ''

function divided(w: World, moves: Move[]): PaidBack[] {
  const found: PaidBack[] = []
  const owed = new Map([[loose, 0]])
  const inOrder = moves.sort((a, b) => a.date.localeCompare(b.date) || a.payment.localeCompare(b.payment))
  for (const { payment, date, amount, lendId = loose } of inOrder) {
    let now = sum([owed.get(lendId), amount])
    for (const [other, open] of owed) {
      const part = Math.min(open, -now)
      if (part <= 0 || other === lendId || (lendId && other) || endedBefore(w, other, date)) continue
      found.push({ payment, lendId: other || undefined, amount: part })
      owed.set(other, minus(open, part))
      now = sum([now, part])
    }
    owed.set(lendId, Math.max(0, now)) // a larger repayment concerns a debt from before the books began
  }
  return found
}

function endedBefore(w: World, lendId: string, date: string) {
  const loan = w.get('RentLend', lendId)
  return loan?.status === loanStates.ended && saidSince(loan, 'status') < date
}

/** The open principal of a loan, with the bill on which it was paid out. */
export function principalOwed(w: World, loan: Doc) {
  const bills = billsOfLoan(w, loan)
  const paid = (granted: boolean) =>
    sum(bills.filter(({ doc }) => grants(doc) === granted).map((bill) => paidOn(w, bill).principal))
  const elsewhere = paidBackElsewhere(w).filter(({ lendId }) => lendId === loan.id)
  const back = sum([paid(false), ...elsewhere.map(({ amount }) => amount)])
  return { bill: bills.find(({ doc }) => grants(doc)), amount: Math.max(0, minus(paid(true), back)) }
}

/** The principal that was written off when a loan was ended, and the day. */
export function writtenOff(w: World, loan: Doc) {
  if (loan.status !== loanStates.ended) return
  const { bill, amount } = principalOwed(w, loan)
  return bill && amount ? { bill, amount, date: saidSince(loan, 'status') } : undefined
}
