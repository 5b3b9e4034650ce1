import { loanStates } from '../../src/records/loan'
import { groupBy } from '../../src/utils/groupBy'
import { minus, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import { cachedForTeam, type World } from '../kernel/world'
import { billOf, type Bill } from './bills'
import { unchangedSince } from './history'
import { isLoanPayout, paidAmounts, principalOf } from './loans'
import { meaningOf } from './meaning'
import type { Payment } from './stored'

/** The part of a payment that repays money which came through another form: a loan, or a sum lent without one. */
interface PaidBack {
  payment: string
  lendId?: string
  amount: number
}

/** A change to a debt; negative for repayments. */
interface DebtChange {
  payment: string
  date: string
  amount: number
  /** kind of debt, company and person */
  between: string
  lendId?: string
}

function debtChanges(w: World, bill: Bill, amountOf: (payment: Payment) => number, lendId?: string): DebtChange[] {
  const is = meaningOf(w, bill.feeItemId)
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
export const paidBackElsewhere = cachedForTeam((w): readonly PaidBack[] => {
  const elsewhere = w
    .all('RentFeeItem')
    .filter(({ id }) => ['borrowed', 'lent'].includes(meaningOf(w, id)))
    .flatMap(({ id }) => w.by('RentOtherBill', 'fkFeeItemId', id))
    .flatMap(({ id }) => debtChanges(w, billOf(w, id), ({ planAmount }) => planAmount))
  if (!elsewhere.length) return []
  const loans = w
    .all('RentLend')
    .flatMap((loan) =>
      billsOfLoan(w, loan).flatMap((bill) => debtChanges(w, bill, (payment) => principalOf(w, bill, payment), loan.id)),
    )
  return groupBy([...elsewhere, ...loans], ({ between }) => between).flatMap((moves) => assignRepayments(w, moves))
})

/** key of debts without a loan record */
const noLoan = ''

function assignRepayments(w: World, moves: DebtChange[]): PaidBack[] {
  const found: PaidBack[] = []
  const owed = new Map([[noLoan, 0]])
  const inOrder = moves.sort((a, b) => a.date.localeCompare(b.date) || a.payment.localeCompare(b.payment))
  for (const { payment, date, amount, lendId = noLoan } of inOrder) {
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
  return loan?.status === loanStates.ended && unchangedSince(loan, 'status') < date
}

/** The open principal of a loan, with the bill on which it was paid out. */
export function principalOwed(w: World, loan: Doc) {
  const bills = billsOfLoan(w, loan)
  const paid = (granted: boolean) =>
    sum(bills.filter(({ doc }) => isLoanPayout(doc) === granted).map((bill) => paidAmounts(w, bill).principal))
  const elsewhere = paidBackElsewhere(w).filter(({ lendId }) => lendId === loan.id)
  const back = sum([paid(false), ...elsewhere.map(({ amount }) => amount)])
  return { bill: bills.find(({ doc }) => isLoanPayout(doc)), amount: Math.max(0, minus(paid(true), back)) }
}

/** The principal that was written off when a loan was ended, and the day. */
export function writtenOffPrincipal(w: World, loan: Doc) {
  if (loan.status !== loanStates.ended) return
  const { bill, amount } = principalOwed(w, loan)
  return bill && amount ? { bill, amount, date: unchangedSince(loan, 'status') } : undefined
}
