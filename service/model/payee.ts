import { add, edit, given, kind } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { payeeOf, type Bill } from './bills'
import { logOf, writeLog } from './log'
import { givesAccounts, seesPayees, seesRefunds } from './people'
import type { Payment } from './stored'

/** Where somebody gets their money. */
export interface PayeeAccount {
  accountName?: string
  bankName?: string
  bankNo?: string
}
export const accountFields = ['accountName', 'bankName', 'bankNo'] as const satisfies (keyof PayeeAccount)[]

/** The one that a settlement names is its counterpart's: whoever buys has another. */
export const noAccount = {
  objPersonAccountMemo: undefined,
  objPersonAccountName: undefined,
  objPersonAccountNo: undefined,
}

/** Who reads on which account money on a contract's bill goes. */
const readers = { RentAgreementBill: seesRefunds, RentContractBill: seesPayees }
for (const [bill, mayRead] of Object.entries(readers))
  kind(bill, { closed: [[...Object.keys(noAccount), 'person'], mayRead] })
// answers have the account from the bill, or from `shownAccount`
kind('Payment', { closed: [['person', 'payeeAccount'], () => false] })

/** A settlement says itself where its money goes, and what was on its way when an owner sold still goes there. */
export function namedAccount({ doc }: Bill, payment?: Payment): PayeeAccount | undefined {
  const { objPersonAccountName: accountName, objPersonAccountMemo: bankName, objPersonAccountNo: bankNo } = doc
  return payment?.person?.account ?? (bankNo ? { accountName, bankName, bankNo } : undefined)
}

const payeeRecord = (w: World, bill: Bill, payment?: Payment) =>
  payment?.payeeId ? w.get('RentCompany', payment.payeeId) : w.get('RentOwner', payeeOf(payment, bill).id)

/** A colleague's own account; an empty one is told from one that was never kept. */
function staffAccount(w: World, { doc }: Bill): PayeeAccount {
  const { accountName = '', accountMemo = '', accountNo = '' } = w.get('EnterpriseEmp', doc.objPersonId) ?? ({} as Doc)
  return { accountName, bankName: accountMemo, bankNo: accountNo }
}

/** The account for what a colleague claims back. On their card `accountName` is the bank and `accountMemo` its branch. */
function claimedTo(w: World, { doc }: Bill): PayeeAccount {
  const { name, accountName, accountMemo, accountNo } = w.get('EnterpriseEmp', doc.objPersonId) ?? ({} as Doc)
  const bankName = [accountName, accountMemo].filter(Boolean).join(' ')
  return accountNo ? { accountName: name, bankName, bankNo: accountNo } : {}
}

/**
 * The account that wages and money on a contract's bill go to: that of whoever gets it, as their record says it now.
 * Money that has moved keeps the one it went to.
 */
export function payeeAccount(w: World, bill: Bill, payment?: Payment): PayeeAccount {
  const kept = payment?.payeeAccount
  if (bill.kind === 'RentWageBillEmp') return kept?.bankNo === undefined ? staffAccount(w, bill) : kept
  const named = kept ?? namedAccount(bill, payment)
  if (named) return named
  if (bill.doc.claimedAt) return claimedTo(w, bill)
  const payee = payeeRecord(w, bill, payment)
  return { accountName: payee?.accountName, bankName: payee?.bankName, bankNo: payee?.bankNo }
}

/** Like `payeeAccount`, but with `null` in each field if the user may not read it. */
export const shownAccount = (w: World, bill: Bill, payment?: Payment) =>
  readers[bill.kind as keyof typeof readers](w)
    ? payeeAccount(w, bill, payment)
    : { accountName: null, bankName: null, bankNo: null }

const inWords = (payee: Doc) => accountFields.flatMap((field) => payee[field] || []).join(' ') || '未填写'

/** Adds somebody who may get money. The name of an account follows that of a company by itself, so only a number was typed. */
export const addPayee =
  (kind: string) =>
  (body: Record<string, any>, w: World): Doc => {
    if (givesAccounts(w)) return add(kind)(body, w)
    if (given(body.bankNo) || given(body.account)) refuse('您没有登记收款账户的权限')
    return add(kind)({ ...body, accountName: undefined, bankName: undefined, accountMemo: undefined }, w)
  }

/** Changes the record of somebody who gets money. Whoever changes their account must be allowed to, and is written down. */
export const editPayee =
  (kind: string, mayChange: (w: World) => boolean) =>
  (body: Record<string, any>, w: World): Doc => {
    const before = inWords(w.own(kind, body.id))
    const payee = edit(kind)(body, w)
    const after = inWords(w.need(kind, payee.id)) // who saves it may not read all
    if (after === before) return payee
    if (!mayChange(w)) refuse('您没有修改收款账户的权限')
    writeLog(w, 'payee', `账户由“${before}”改为“${after}”`, payee.id, { before })
    return payee
  }

export const accountChanges = (w: World, id: string) => logOf(w, 'payee', id)

/** The decision by which money on an owner's bill was first agreed to. Its id tells what came before, and what after. */
function agreement(w: World, billId: string, payment?: Payment): string | undefined {
  const own = w.by('Decision', 'docId', billId).filter(({ paymentId }) => !paymentId || paymentId === payment?.id)
  const sheet = payment?.sheetId ? w.by('Decision', 'docId', payment.sheetId) : []
  const agreed = [...own, ...sheet].filter(({ status }) => status === 3).map(({ id }) => id)
  // where nobody approves it, whoever has asked for it said that it is right
  return agreed.sort()[0] ?? (payment?.stage === 'book' ? payment.id : undefined)
}

/** What whoever pays has to know: money on an owner's bill no longer goes to the account that was agreed to. */
export function accountNews(w: World, bill: Bill, payment?: Payment): string {
  if (bill.kind !== 'RentContractBill' || bill.direction !== 2 || payment?.cashDate || namedAccount(bill, payment))
    return ''
  const payee = seesPayees(w) && payeeRecord(w, bill, payment)
  const changes = payee ? accountChanges(w, payee.id) : []
  const since = changes.length ? agreement(w, bill.doc.id, payment) : undefined
  const later = changes.filter(({ id }) => since && id > since)
  const last = later[0]
  if (!payee || !last || later.at(-1)!.before === inWords(payee)) return ''
  return `${payee.name}的收款账户在审核后有变更，请核实：${last.createTime.slice(0, 16)}，${last.createName}将${last.notes}`
}
