import { hasMoved } from '../../src/records/transfer'
import { decimal, minus, round, sum } from '../../src/utils/money'
import { given } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'
import type { Account, Comparison, Payment } from './stored'

const moved = (payments: readonly Payment[]) =>
  sum(payments.filter(({ cashDate }) => cashDate).map(({ type, payAmount }) => (type === 1 ? payAmount : -payAmount)))

const monthsOf = (payments: readonly Payment[]) =>
  payments.flatMap(({ cashDate }) => (cashDate ? [cashDate.slice(0, 7)] : [])).sort()

/** The month in which the books of an account begin: money may be entered long after it has moved. */
export const beganIn = (w: Records, { id, createTime }: Account): string =>
  [createTime.slice(0, 7), ...w.fold('Payment', 'fkAccountId', id, monthsOf).slice(0, 1)].sort()[0]!

/** What money has brought to an account on the days that count. Of one day only a part may. */
function brought(w: Records, { id }: Account, counts?: (day: string, change: Doc) => boolean) {
  const transfers = (side: 'from' | 'to') =>
    w
      .by('RentTransfer', `${side}FkAccountId`, id)
      .filter(hasMoved)
      .filter((transfer) => !counts || counts(transfer.financeTime, transfer))
  return round(
    sum([
      counts
        ? moved(w.by('Payment', 'fkAccountId', id).filter((one) => one.cashDate && counts(one.cashDate, one)))
        : w.fold('Payment', 'fkAccountId', id, moved),
      ...transfers('to').map(({ amount }) => amount),
      ...transfers('from').map(({ transferAmount }) => decimal(transferAmount).neg().toFixed()),
    ]),
  )
}

export const comparedOn = ({ reconcileDate }: Record<string, any>): string => reconcileDate.slice(0, 10)

/** The comparison that tells what an account held when its books began: the last one of its first day. */
function firstOf(comparisons: readonly Comparison[]): Comparison | undefined {
  const first = comparisons.map(comparedOn).sort()[0]
  return comparisons.findLast((one) => comparedOn(one) === first)
}
const firstComparison = (w: Records, { id }: Account) => w.fold('RentReconcile', 'fkAccountId', id, firstOf)

/** Nobody knows yet what an account holds: our books have only what has moved since they began. */
export const neverCompared = (w: Records, account: Account) => !given(account.opening) && !firstComparison(w, account)

/** Whether the next comparison of an account, or this one, says what it held when its books began. */
export function begins(w: Records, account: Account, comparison?: Comparison) {
  if (given(account.opening)) return false
  const first = firstComparison(w, account)
  return !first || (comparison ? comparison.id === first.id : comparedOn(first) === w.today)
}

/**
 * Tells the money that was in our books when an account was compared with its bank: that of the days before, whenever it was
 * entered, and of that day what had been booked by then. Clocks of phones differ, so the order of the records decides.
 */
function bookedBy(w: Records, comparison: Comparison) {
  const today = comparedOn(comparison)
  const booked = ({ id, submitted = id }: Doc): string =>
    w.by('Decision', 'paymentId', id).findLast(({ desk, status }) => desk === 'book' && status === 3)?.id ?? submitted
  return (day: string, change: Doc) => day < today || (day === today && booked(change) < comparison.id)
}

/** What an account held when its books began: as stored, or as its bank has shown since. */
export function opening(w: Records, account: Account): number {
  if (given(account.opening)) return account.opening!
  const first = firstComparison(w, account)
  return first ? minus(first.surplusBank, brought(w, account, bookedBy(w, first))) : 0
}

/** What an account holds, or held on a day: what it was opened with, and all money that has moved through it since. */
export const balance = (w: Records, account: Account, day?: string) =>
  sum([opening(w, account), brought(w, account, day ? (date) => date <= day : undefined)])

/**
 * What our books say of the moment in which an account was compared with its bank. What was found since and is of that day
 * counts, where with it both agree.
 */
export function booked(w: Records, account: Account, comparison: Comparison) {
  const evening = balance(w, account, comparedOn(comparison))
  if (evening === comparison.surplusBank) return evening
  return sum([opening(w, account), brought(w, account, bookedBy(w, comparison))])
}
