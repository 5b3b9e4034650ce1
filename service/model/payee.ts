import { add, edit, isGiven, declareKind } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { awaitsUser } from './approvals'
import { amounts, livePayments, payeeOf, type Bill } from './bills'
import { logOf, writeLog } from './log'
import { addsPayees, seesPayees, seesRefunds } from './people'
import type { Payment } from './stored'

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
export const asBillFields = ({ accountName, bankName, bankNo }: PayeeAccount) => ({
  objPersonAccountMemo: bankName,
  objPersonAccountName: accountName,
  objPersonAccountNo: bankNo,
})

/** The rights to see the payees' accounts on all bills of a kind. Others see those on bills that wait for them. */
const readers = { RentAgreementBill: seesRefunds, RentContractBill: seesPayees }
export const seesPayeeAccount = (w: World, kind: string, { id }: Pick<Doc, 'id'>) =>
  (readers[kind as keyof typeof readers] ?? seesPayees)(w) || awaitsUser(w, id)
for (const bill of Object.keys(readers))
  declareKind(bill, { closed: [[...Object.keys(noAccount), 'person'], (w, doc) => seesPayeeAccount(w, bill, doc)] })
// answers have the account from the bill, or from `maskedAccount`
declareKind('Payment', { closed: [['person', 'payeeAccount'], () => false] })

/** The account that is stored with a settlement, or with a payment that was under way when the owner changed. */
export function storedAccount({ doc }: Pick<Bill, 'doc'>, payment?: Payment): PayeeAccount | undefined {
  const { objPersonAccountName: accountName, objPersonAccountMemo: bankName, objPersonAccountNo: bankNo } = doc
  return payment?.person?.account ?? (bankNo ? { accountName, bankName, bankNo } : undefined)
}

const payeeRecord = (w: World, bill: Bill, payment?: Payment) =>
  payment?.payeeId ? w.get('RentCompany', payment.payeeId) : w.get('RentOwner', payeeOf(payment, bill).id)

/** A member's account for wages. If there is none its fields are '', so that a booked payment keeps this, too. */
function wageAccount(w: World, { doc }: Bill): PayeeAccount {
  const { accountName = '', accountMemo = '', accountNo = '' } = w.get('EnterpriseEmp', doc.objPersonId) ?? ({} as Doc)
  return { accountName, bankName: accountMemo, bankNo: accountNo }
}

/**
 * A colleague's account for claims and dividends. On their card `accountName` is the bank and `accountMemo` its branch.
 */
function memberAccount(w: World, id: unknown): PayeeAccount {
  const { name, accountName, accountMemo, accountNo } = w.get('EnterpriseEmp', id) ?? ({} as Doc)
  const bankName = [accountName, accountMemo].filter(Boolean).join(' ')
  return accountNo ? { accountName: name, bankName, bankNo: accountNo } : {}
}

/** The account on the card of a payee of any kind. */
export function accountOnCard(w: World, id: unknown): PayeeAccount {
  const { kind, doc } = w.find(id) ?? {}
  if (kind === 'EnterpriseEmp') return memberAccount(w, id)
  if (kind === 'RentPeople') return { accountName: doc!.accountName, bankName: doc!.accountMemo, bankNo: doc!.account }
  return { accountName: doc?.accountName, bankName: doc?.bankName, bankNo: doc?.bankNo }
}

/**
 * The account to which a payment on a bill goes: the payee's, by their current record. Booked payments keep the one to
 * which they went.
 */
export function payeeAccount(w: World, bill: Bill, payment?: Payment): PayeeAccount {
  const kept = payment?.payeeAccount
  if (bill.kind === 'RentWageBillEmp') return kept?.bankNo === undefined ? wageAccount(w, bill) : kept
  const named = kept ?? storedAccount(bill, payment)
  if (named) return named
  if (bill.doc.claimedAt || bill.doc.dividendId) return accountOnCard(w, bill.doc.objPersonId)
  const payee = payeeRecord(w, bill, payment)
  return { accountName: payee?.accountName, bankName: payee?.bankName, bankNo: payee?.bankNo }
}

/** Like `payeeAccount`, but with `null` in each field if the user may not read it. */
export const maskedAccount = (w: World, bill: Bill, payment?: Payment) =>
  seesPayeeAccount(w, bill.kind, bill.doc)
    ? payeeAccount(w, bill, payment)
    : { accountName: null, bankName: null, bankNo: null }

/**
 * The payment whose account a bill shows: the one under way to its current payee, or the last one if nothing is open.
 * Undefined if the open amount goes to the payee's current account.
 */
export function paymentShown(w: World, bill: Bill): Payment | undefined {
  const theirs = livePayments(w, bill.doc.id).filter((one) => payeeOf(one, bill).id === bill.person.id)
  return theirs.find(({ cashDate }) => !cashDate) ?? (amounts(w, bill).open > 0 ? undefined : theirs.at(-1))
}

export const accountInWords = (payee: Doc) => accountFields.flatMap((field) => payee[field] || []).join(' ') || '未填写'

/**
 * Adds a payee. Without the right to enter accounts, a number is refused, and the account's name is dropped, since
 * forms fill it in by themselves.
 */
export const addPayee =
  (kind: string) =>
  (body: Record<string, any>, w: World): Doc => {
    if (addsPayees(w)) return add(kind)(body, w)
    if (isGiven(body.bankNo) || isGiven(body.account)) refuse('您没有登记收款账户的权限')
    return add(kind)({ ...body, accountName: undefined, bankName: undefined, accountMemo: undefined }, w)
  }

/** Changes a payee's record. Changing the account needs a right of its own, and is logged. */
export const editPayee =
  (kind: string, mayChange: (w: World) => boolean) =>
  (body: Record<string, any>, w: World): Doc => {
    const before = accountInWords(w.editable(kind, body.id))
    const payee = edit(kind)(body, w)
    const after = accountInWords(w.need(kind, payee.id)) // from the record, since `payee` lacks what the user may not see
    if (after === before) return payee
    if (!mayChange(w)) refuse('您没有修改收款账户的权限')
    writeLog(w, 'payee', `账户由“${before}”改为“${after}”`, payee.id, { before })
    return payee
  }

export const accountChanges = (w: World, id: string) => logOf(w, 'payee', id)
