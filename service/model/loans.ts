import { loanBillTypes } from '../../src/records/loanPlan'
import { loanStates } from '../../src/records/loan'
import { minus, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { billOf, type Bill } from './bills'
import { asOf } from './history'
import { always } from './period'

/**
 * What has been paid on a loan's bill until the end of a day, and how much of that is principal. What a collection says of
 * interest holds, elsewhere interest is paid first. A fee that the channel kept is no interest: whoever paid it has paid
 * it back.
 */
export function paidUntil(w: World, { doc, real }: Bill, day = always) {
  const moved = w.by('Payment', 'billId', doc.id).filter(({ cashDate }) => cashDate && cashDate <= day)
  const paid = sum(moved.map(({ planAmount }) => planAmount))
  const said = sum(moved.map((payment) => payment.payAmountInterest ?? payment.planAmount))
  const interest = Math.min(said, minus(real, doc.planAmount))
  return { paid, principal: Math.min(doc.planAmount, minus(paid, interest)) }
}

/** Whether it is the loan itself that is paid, and not a part of it back. */
export const grants = ({ type }: Doc) => type === loanBillTypes.taken || type === loanBillTypes.given

/** The principal that somebody still owes at the end of a day. Where a loan was ended nobody does any more. */
export function owedOn(w: World, loan: Doc, day: string) {
  if (asOf(loan, day).status === loanStates.ended) return 0
  const bills = w.by('RentLendBill', 'lendId', loan.id).map(({ id }) => billOf(w, id))
  const paid = (granted: boolean) =>
    sum(bills.filter(({ doc }) => grants(doc) === granted).map((bill) => paidUntil(w, bill, day).principal))
  return minus(paid(true), paid(false))
}
