import { addDays } from '../../src/records/term'
import type { Doc } from '../kernel/store'
import { World } from '../kernel/world'
import type { Level } from './approvals'
import { billOf, hidesPerson, isBill, paymentsUnder } from './bills'
import { awaitsCorrection } from './decisions'
import { approvalDocument, approvalStates, billsOfDocument, findSummary, titleOf } from './documents'
import { notify } from './messages'
import { adminsOf, membersOrSuccessors } from './people'

interface DecisionEntry {
  docId: string
  paymentId?: string
  /** on payments: 1 income, 2 expense */
  type?: 1 | 2
  /** 1 submitted, 3 agreed, 4 rejected */
  status: 1 | 3 | 4
  amount?: number
  /** for a booking or its refusal: the day of the payment */
  cashDate?: string
  memo?: string
  /**
   * the desk that decided, by default an approval; `waive` approves nothing, `void` withdraws what was agreed to or
   * registered
   */
  desk?: 'audit' | 'book' | 'review' | 'waive' | 'void'
  /** names what was done, if that is no decision, such as 免收款 */
  did?: string
  /** for a submission: the number of levels that have to agree */
  fkProcessLevel?: number
}

/** the header of messages to submitters */
const resultHeader = '审核结果'
/** the header of messages to submitters about refused payments of wages */
export const refusedWagesHeader = '工资付款'

/** added to the name of a document or bill if a decision was on its payment */
const moneyNames = { 1: '的收款', 2: '的付款' }

/** The text of a notification, such as 林晓完成了您提交的租金账单（罗秀英）的收款. It names the step, since a bill passes several. */
function notificationText(w: World, { status, paymentId, desk = 'audit' }: DecisionEntry, what: string) {
  const verbs = {
    audit: ['同意', '驳回'],
    book: ['完成', '退回'],
    review: ['复核', '复核退回'],
    waive: ['免除'],
    void: ['', paymentId ? '撤回' : '作废'],
  }[desk]
  const money = paymentId ? moneyNames[w.need('Payment', paymentId).type] : ''
  return `${w.member?.name}${verbs[status === 3 ? 0 : 1]}了${what}${money}`
}

/**
 * The submission that a decision on a document or payment answers. One with a `paymentId` only registers that money on
 * the document.
 */
export const submissionOf = (w: World, { docId, paymentId }: Doc | Pick<DecisionEntry, 'docId' | 'paymentId'>) =>
  w.by('Decision', 'docId', docId).findLast(({ status, paymentId: own }) => status === 1 && (!own || own === paymentId))

/** Whether something was refused, and not withdrawn. */
const isRefusal = ({ status, desk }: Doc | DecisionEntry) => status === 4 && desk !== 'void'

/**
 * The members who are told that something was refused: its submitter, or the successors of one who has left, or if there
 * are none, the administrators.
 */
function successorsOrAdmins(w: World, submitter: string): string[] {
  const members = membersOrSuccessors(w, [submitter])
  return members.length || !w.get('EnterpriseEmp', submitter) ? members : adminsOf(w).map(({ id }) => id)
}

/** The world as a member sees it, for messages to them. */
const worldFor = (w: World, id: string) => new World(w.root, w.user, w.get('EnterpriseEmp', id), w.team)

/** Whether one of these bills pays somebody whom the member may not know: wages and dividends are confidential. */
function hasSecretPayee(w: World, bills: readonly string[], memberId: string) {
  const reader = worldFor(w, memberId)
  return bills.some((id) => hidesPerson(billOf(reader, id)))
}

/** The bills of a document, such as the wages on a sheet, which has no payments until it is agreed to. */
function billIdsOf(w: World, about: string) {
  const { doc } = w.find(about) ?? {}
  const ids = doc ? billsOfDocument(w, doc).map(({ id }) => id) : []
  return ids.filter((id) => isBill(w.find(id)!.kind))
}

/**
 * Stores a submission or decision, from which all timelines and approval records are read, and notifies the submitter
 * and the members in `ccIds`, or the successors of those who have left. `about` is the document that the message names,
 * such as the sheet of a line; if it is empty, nobody is notified. The submitter gets no message about a passed review,
 * since the money had moved already.
 */
export function noteDecision(w: World, entry: DecisionEntry, level?: Level, about: string = entry.docId) {
  const submission = submissionOf(w, entry)
  const tell = (id: string, header: string, what: string, secret: boolean) => {
    const answer = notificationText(w, entry, `${what}${titleOf(w, about)}`)
    const message = entry.memo && !secret ? `${answer}：${entry.memo}` : answer
    // a decision on one line has only the line's amount
    const money = about === entry.docId && !secret ? entry.amount : undefined
    notify(w, id, {
      source: 2,
      header,
      message,
      fkBillId: about,
      objPerson: findSummary(w, about)?.person.name,
      money,
    })
  }
  const isNews = entry.status === 4 || (entry.status === 3 && entry.desk !== 'review')
  const askers = !submission
    ? []
    : isRefusal(entry)
      ? successorsOrAdmins(w, submission.empId)
      : membersOrSuccessors(w, [submission.empId])
  const copied = membersOrSuccessors(w, level?.ccIds ?? []).filter((id) => !askers.includes(id))
  const others = (ids: string[]) => (about ? ids.filter((id) => id !== w.member?.id) : [])
  for (const id of others(isNews ? askers : [])) {
    const isTheirs = id === submission!.empId
    const secret = !isTheirs && hasSecretPayee(w, billIdsOf(w, about), id)
    tell(id, resultHeader, `${isTheirs ? '您' : submission!.empName}提交的`, secret)
  }
  for (const id of others(copied)) {
    const paid = entry.paymentId ? paymentsUnder(w, about).map(({ billId }) => billId) : []
    const secret = hasSecretPayee(w, paid, id)
    // about a single wage, the message would name whose it is; about a sheet, its remark may name everybody
    if (!secret || about !== entry.docId) tell(id, '审核抄送', '', secret)
  }
  const told = isRefusal(entry) && { toldIds: askers }
  return w.add('Decision', { ...entry, ...told, empId: w.member?.id, empName: w.member?.name ?? w.user.name })
}

/** The refused document that a decision has left to its submitter, or the bill or group of a refused collection. */
function documentToCorrect(w: World, { docId, paymentId }: Doc): string | undefined {
  const payment = w.get('Payment', paymentId)
  const { kind = '', doc } = w.find(payment?.sheetId || docId) ?? {}
  if (!doc) return
  const bill = isBill(kind) ? billOf(w, doc.id) : undefined
  const approved = approvalDocument(w, bill ?? { doc, masterId: '' })
  if (approved?.doc.status === approvalStates.rejected) return approved.doc.id
  // a refused line of an approved sheet waits like a collection
  if (approved && !payment?.sheetId) return
  if (payment?.stage === 'returned' && awaitsCorrection(w, payment)) return payment.groupId || payment.billId
}

/**
 * The members who were told of a refusal. Those told of a refused payment of wages count only until they delete the
 * message.
 */
function membersTold(w: World, { createTime, toldIds = [] }: Doc, about: string): string[] {
  if (toldIds.length) return toldIds
  const news = w.by('Message', 'fkBillId', about).filter((one) => one.createTime >= createTime)
  return news.filter(({ header }) => [resultHeader, refusedWagesHeader].includes(header)).map(({ toId }) => toId)
}

/**
 * Tells the successors of members who have left, or else the administrators, what was refused and still waits for those
 * members. Everybody is told once. Older refusals are left out, since some were of duplicates.
 */
export function forwardRefusals(w: World) {
  const since = addDays(w.today, -60)
  const seen = new Set<string>()
  const recent = w.by('Decision', 'status', 4).filter((entry) => entry.createTime >= since && isRefusal(entry))
  for (const entry of recent.toReversed()) {
    const about = documentToCorrect(w, entry)
    if (!about) continue
    // the payments of a wage sheet have no submission of their own
    const submission = submissionOf(w, { docId: about }) ?? submissionOf(w, entry)
    const key = `${about} ${submission?.empId}`
    if (!submission || seen.has(key)) continue
    seen.add(key)
    const before = membersTold(w, entry, about)
    const others = successorsOrAdmins(w, submission.empId).filter(
      (id) => id !== submission.empId && !before.includes(id),
    )
    for (const id of others) {
      const reader = worldFor(w, id)
      const money = moneyNames[entry.type as 1 | 2] ?? ''
      const answer = `${submission.empName}提交的${titleOf(reader, about)}${money}已被驳回`
      const message = entry.memo && !hasSecretPayee(w, billIdsOf(w, about), id) ? `${answer}：${entry.memo}` : answer
      const objPerson = findSummary(reader, about)?.person.name
      notify(w, id, { source: 2, header: resultHeader, message, fkBillId: about, objPerson })
    }
    if (others.length) w.put('Decision', entry.id, { toldIds: [...before, ...others] })
  }
}
