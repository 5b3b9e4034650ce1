import { billTypes } from '../../src/records/billPlan'
import { fewNames } from '../../src/utils/common'
import { groupBy } from '../../src/utils/groupBy'
import { minus, showAmount, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { hasSameTenantNow } from './access'
import { awaitsUser } from './approvals'
import { amounts, billOf, payeeOf, type Bill } from './bills'
import { billsOf, formerContractFields, sides } from './contractBills'
import { approvalStates } from './documents'
import { accountChanges, accountInWords, seesPayeeAccount, storedAccount } from './payee'
import type { Contract, Payment } from './stored'
import { undoingEntry, undoneBookings } from './takenBack'

/** The decisions by which a payment was approved or booked, the first one first. */
function approvingDecisions(w: World, billId: string, payment?: Payment): Doc[] {
  const own = w.by('Decision', 'docId', billId).filter(({ id, paymentId }) =>
    // once a request was approved in part, later approvals are about the rest
    paymentId ? paymentId === payment?.id : !payment || id < payment.id,
  )
  const sheet = payment?.sheetId ? w.by('Decision', 'docId', payment.sheetId) : []
  return [...own, ...sheet]
    .filter(({ status, desk }) => status === 3 && desk !== 'waive')
    .sort((a, b) => a.id.localeCompare(b.id))
}

/** Whether a bill, or a payment on it, still waits for its first approval, maybe once more. */
function isUnapproved(w: World, { doc }: Bill, payment?: Payment) {
  const asked = payment?.stage === 'held' ? w.need('RentCollect', payment.sheetId) : payment ? undefined : doc
  return (
    asked &&
    asked.status !== approvalStates.agreed &&
    !(asked.status === approvalStates.pending && asked.curAuditLevel > 1)
  )
}

/** The account that a bill names, or its loan. */
function writtenAccount(w: World, bill: Bill, payment?: Payment) {
  const loan = w.get('RentLend', bill.masterId)
  return storedAccount(loan ? { doc: loan } : bill, payment)
}

/**
 * A warning for members who pay: the payee's account has changed since the payment was first approved, or the bill
 * names an account that was replaced on the payee's card.
 */
function accountWarning(w: World, bill: Bill, payment?: Payment): string {
  if (bill.direction !== 2 || payment?.cashDate) return ''
  const payee = w.find(payment?.payeeId || payeeOf(payment, bill).id)?.doc
  const changes = payee ? accountChanges(w, payee.id) : []
  const [last] = changes
  if (!payee || !last || !seesPayeeAccount(w, bill.kind, bill.doc)) return ''
  const agreed = approvingDecisions(w, bill.doc.id, payment)
  // without an approval, the registration counts, since its author confirmed the account
  const since = agreed[0]?.id ?? (payment?.stage === 'book' ? payment.id : undefined)
  const first = since && changes.findLast(({ id }) => id > since)
  const named = writtenAccount(w, bill, payment)?.bankNo
  const isOutdated = named
    ? payee.bankNo !== named && changes.some(({ before }) => ` ${before}`.endsWith(` ${named}`))
    : bill.kind === 'RentContractBill' && first && first.before !== accountInWords(payee)
  if (!isOutdated) return ''
  const approval = isUnapproved(w, bill, payment) ? undefined : agreed.findLast(({ desk }) => desk !== 'book')
  const when = approval && last.id > approval.id ? '在审核后' : ''
  return `${payee.name}的收款账户${when}有变更，请核实：${last.createTime.slice(0, 16)}，${last.createName}将${last.notes}`
}

/** Names bookings that were taken back. `advice` says what to do if the money has left. */
function undoneBookingWarnings(w: World, found: readonly Doc[], advice: string): string[] {
  const bookings = found.map((entry) => {
    const reason = undoingEntry(w, entry).reason.replace(/。$/, '')
    const { amount, empName, createTime } = entry
    return { amount, how: `${empName}${createTime.slice(0, 10)}的记账被撤销${reason && `：${reason}`}` }
  })
  return groupBy(bookings, ({ how }) => how).map((same) => {
    const amount = showAmount(sum(same.map((one) => one.amount)))
    return `已付款${amount}元，${same[0]!.how}。如确已转出，${advice}`
  })
}

type Due = readonly [bill: Bill, payment?: Payment]

/** Warnings for members who pay: the money has left before, and only its booking was taken back. */
function paidBeforeWarnings(w: World, due: readonly Due[]): string[] {
  const found = due.flatMap(([bill, payment]) => {
    const bookings = undoneBookings(w, bill, payment)
    return bookings.length && awaitsUser(w, bill.doc.id) ? bookings : []
  })
  return undoneBookingWarnings(w, [...new Set(found)], '在此重新记账即可，勿重复付款')
}

/** Like `paidBeforeWarnings`, but for members who use a refund as credit. */
export const refundWarning = (w: World, refund: Bill) =>
  undoneBookingWarnings(w, undoneBookings(w, refund), '请勿抵扣').join('。')

/** Whether a bill returns money to a tenant, and this payment, or a part of the bill, is still to be paid. */
const isOpenRefund = (w: World, [bill, payment]: Due) =>
  bill.kind === sides.lease.bill &&
  bill.direction === 2 &&
  bill.counts &&
  (payment ? !payment.cashDate : amounts(w, bill).paid < bill.real)

/** The amount that a tenant owes on a bill. */
type Owed = readonly [billId: string, amount: number]

const leaseBills = (w: World, leaseId: string) =>
  billsOf(w, 'lease', leaseId)
    .map(({ id }) => billOf(w, id))
    .filter(({ counts, doc }) => counts && doc.type !== billTypes.settlement)

/** The amounts on a lease's bills that haven't arrived: they are open, or were registered and not booked yet. */
const notArrived = (w: World, leaseId: string) =>
  leaseBills(w, leaseId).map((bill): Owed => [bill.doc.id, minus(bill.real, amounts(w, bill).paid)])

/**
 * The open deposit of the tenant's lease that renews or replaces this one, or if that has none, of the one that follows
 * it.
 */
function nextDeposits(w: World, leaseId: string): Owed[] {
  const { kind } = sides.lease
  const lease = w.need(kind, leaseId)
  // later leases have larger ids, so a wrong link can't lead in a circle
  const isNext = (next: Contract) => next.id > leaseId && hasSameTenantNow(w, next, lease)
  const next = formerContractFields.flatMap((link) => w.by(kind, link, leaseId)).filter(isNext)
  return next.flatMap(({ id }) => {
    const deposits = leaseBills(w, id).filter(({ doc }) => doc.type === billTypes.deposit)
    const owed = deposits.map((bill): Owed => [bill.doc.id, amounts(w, bill).open]).filter(([, open]) => open > 0)
    return owed.length ? owed : nextDeposits(w, id)
  })
}

/** One warning for all tenants who get a refund and owe something, with the sum. `owedOn` lists their bills by lease. */
function debtWarning(
  w: World,
  due: readonly Due[],
  owedOn: (w: World, leaseId: string) => Owed[],
  text: (who: string, amount: string) => string,
): string {
  const found = due
    .filter((one) => isOpenRefund(w, one))
    .map(([{ person, masterId }]) => ({ person, owed: owedOn(w, masterId).filter(([, amount]) => amount > 0) }))
    .filter(({ owed }) => owed.length)
  const names = new Map(found.map(({ person }) => [person.id, person.name]))
  const who = fewNames([...names.values()], (name) => name, '位租客', 3)
  // a lease may follow several others
  const owed = new Map(found.flatMap((one) => one.owed))
  return who && text(who, showAmount(sum([...owed.values()])))
}

const warningText = (w: World, due: readonly Due[]) =>
  [
    ...new Set(due.map((one) => accountWarning(w, ...one))),
    ...paidBeforeWarnings(w, due),
    debtWarning(w, due, notArrived, (who, amount) => `${who}还有${amount}元未到账，请核实后再付款`),
    debtWarning(
      w,
      due,
      nextDeposits,
      (who, amount) => `${who}的下一份合约有${amount}元押金未收，请核实是否改用这笔退款抵扣`,
    ),
  ]
    .filter(Boolean)
    .join('。')

/**
 * Warnings for members who pay a bill: the account has changed, the money has left before, or a tenant who gets a refund
 * still owes something.
 */
export const paymentWarning = (w: World, ...due: Due) => warningText(w, [due])
/** Like `paymentWarning`, but for payments that are decided as one. */
export const commonWarning = (w: World, payments: readonly Payment[]) =>
  warningText(
    w,
    payments.map((payment) => [billOf(w, payment.billId), payment]),
  )
