import { billTypes } from '../../src/records/billPlan'
import { firstOf } from '../../src/utils/common'
import { minus, showAmount, sum } from '../../src/utils/money'
import { add, edit, given, kind } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { awaitsUser, states } from './approvals'
import { amounts, billOf, payeeOf, type Bill } from './bills'
import { isSamePerson } from './causes'
import { billsOf, links, sides } from './contractBills'
import { logOf, writeLog } from './log'
import { givesAccounts, seesPayees, seesRefunds } from './people'
import type { Contract, Payment } from './stored'
import { paidBefore } from './takenBack'

/** The bank account of a payee. */
export interface PayeeAccount {
  accountName?: string
  bankName?: string
  bankNo?: string
}
export const accountFields = ['accountName', 'bankName', 'bankNo'] as const satisfies (keyof PayeeAccount)[]

/** Clears the account stored with a bill, such as a settlement's after the owner has changed. */
export const noAccount = {
  objPersonAccountMemo: undefined,
  objPersonAccountName: undefined,
  objPersonAccountNo: undefined,
}

/** An account with the field names of bills. */
export const inBill = ({ accountName, bankName, bankNo }: PayeeAccount) => ({
  objPersonAccountMemo: bankName,
  objPersonAccountName: accountName,
  objPersonAccountNo: bankNo,
})

/** The rights to see the payees' accounts on all bills of a kind. Others see those on bills that wait for them. */
const readers = { RentAgreementBill: seesRefunds, RentContractBill: seesPayees }
const readsAccount = (w: World, kind: string, { id }: Pick<Doc, 'id'>) =>
  (readers[kind as keyof typeof readers] ?? seesPayees)(w) || awaitsUser(w, id)
for (const bill of Object.keys(readers))
  kind(bill, { closed: [[...Object.keys(noAccount), 'person'], (w, doc) => readsAccount(w, bill, doc)] })
// answers have the account from the bill, or from `shownAccount`
kind('Payment', { closed: [['person', 'payeeAccount'], () => false] })

/** The account that is stored with a settlement, or with a payment that was under way when the owner changed. */
export function namedAccount({ doc }: Pick<Bill, 'doc'>, payment?: Payment): PayeeAccount | undefined {
  const { objPersonAccountName: accountName, objPersonAccountMemo: bankName, objPersonAccountNo: bankNo } = doc
  return payment?.person?.account ?? (bankNo ? { accountName, bankName, bankNo } : undefined)
}

const payeeRecord = (w: World, bill: Bill, payment?: Payment) =>
  payment?.payeeId ? w.get('RentCompany', payment.payeeId) : w.get('RentOwner', payeeOf(payment, bill).id)

/** A member's account for wages. If there is none its fields are '', so that a booked payment keeps this, too. */
function staffAccount(w: World, { doc }: Bill): PayeeAccount {
  const { accountName = '', accountMemo = '', accountNo = '' } = w.get('EnterpriseEmp', doc.objPersonId) ?? ({} as Doc)
  return { accountName, bankName: accountMemo, bankNo: accountNo }
}

/**
 * A colleague's account for claims and dividends. On their card `accountName` is the bank and `accountMemo` its branch.
 */
function colleagueAccount(w: World, id: unknown): PayeeAccount {
  const { name, accountName, accountMemo, accountNo } = w.get('EnterpriseEmp', id) ?? ({} as Doc)
  const bankName = [accountName, accountMemo].filter(Boolean).join(' ')
  return accountNo ? { accountName: name, bankName, bankNo: accountNo } : {}
}

/** The account on the card of a payee of any kind. */
export function accountOnCard(w: World, id: unknown): PayeeAccount {
  const { kind, doc } = w.find(id) ?? {}
  if (kind === 'EnterpriseEmp') return colleagueAccount(w, id)
  if (kind === 'RentPeople') return { accountName: doc!.accountName, bankName: doc!.accountMemo, bankNo: doc!.account }
  return { accountName: doc?.accountName, bankName: doc?.bankName, bankNo: doc?.bankNo }
}

/**
 * The account to which a payment on a bill goes: the payee's, by their current record. Booked payments keep the one to
 * which they went.
 */
export function payeeAccount(w: World, bill: Bill, payment?: Payment): PayeeAccount {
  const kept = payment?.payeeAccount
  if (bill.kind === 'RentWageBillEmp') return kept?.bankNo === undefined ? staffAccount(w, bill) : kept
  const named = kept ?? namedAccount(bill, payment)
  if (named) return named
  if (bill.doc.claimedAt || bill.doc.dividendId) return accountOnCard(w, bill.doc.objPersonId)
  const payee = payeeRecord(w, bill, payment)
  return { accountName: payee?.accountName, bankName: payee?.bankName, bankNo: payee?.bankNo }
}

/** Like `payeeAccount`, but with `null` in each field if the user may not read it. */
export const shownAccount = (w: World, bill: Bill, payment?: Payment) =>
  readsAccount(w, bill.kind, bill.doc)
    ? payeeAccount(w, bill, payment)
    : { accountName: null, bankName: null, bankNo: null }

/**
 * The payment whose account a bill shows: the one under way to its current payee, or the last one if nothing is open.
 * Undefined if the open amount goes to the payee's current account.
 */
export function paymentShown(w: World, bill: Bill): Payment | undefined {
  const theirs = w
    .by('Payment', 'billId', bill.doc.id)
    .filter((one) => one.stage !== 'returned' && payeeOf(one, bill).id === bill.person.id)
  return theirs.find(({ cashDate }) => !cashDate) ?? (amounts(w, bill).open > 0 ? undefined : theirs.at(-1))
}

const inWords = (payee: Doc) => accountFields.flatMap((field) => payee[field] || []).join(' ') || '未填写'

/**
 * Adds a payee. Without the right to enter accounts, a number is refused, and the account's name is dropped, since
 * forms fill it in by themselves.
 */
export const addPayee =
  (kind: string) =>
  (body: Record<string, any>, w: World): Doc => {
    if (givesAccounts(w)) return add(kind)(body, w)
    if (given(body.bankNo) || given(body.account)) refuse('您没有登记收款账户的权限')
    return add(kind)({ ...body, accountName: undefined, bankName: undefined, accountMemo: undefined }, w)
  }

/** Changes a payee's record. Changing the account needs a right of its own, and is logged. */
export const editPayee =
  (kind: string, mayChange: (w: World) => boolean) =>
  (body: Record<string, any>, w: World): Doc => {
    const before = inWords(w.own(kind, body.id))
    const payee = edit(kind)(body, w)
    const after = inWords(w.need(kind, payee.id)) // from the record, since `payee` lacks what the user may not see
    if (after === before) return payee
    if (!mayChange(w)) refuse('您没有修改收款账户的权限')
    writeLog(w, 'payee', `账户由“${before}”改为“${after}”`, payee.id, { before })
    return payee
  }

export const accountChanges = (w: World, id: string) => logOf(w, 'payee', id)

/** The decisions by which a payment was approved or booked, the first one first. */
function agreements(w: World, billId: string, payment?: Payment): Doc[] {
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
  return asked && asked.status !== states.agreed && !(asked.status === states.pending && asked.curAuditLevel > 1)
}

/** The account that a bill names, or its loan. */
function writtenAccount(w: World, bill: Bill, payment?: Payment) {
  const loan = w.get('RentLend', bill.masterId)
  return namedAccount(loan ? { doc: loan } : bill, payment)
}

/**
 * A warning for members who pay: the payee's account has changed since the payment was first approved, or the bill
 * names an account that was replaced on the payee's card.
 */
function accountChanged(w: World, bill: Bill, payment?: Payment): string {
  if (bill.direction !== 2 || payment?.cashDate) return ''
  const payee = w.find(payment?.payeeId || payeeOf(payment, bill).id)?.doc
  const changes = payee ? accountChanges(w, payee.id) : []
  const [last] = changes
  if (!payee || !last || !readsAccount(w, bill.kind, bill.doc)) return ''
  const agreed = agreements(w, bill.doc.id, payment)
  // without an approval, the registration counts, since its author confirmed the account
  const since = agreed[0]?.id ?? (payment?.stage === 'book' ? payment.id : undefined)
  const first = since && changes.findLast(({ id }) => id > since)
  const named = writtenAccount(w, bill, payment)?.bankNo
  const isOutdated = named
    ? payee.bankNo !== named && changes.some(({ before }) => ` ${before}`.endsWith(` ${named}`))
    : bill.kind === 'RentContractBill' && first && first.before !== inWords(payee)
  if (!isOutdated) return ''
  const approval = isUnapproved(w, bill, payment) ? undefined : agreed.findLast(({ desk }) => desk !== 'book')
  const when = approval && last.id > approval.id ? '在审核后' : ''
  return `${payee.name}的收款账户${when}有变更，请核实：${last.createTime.slice(0, 16)}，${last.createName}将${last.notes}`
}

type Due = readonly [bill: Bill, payment?: Payment]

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
  const isNext = (next: Contract) => next.id > leaseId && isSamePerson(w, next, lease)
  const next = links.flatMap((link) => w.by(kind, link, leaseId)).filter(isNext)
  return next.flatMap(({ id }) => {
    const deposits = leaseBills(w, id).filter(({ doc }) => doc.type === billTypes.deposit)
    const owed = deposits.map((bill): Owed => [bill.doc.id, amounts(w, bill).open]).filter(([, open]) => open > 0)
    return owed.length ? owed : nextDeposits(w, id)
  })
}

/** One warning for all tenants who get a refund and owe something, with the sum. `owedOn` lists their bills by lease. */
function owing(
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
  const who = firstOf([...names.values()], (name) => name, '位租客', 3)
  // a lease may follow several others
  const owed = new Map(found.flatMap((one) => one.owed))
  return who && text(who, showAmount(sum([...owed.values()])))
}

const newsOn = (w: World, due: readonly Due[]) =>
  [
    ...new Set(due.map((one) => accountChanged(w, ...one))),
    ...paidBefore(w, due),
    owing(w, due, notArrived, (who, amount) => `${who}还有${amount}元未到账，请核实后再付款`),
    owing(w, due, nextDeposits, (who, amount) => `${who}的下一份合约有${amount}元押金未收，可用这笔退款抵扣`),
  ]
    .filter(Boolean)
    .join('。')

/**
 * Warnings for members who pay a bill: the account has changed, the money has left before, or a tenant who gets a refund
 * still owes something.
 */
export const accountNews = (w: World, ...due: Due) => newsOn(w, [due])
/** Like `accountNews`, but for payments that are decided as one. */
export const commonNews = (w: World, payments: readonly Payment[]) =>
  newsOn(
    w,
    payments.map((payment) => [billOf(w, payment.billId), payment]),
  )
