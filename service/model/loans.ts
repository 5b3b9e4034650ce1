import { loanBillTypes } from '../../src/records/loanPlan'
import { minus, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import type { Bill } from './bills'

export const isLoan = ({ kind }: Pick<Bill, 'kind'>) => kind === 'RentLendBill'

const movedOn = (w: World, { doc }: Bill) => w.by('Payment', 'billId', doc.id).filter(({ cashDate }) => cashDate)

/**
 * What payments on a loan's bill come to, and how much of that is principal. What a collection says of interest holds,
 * elsewhere interest is paid first. A fee that the channel kept is no interest: whoever paid it has paid it back.
 */
function reached({ doc, real }: Bill, moved: readonly Doc[]) {
  const paid = sum(moved.map(({ planAmount }) => planAmount))
  const said = sum(moved.map((payment) => payment.payAmountInterest ?? payment.planAmount))
  const interest = Math.min(said, minus(real, doc.planAmount))
  return { paid, principal: Math.min(doc.planAmount, minus(paid, interest)) }
}

/** What has been paid on a loan's bill. */
export const paidOn = (w: World, bill: Bill) => reached(bill, movedOn(w, bill))

/** How much of one payment is principal: what it adds to those before it. The rest is interest. */
export function principalOf(w: World, bill: Bill, { id }: Doc) {
  const moved = movedOn(w, bill).toSorted((a, b) => `${a.cashDate} ${a.id}`.localeCompare(`${b.cashDate} ${b.id}`))
  const at = moved.findIndex((payment) => payment.id === id)
  return minus(reached(bill, moved.slice(0, at + 1)).principal, reached(bill, moved.slice(0, at)).principal)
}

/** Whether it is the loan itself that is paid, and not a part of it back. */
export const grants = ({ type }: Doc) => type === loanBillTypes.taken || type === loanBillTypes.given
