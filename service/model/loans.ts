import { loanBillTypes } from '../../src/records/loanPlan'
import { minus, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import type { Bill } from './bills'

export const isLoan = ({ kind }: Pick<Bill, 'kind'>) => kind === 'RentLendBill'

const movedPayments = (w: World, { doc }: Bill) => w.by('Payment', 'billId', doc.id).filter(({ cashDate }) => cashDate)

/**
 * The amount paid on a loan's bill, and the principal in it. Interest is as entered with a collection, elsewhere it is
 * paid first. A channel's fee counts as repaid, not as interest.
 */
function paidWith({ doc, real }: Bill, moved: readonly Doc[]) {
  const paid = sum(moved.map(({ planAmount }) => planAmount))
  const interestLimit = sum(moved.map((payment) => payment.payAmountInterest ?? payment.planAmount))
  const interest = Math.min(interestLimit, minus(real, doc.planAmount))
  return { paid, principal: Math.min(doc.planAmount, minus(paid, interest)) }
}

export const paidAmounts = (w: World, bill: Bill) => paidWith(bill, movedPayments(w, bill))

/** The principal in one payment: the amount that it adds to that of the payments before. The rest is interest. */
export function principalOf(w: World, bill: Bill, { id }: Doc) {
  const moved = movedPayments(w, bill).toSorted((a, b) =>
    `${a.cashDate} ${a.id}`.localeCompare(`${b.cashDate} ${b.id}`),
  )
  const at = moved.findIndex((payment) => payment.id === id)
  return minus(paidWith(bill, moved.slice(0, at + 1)).principal, paidWith(bill, moved.slice(0, at)).principal)
}

export const isLoanPayout = ({ type }: Doc) => type === loanBillTypes.taken || type === loanBillTypes.given
