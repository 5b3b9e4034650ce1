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

/** Part of a payment that pays back what came through another form: a loan, or what its person has lent without one. */
interface PaidBack {
  payment: string
  lendId?: string
  amount: number
}

/** What changes that one owes the other; below zero it is paid back. */
interface Move {
  payment: string
  date: string
  amount: number
  /** whose loan of which kind, with which company */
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
 * People pay loans back under 归还借款 or 收回借款 as well, and make a plan for money that came as 借入本金. What is paid back is
 * for what came in the same way, and beyond it for what else there is with the same person, the oldest first.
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

/** what came without a loan's own form */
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
    owed.set(lendId, Math.max(0, now)) // what is left was owed when the books began
  }
  return found
}

function endedBefore(w: World, lendId: string, date: string) {
  const loan = w.get('RentLend', lendId)
  return loan?.status === loanStates.ended && saidSince(loan, 'status') < date
}

/** The principal that has been paid out and not back, and the bill on which it changed hands at first. */
export function principalOwed(w: World, loan: Doc) {
  const bills = billsOfLoan(w, loan)
  const paid = (granted: boolean) =>
    sum(bills.filter(({ doc }) => grants(doc) === granted).map((bill) => paidOn(w, bill).principal))
  const elsewhere = paidBackElsewhere(w).filter(({ lendId }) => lendId === loan.id)
  const back = sum([paid(false), ...elsewhere.map(({ amount }) => amount)])
  return { bill: bills.find(({ doc }) => grants(doc)), amount: Math.max(0, minus(paid(true), back)) }
}

/** What nobody has to pay back any more since a loan was ended, and the day of that. */
export function writtenOff(w: World, loan: Doc) {
  if (loan.status !== loanStates.ended) return
  const { bill, amount } = principalOwed(w, loan)
  return bill && amount ? { bill, amount, date: saidSince(loan, 'status') } : undefined
}
