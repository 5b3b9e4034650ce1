import { minus } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import { cachedForTeam, type World } from '../kernel/world'
import { amounts, isPaymentGone, livePayments, type Bill } from './bills'
import { approvalStates } from './documents'
import { logOf } from './log'
import type { Payment } from './stored'

/** The log entries of deleted payments, by the payments' ids. */
const deletions = cachedForTeam(
  (w) => new Map(logOf(w, 'flow').flatMap((entry) => ((entry.payments ?? []) as string[]).map((id) => [id, entry]))),
)

/** The decision or log entry that took a booking back, with its reason. */
export function undoingEntry(w: World, { id, paymentId }: Doc): { id: string; reason: string } {
  const refusal = w.by('Decision', 'paymentId', paymentId).find((entry) => entry.status === 4 && entry.id > id)
  if (refusal) return { id: refusal.id, reason: refusal.memo ?? '' }
  const deletion = deletions(w).get(paymentId)
  // the log adds the day, the payee and the amount
  return { id: deletion?.id ?? id, reason: deletion?.notes.replace(/（\d{4}-\d\d-\d\d，.*）$/, '') ?? '' }
}

/** Like `undoneBookings`, but also for received money. */
function formerBookings(w: World, bill: Bill, payment?: Payment): Doc[] {
  const { doc, direction } = bill
  const isWaiting = payment
    ? payment.stage === 'book'
    : doc.status === approvalStates.agreed && amounts(w, bill).open > 0
  if (!isWaiting) return []
  const booked = w
    .by('Decision', 'docId', doc.id)
    // a settlement that was received before may have become a refund
    .filter(({ desk, status, type }) => desk === 'book' && status === 3 && (type ?? direction) === direction)
  const last = new Map(booked.map((entry) => [entry.paymentId as string, entry]))
  const own = payment && last.get(payment.id)
  const found = own ? [own] : [...last.values()].filter(({ paymentId }) => isPaymentGone(w, paymentId))
  if (own || !found.length) return found
  /** the amount of each payment on the bill, less the former ones that it replaces */
  const rest = new Map([...last].map(([id, { amount }]) => [id, amount as number]))
  for (const { id, planAmount } of livePayments(w, doc.id)) rest.set(id, planAmount)
  return found.filter((entry) => {
    const { amount } = entry
    const since = undoingEntry(w, entry).id
    // a payment that waited before is for another part of the bill
    if (payment && payment.id < since) return false
    // by age, so that the payment that replaces it stays the same when another one is paid
    const later = [...rest].filter(([id]) => id > since).sort(([a], [b]) => (a < b ? -1 : 1))
    const [again, left] = later.find(([, left]) => left === amount) ?? later.find(([, left]) => left > amount) ?? []
    if (again) rest.set(again, minus(left, amount))
    return !again || again === payment?.id
  })
}

/**
 * The bookings of a bill that were taken back, so that it waits to be paid again: that of the waiting payment itself, or
 * else those of former payments that it replaces. Approved settlements wait without a payment.
 */
export const undoneBookings = (w: World, bill: Bill, payment?: Payment): Doc[] =>
  bill.direction === 1 ? [] : formerBookings(w, bill, payment)

/** The day of the deleted flow or refused booking that a payment replaces; the last one if there are several. */
export const formerBookingDay = (w: World, bill: Bill, payment: Payment): string | undefined =>
  formerBookings(w, bill, payment)
    .flatMap(({ paymentId }) => {
      // earlier versions stored no day with the booking
      const decided = w.by('Decision', 'paymentId', paymentId).findLast(({ cashDate }) => cashDate)
      return (decided ?? deletions(w).get(paymentId))?.cashDate ?? w.get('Payment', paymentId)?.bookedOn ?? []
    })
    .sort()
    .at(-1)

/** The name under which decisions wait for the next settlement of a contract. */
export const nextSettlementKey = (contractId: string) => `settlement of ${contractId}`

/**
 * Hands on the decisions about payments of a bill that is replaced, since their money may have left. If the next bill
 * doesn't exist yet, `to` is a name under which it will take them over.
 */
export function reassignDecisions(w: World, from: string, to: string) {
  for (const { id, paymentId } of w.by('Decision', 'docId', from)) if (paymentId) w.put('Decision', id, { docId: to })
}
