import { hasMoved } from '../../src/records/transfer'
import { groupBy } from '../../src/utils/groupBy'
import { decimal, minus, round, sum } from '../../src/utils/money'
import { inUse, isGiven } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type Records } from '../kernel/world'
import { isPaymentGone } from './bills'
import type { Account, Comparison, Payment } from './stored'

const netFlow = (payments: readonly Payment[]) =>
  sum(payments.map(({ type, payAmount }) => (type === 1 ? payAmount : -payAmount)))

/** The payments of an account that have moved, by month, with the sum of each: adding them all up each time is slow. */
const monthlyFlows = (payments: readonly Payment[]) =>
  groupBy(
    payments.filter(({ cashDate }) => cashDate),
    ({ cashDate }) => cashDate!.slice(0, 7),
  ).map((some) => ({ month: some[0]!.cashDate!.slice(0, 7), payments: some, total: netFlow(some) }))

const transfersOf = (w: Records, { id }: Pick<Account, 'id'>, side: 'from' | 'to') =>
  w.by('RentTransfer', `${side}FkAccountId`, id).filter(hasMoved)

/** The first month in the books of an account, which may lie before its creation, since money can be entered later. */
export function firstMonth(w: Records, account: Account): string {
  const transfers = [...transfersOf(w, account, 'from'), ...transfersOf(w, account, 'to')]
  const moved = [
    ...w.fold('Payment', 'fkAccountId', account.id, monthlyFlows).map(({ month }) => month),
    ...transfers.map(({ financeTime }) => financeTime.slice(0, 7)),
  ]
  return [account.createTime.slice(0, 7), ...moved].sort()[0]!
}

/**
 * The accounts in the books of one company, or of all, in the month of `day`. Deleted ones count, since their payments
 * stay.
 */
export const accountsIn = (w: Records, fkCompanyId: unknown, day: string): Account[] =>
  (isGiven(fkCompanyId) ? w.by('RentAccount', 'fkCompanyId', fkCompanyId) : w.all('RentAccount')).filter(
    (account) => firstMonth(w, account) <= day.slice(0, 7),
  )

/** An account for money that moves now. Drafts may still name an account that has been deleted since. */
export function usableAccount(w: Records, id: unknown, missing?: string): Account {
  const account = w.need('RentAccount', id, missing)
  return inUse(account) ? account : refuse(`账户“${account.name}”已删除，不能再使用`)
}

/**
 * The sum of all payments and transfers of an account, or of those until the end of `day`. `counts` may leave out some
 * of that day.
 */
function netChange(w: Records, account: Account, day?: string, counts = (date: string, _: Doc) => date <= day!) {
  const { id } = account
  const transfers = (side: 'from' | 'to') =>
    transfersOf(w, account, side).filter((transfer) => !day || counts(transfer.financeTime, transfer))
  const lastMonth = day?.slice(0, 7)
  return round(
    sum([
      ...w
        .fold('Payment', 'fkAccountId', id, monthlyFlows)
        .filter(({ month }) => !lastMonth || month <= lastMonth)
        .map(({ month, payments, total }) =>
          month === lastMonth ? netFlow(payments.filter((one) => counts(one.cashDate!, one))) : total,
        ),
      ...transfers('to').map(({ amount }) => amount),
      ...transfers('from').map(({ transferAmount }) => decimal(transferAmount).neg().toFixed()),
    ]),
  )
}

export const comparisonDay = ({ reconcileDate }: Record<string, any>): string => reconcileDate.slice(0, 10)

/** The comparison that sets an account's opening balance: the last one of the first day with any. */
function lastOfFirstDay(comparisons: readonly Comparison[]): Comparison | undefined {
  const first = comparisons.map(comparisonDay).sort()[0]
  return comparisons.findLast((one) => comparisonDay(one) === first)
}
const firstComparison = (w: Records, { id }: Account) => w.fold('RentReconcile', 'fkAccountId', id, lastOfFirstDay)

/** Whether an account's balance is unknown: it has no stored opening balance, and was never compared with its bank. */
export const neverCompared = (w: Records, account: Account) => !isGiven(account.opening) && !firstComparison(w, account)

/** Whether a comparison sets the account's opening balance; without `comparison`, whether the next one will. */
export function setsOpening(w: Records, account: Account, comparison?: Comparison) {
  if (isGiven(account.opening)) return false
  const first = firstComparison(w, account)
  return !first || (comparison ? comparison.id === first.id : comparisonDay(first) === w.today)
}

/** The fields of a transfer that people correct. */
const traitsOf = ({ fromFkAccountId, toFkAccountId, financeTime, transferAmount }: Doc) => [
  fromFkAccountId,
  toFkAccountId,
  financeTime.slice(0, 10),
  Number(transferAmount),
]

/**
 * Returns a filter for the money that was in the books at the moment of a comparison: all of the days before, whenever
 * it was entered, and what had been booked on that day so far. Money that was refused or deleted since and is booked
 * again isn't new. It goes by the order of ids, since clocks of phones differ.
 */
function bookedBefore(w: Records, comparison: Comparison) {
  const today = comparisonDay(comparison)
  const keepsBooked = ({ desk, status }: Doc) => (desk === 'book' || desk === 'review') && status === 3
  /** Whether a payment was booked at that moment, and not refused before. Undefined for those booked by themselves. */
  const wasBooked = (id: unknown) => {
    const decisions = w.by('Decision', 'paymentId', id)
    const last = decisions.findLast((one) => one.id < comparison.id)
    return decisions.some(keepsBooked) ? Boolean(last && keepsBooked(last)) : undefined
  }
  const deletions = (since: boolean) =>
    w.by('Log', 'topic', 'flow').filter(({ id }) => (since ? id > comparison.id : id < comparison.id))
  /** Whether a payment was entered in place of one deleted since, whose decisions stay with its bill. */
  const replaces = ({ id, billId }: Doc) => {
    const booked = w
      .by('Decision', 'docId', billId)
      .filter(({ desk, createTime }) => desk === 'book' && createTime.startsWith(today))
      .filter(({ paymentId }) => isPaymentGone(w, paymentId) && wasBooked(paymentId))
    if (!booked.length) return false
    const before = new Set(deletions(false).flatMap(({ payments = [] }) => payments))
    const deleted = booked.filter(({ paymentId }) => !before.has(paymentId))
    if (!deleted.length) return false
    const since = w
      .by('Payment', 'billId', billId)
      .filter(({ cashDate, id }) => cashDate && cashDate <= today && id > comparison.id)
    // other parts of the bill may have been paid meanwhile
    const isEqual = ({ planAmount }: Payment) => deleted.some(({ amount }) => amount === planAmount)
    return since
      .sort((a, b) => Number(isEqual(b)) - Number(isEqual(a)))
      .slice(0, new Set(deleted.map(({ paymentId }) => paymentId)).size)
      .some((one) => one.id === id)
  }
  const wasEntered = ({ id, submitted = id }: Doc) => submitted < comparison.id
  /**
   * The transfers that were entered in place of those deleted after the comparison. Each may correct the day, the
   * amount or one of the accounts.
   */
  const enteredAgain = () => {
    const found = new Set<string>()
    for (const { id, transfer: deleted } of deletions(true)) {
      if (!deleted || deleted.financeTime.slice(0, 10) > today || !wasEntered(deleted)) continue
      const traits = traitsOf(deleted)
      const differences = (other: Doc) => traitsOf(other).filter((trait, index) => trait !== traits[index]).length
      const [replacement] = w
        .all('RentTransfer')
        .filter((one) => hasMoved(one) && one.financeTime.slice(0, 10) <= today && !found.has(one.id))
        .filter((one) => (one.submitted ?? one.id) > id && differences(one) < 2)
        .sort((a, b) => differences(a) - differences(b))
      if (replacement) found.add(replacement.id)
    }
    return found
  }
  let repeated: Set<string> | undefined
  const repeats = ({ id }: Doc) => (repeated ??= enteredAgain()).has(id)
  return (day: string, change: Doc) =>
    day < today ||
    (day === today &&
      ((wasBooked(change.id) ?? wasEntered(change)) || (change.financeTime ? repeats(change) : replaces(change))))
}

/** The sum of all payments and transfers that were in the books at the moment of a comparison. */
const netChangeBefore = (w: Records, account: Account, comparison: Comparison) =>
  netChange(w, account, comparisonDay(comparison), bookedBefore(w, comparison))

/**
 * The opening balance of an account: the stored one, or else the one that follows from the first comparison with its
 * bank. Until that, money that went to another team with its bills still counts.
 */
export function openingBalance(w: Records, account: Account): number {
  if (isGiven(account.opening)) return account.opening!
  const first = firstComparison(w, account)
  return first ? minus(first.surplusBank, netChangeBefore(w, account, first)) : (account.carried ?? 0)
}

/** The balance of an account today or at the end of `day`: its opening balance and all payments and transfers since. */
export const balance = (w: Records, account: Account, day?: string) =>
  sum([openingBalance(w, account), netChange(w, account, day)])

/**
 * The balance in the books at the moment of a comparison. If money of that day was entered later, and with it the books
 * agree with the bank, it counts.
 */
export function balanceInBooks(w: Records, account: Account, comparison: Comparison) {
  const evening = balance(w, account, comparisonDay(comparison))
  if (evening === comparison.surplusBank) return evening
  return sum([openingBalance(w, account), netChangeBefore(w, account, comparison)])
}
