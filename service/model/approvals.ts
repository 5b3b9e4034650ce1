import type { AuditStep } from '../../src/records/auditStep'
import { addDays } from '../../src/records/term'
import { fewRooms, firstOf } from '../../src/utils/common'
import { show } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, World } from '../kernel/world'
import {
  amounts,
  billOf,
  billRules,
  hasSecretRemark,
  hidesPerson,
  isBill,
  paymentsUnder,
  vouchersOf,
  type BillTraits,
} from './bills'
import { awaitsCorrection } from './decisions'
import { notify } from './messages'
import { adminsOf, isAdmin, membersOrSuccessors, worksIn } from './people'
import { roomNames } from './rooms'
import type { Payment } from './stored'
import { subjectOf } from './subjects'

/** A level of a process. If `empIds` is empty, everybody with a function for this step may decide. */
export interface Level {
  name?: string
  empIds: string[]
  /** members who are notified of the decision */
  ccIds?: string[]
  /** in processes of payments: this level books the money */
  flowFlag?: 1
}

/** All approval processes, which a team can configure. Pages and stored levels refer to them by id. */
export const processes = {
  payment: { id: 102, name: '付款申请', memo: '合约以外的付款，提交后由谁审核' },
  otherIncome: { id: 101, name: '其他收款', memo: '合约以外的收款，提交后由谁审核' },
  decoration: { id: 103, name: '装修账单', memo: '房源装修的费用，提交后由谁审核' },
  sheet: { id: 104, name: '批量汇总单', memo: '业主租金、物业费等合约付款，提交后由谁审核' },
  settlement: { id: 105, name: '退租结算', memo: '合约终止后的结算账单由谁审核' },
  wages: { id: 106, name: '工资账单', memo: '每月的工资单由谁审核' },
  loan: { id: 107, name: '借贷账单', memo: '借出和归还的款项由谁审核' },
  moneyOut: { id: 108, name: '付款流水', memo: '款项付出前由谁审核，由谁付款记账，付款后由谁复核' },
  moneyIn: { id: 109, name: '收款流水', memo: '款项由谁确认收款记账，收款后由谁复核' },
  roomState: { id: 110, name: '房态申请', memo: '房源转租、不续租的申请由谁审核' },
  invoice: { id: 111, name: '开票申请', memo: '发票申请由谁审核' },
}
export type Process = (typeof processes)[keyof typeof processes]

export const moneyProcess = (direction: 1 | 2) => (direction === 1 ? processes.moneyIn : processes.moneyOut)

/** The levels of a process in its newest version. Documents under way keep the levels with which they started. */
export function levelsOf(w: World, process: Process): Level[] {
  const levels: Level[] = w.by('RentProcess', 'processId', process.id).at(-1)?.levels ?? []
  const anyone: Level = { empIds: [] }
  if (process !== processes.moneyOut && process !== processes.moneyIn) return levels.length ? levels : [anyone]
  // one level books the money, and at least one after it reviews that
  const booked = levels.some(({ flowFlag }) => flowFlag) ? levels : [...levels, { ...anyone, flowFlag: 1 as const }]
  return booked.at(-1)!.flowFlag ? [...booked, anyone] : booked
}

/** The group of the menu for each step: members with a function of that group may do it. */
const stepGroups = { audit: '审核', book: '收付款', review: '复核' } as const

/**
 * Whether the user may do a step at this level. Successors stand in for named members who have left, and if there are
 * none, the administrators.
 */
export function mayDecide(w: World, level: Level | undefined, step: keyof typeof stepGroups = 'audit') {
  if (!level || !w.member) return false
  if (!level.empIds.length) return worksIn(w, stepGroups[step])
  if (level.empIds.includes(w.member.id)) return true
  const left = membersOrSuccessors(w, level.empIds)
  return left.length ? left.includes(w.member.id) : Boolean(w.member.adminFlag)
}

/** Whether the user may book the money of an agreed settlement, for which no payment is registered before. */
export const mayBookSettlements = (w: World, direction: 1 | 2) =>
  mayDecide(
    w,
    levelsOf(w, moneyProcess(direction)).find(({ flowFlag }) => flowFlag),
    'book',
  )

/**
 * Whether a bill waits for the user now: to be approved, paid or reviewed, by itself or on a sheet. A part of it may
 * wait to be paid while the rest waits for approval again.
 */
export function awaitsUser(w: World, id: unknown): boolean {
  const { kind = '', doc } = w.find(id) ?? {}
  const asks = (one?: Doc) => one?.status === approvalStates.pending && mayDecide(w, one.levels[one.curAuditLevel - 1])
  const moves = ({ stage, levels, level, sheetId }: Payment) =>
    stage === 'held'
      ? asks(w.get('RentCollect', sheetId))
      : stage !== 'returned' && stage !== 'done' && mayDecide(w, levels[level], stage)
  if (asks(doc) || w.by('Payment', 'billId', id).some(moves)) return true
  if (doc?.status !== approvalStates.agreed || approvalEffect(kind)) return false
  const bill = billOf(w, id)
  return mayBookSettlements(w, bill.direction) && amounts(w, bill).open > 0
}

/** Whether a process, or a document under way, names the user as auditor. */
export const namesUser = (w: World, { levels = [] }: Doc) =>
  (levels as Level[]).some((level) => level.empIds.length > 0 && mayDecide(w, level))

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
  const asked = submissionOf(w, entry)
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
      objPerson: summaryIfAny(w, about)?.person.name,
      money,
    })
  }
  const isNews = entry.status === 4 || (entry.status === 3 && entry.desk !== 'review')
  const askers = !asked
    ? []
    : isRefusal(entry)
      ? successorsOrAdmins(w, asked.empId)
      : membersOrSuccessors(w, [asked.empId])
  const copied = membersOrSuccessors(w, level?.ccIds ?? []).filter((id) => !askers.includes(id))
  const others = (ids: string[]) => (about ? ids.filter((id) => id !== w.member?.id) : [])
  for (const id of others(isNews ? askers : [])) {
    const isTheirs = id === asked!.empId
    const secret = !isTheirs && hasSecretPayee(w, billIdsOf(w, about), id)
    tell(id, resultHeader, `${isTheirs ? '您' : asked!.empName}提交的`, secret)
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
export function passRefusals(w: World) {
  const since = addDays(w.today, -60)
  const seen = new Set<string>()
  const recent = w.by('Decision', 'status', 4).filter((entry) => entry.createTime >= since && isRefusal(entry))
  for (const entry of recent.toReversed()) {
    const about = documentToCorrect(w, entry)
    if (!about) continue
    // the payments of a wage sheet have no submission of their own
    const asked = submissionOf(w, { docId: about }) ?? submissionOf(w, entry)
    const key = `${about} ${asked?.empId}`
    if (!asked || seen.has(key)) continue
    seen.add(key)
    const before = membersTold(w, entry, about)
    const others = successorsOrAdmins(w, asked.empId).filter((id) => id !== asked.empId && !before.includes(id))
    for (const id of others) {
      const reader = worldFor(w, id)
      const money = moneyNames[entry.type as 1 | 2] ?? ''
      const answer = `${asked.empName}提交的${titleOf(reader, about)}${money}已被驳回`
      const message = entry.memo && !hasSecretPayee(w, billIdsOf(w, about), id) ? `${answer}：${entry.memo}` : answer
      const objPerson = summaryIfAny(reader, about)?.person.name
      notify(w, id, { source: 2, header: resultHeader, message, fkBillId: about, objPerson })
    }
    if (others.length) w.put('Decision', entry.id, { toldIds: [...before, ...others] })
  }
}

/** 1 draft → 2 pending → 3 agreed or 4 rejected → 2 again */
export const approvalStates = { draft: 1, pending: 2, agreed: 3, rejected: 4 } as const

/** Whether a document isn't submitted, or was withdrawn or rejected, so that it can be changed. */
export const canBeCorrected = ({ status }: Doc | { status?: unknown }) =>
  status === approvalStates.draft || status === approvalStates.rejected

/** The fields of a document whose approval begins anew, for the whole open amount. */
export const newApproval = { status: approvalStates.pending, curAuditLevel: 1, agreedAmount: undefined }

/** The data of a waiting document that users see and search by. */
export interface DocumentSummary extends BillTraits {
  /** its name if it has no subject */
  name: string
  /** one of `taskTypes` */
  task?: string
  /** the open amount, or the amount that earlier levels have agreed to */
  amount: number
  date: string
}

/** Rules of documents that aren't bills. */
interface DisplayRules {
  about(doc: Doc, w: World): DocumentSummary
  /** the link to its page */
  page(doc: Doc): string
}
interface ApprovalRules {
  process(doc: Doc): Process
  /** the bills that are paid after approval: the document itself, unless it is a sheet of several bills, or of none */
  bills?(doc: Doc, w: World): Doc[]
  /** runs after the last agreement; `amount` may be less than was requested */
  agreed?(doc: Doc, w: World, amount?: number): void
  rejected?(doc: Doc, w: World): void
  /** runs after it was withdrawn and is a draft again */
  withdrawn?(doc: Doc, w: World): void
}
type Rules = ApprovalRules & (DisplayRules | { [rule in keyof DisplayRules]?: undefined })
const documentRules = new Map<string, Rules>()

/** Declares that records of a kind need an approval. */
export const declareDocuments = (kind: string, rules: Rules) => void documentRules.set(kind, rules)

export const approvalEffect = (kind: string) => documentRules.get(kind)?.agreed
export const finishWithdrawal = (w: World, kind: string, doc: Doc) => documentRules.get(kind)?.withdrawn?.(doc, w)

const rulesOf = (w: World, id: unknown) => documentRules.get(w.find(id)?.kind ?? '')

export const billsOfDocument = (w: World, doc: Doc): Doc[] => rulesOf(w, doc.id)?.bills?.(doc, w) ?? [doc]

/** The document whose approval allowed a bill's payment: the bill itself, or the sheet with its line. */
export const approvalDocument = (w: World, { doc, masterId }: { doc: Doc; masterId: string }) =>
  [doc.id, masterId].map((id) => w.find(id)).find((found) => found && documentRules.has(found.kind) && found.doc.levels)

/** The link to the page of a document or bill. */
export function documentLink(w: World, id: unknown): string {
  const { kind = '', doc } = w.find(id) ?? {}
  const page = documentRules.get(kind)?.page ?? (isBill(kind) && billRules(kind).page)
  return doc && page ? page(doc) : ''
}

export function summaryOf(w: World, id: unknown): DocumentSummary {
  const { kind, doc } = w.find(id) ?? refuse('单据不存在或已删除')
  const own = documentRules.get(kind)?.about?.(doc, w)
  if (own) return own
  const bill = billOf(w, id)
  const { direction, companyId, person, feeItemId, rooms, due, task } = bill
  return {
    direction,
    companyId,
    person,
    feeItemId,
    rooms,
    name: doc.billName ?? '',
    task,
    amount: Math.min(amounts(w, bill).open, doc.agreedAmount ?? Infinity),
    date: due,
  }
}

/** The data of a document; undefined if it is no bill and has no `about`. */
function summaryIfAny(w: World, id: unknown) {
  const { kind = '' } = w.find(id) ?? {}
  return documentRules.get(kind)?.about || isBill(kind) ? summaryOf(w, id) : undefined
}

/** The name of a submitted document, the person concerned, and its rooms. */
function nameParts(w: World, id: unknown) {
  const { kind = '', doc } = w.find(id) ?? {}
  const { name = doc && show(kind, doc, w).name, person, rooms = [], feeItemId } = summaryIfAny(w, id) ?? {}
  const what: string = name || subjectOf(w, feeItemId)?.name || '单据'
  return { what, person, rooms: roomNames(w, rooms) }
}

/** 租金账单（罗秀英） */
function titleOf(w: World, id: unknown) {
  const { what, person } = nameParts(w, id)
  return person?.name ? `${what}（${person.name}）` : what
}

/** 梧桐101-罗秀英的租金账单 */
export function documentName(w: World, id: unknown) {
  const { what, person, rooms } = nameParts(w, id)
  // a room application has its room in place of a person
  const whose = [fewRooms(rooms), (person?.id || !rooms) && person?.name].filter(Boolean).join('-')
  return whose ? `${whose}的${what}` : what
}

export const firstDocumentNames = (w: World, ids: readonly unknown[]) =>
  firstOf(ids, (id) => documentName(w, w.get('Payment', id)?.billId ?? id), '项', 3)

/** Refuses a decision on several records, naming those that others have decided meanwhile. */
export function refuseHandled(w: World, ids: readonly unknown[]): never {
  refuse(`${firstDocumentNames(w, ids)}已被处理，请核对后重试`)
}

export function submit(w: World, kind: string, id: unknown) {
  const doc = w.need(kind, id)
  if (doc.status !== approvalStates.draft && doc.status !== approvalStates.rejected)
    refuse('该单据已提交，请勿重复操作')
  const levels = levelsOf(w, documentRules.get(kind)!.process(doc))
  const fkProcessLevel = levels.length
  noteDecision(w, { docId: doc.id, status: 1, fkProcessLevel })
  return w.put(kind, doc.id, { ...newApproval, levels, fkProcessLevel })
}

/** Whether the user submitted a document last, took over from the colleague who did and has left, or is an administrator. */
export function actsAsSubmitter(w: World, { id }: Pick<Doc, 'id'>) {
  const asked = submissionOf(w, { docId: id })
  return isAdmin(w) || (asked && membersOrSuccessors(w, [asked.empId]).includes(w.member?.id ?? ''))
}

/** Whether only others may withdraw, change or delete a document. Drafts that were never submitted belong to everybody. */
export const isOfOthers = (w: World, doc: { id: string; levels?: Level[] }) =>
  Boolean(doc.levels) && !actsAsSubmitter(w, doc)

/** Refuses what only the submitter of a document may do. `doing` names it, such as 修改. */
export function refuseOthers(w: World, doc: { id: string; levels?: Level[] }, doing: string) {
  if (isOfOthers(w, doc)) refuse(`只有提交人或管理员可以${doing}`)
}

/** Whether a document has already passed the user's own level, by a colleague's decision. */
export const hasPassedUser = (w: World, { levels, curAuditLevel }: Doc) =>
  curAuditLevel > 1 && !mayDecide(w, levels[curAuditLevel - 1])

interface DocumentDecision {
  agree: boolean
  memo?: string
  amount?: number
}

/**
 * Carries out the decision of one level. After the last agreement, its effects follow in the same request. If a level
 * agrees to less than was requested, the next one sees that amount.
 */
export function decideDocument(w: World, kind: string, id: unknown, { agree, memo, ...decided }: DocumentDecision) {
  const doc = w.need(kind, id)
  const amount: number | undefined = decided.amount ?? doc.agreedAmount
  if (doc.status !== approvalStates.pending || hasPassedUser(w, doc)) refuseHandled(w, [doc.id])
  const level: Level = doc.levels[doc.curAuditLevel - 1]
  if (!mayDecide(w, level)) refuse('您没有审核该单据的权限')
  noteDecision(
    w,
    { docId: doc.id, status: agree ? 3 : 4, memo, amount: amount ?? summaryIfAny(w, doc.id)?.amount },
    level,
  )
  if (!agree) {
    const rejected = w.put(kind, doc.id, { status: approvalStates.rejected })
    documentRules.get(kind)!.rejected?.(rejected, w)
    return w.get(kind, id) ?? rejected
  }
  if (doc.curAuditLevel < doc.levels.length)
    return w.put(kind, doc.id, { curAuditLevel: doc.curAuditLevel + 1, agreedAmount: amount })
  const agreed = w.put(kind, doc.id, { status: approvalStates.agreed, agreedAmount: undefined })
  documentRules.get(kind)!.agreed?.(agreed, w, amount)
  return w.need(kind, id)
}

/**
 * The next step of a document or payment, with those who can do it: the auditors of the level, or `whoever` if it names
 * nobody.
 */
function nextStep(w: World, { empIds }: Level, whoever: string, waitsFor?: string): AuditStep {
  const names = membersOrSuccessors(w, empIds).map((empId) => w.get('EnterpriseEmp', empId)?.name)
  const curAuditEmpName = names.join('、') || (empIds.length ? '管理员' : whoever)
  return { curAuditTime: '', curAuditStatus: 2, curAuditEmpName, curAuditMemo: '', applicantTag: 0, waitsFor }
}

/** Names of those who do a step if its level names nobody. */
const defaultDeciders = { audit: '有审核权限的同事', book: '有收付款权限的同事', review: '有复核权限的同事' }

/** The next step of a payment. */
function nextPaymentStep(w: World, { type, stage, levels, level }: Payment, whoever = defaultDeciders): AuditStep[] {
  if (stage === 'done' || stage === 'returned') return []
  const waitsFor = { book: type === 1 ? '收款' : '付款', review: '复核' }[stage as string]
  return [nextStep(w, levels[level]!, whoever[stage as keyof typeof defaultDeciders] ?? whoever.audit, waitsFor)]
}

/**
 * The history of a document: all decisions, then the next step of its approval, or of the payments that were agreed on.
 */
export function documentHistory(
  w: World,
  { id, status, levels = [], curAuditLevel }: Doc,
  whoever = defaultDeciders,
): AuditStep[] {
  const payments = paymentsUnder(w, id)
  const steps = [
    ...(status === approvalStates.pending ? [nextStep(w, levels[curAuditLevel - 1], whoever.audit)] : []),
    ...payments
      .filter(({ stage }) => stage === 'audit' || stage === 'book')
      .flatMap((one) => nextPaymentStep(w, one, whoever)),
  ]
  const keys = ['curAuditEmpName', 'waitsFor', 'curAuditTime', 'curAuditStatus', 'curAuditMemo'] as const
  const same = (a?: AuditStep) => (b: AuditStep) => keys.every((key) => a?.[key] === b[key])
  const isFirst = (step: AuditStep, index: number, all: AuditStep[]) => all.findIndex(same(step)) === index
  const time = ({ curAuditTime }: AuditStep) => String(curAuditTime)
  const inOrder = (some: AuditStep[]) => some.sort((a, b) => time(a).localeCompare(time(b)))

  const own = timeline(w, 'docId', id)
  // decisions on the payments of a sheet are stored with its lines
  const moved = payments
    .filter(({ billId }) => billId !== id)
    .flatMap(({ id: paymentId, billId, sheetId }) =>
      timeline(w, 'paymentId', paymentId)
        .filter(({ curAuditStatus, applicantTag }) => !applicantTag && (curAuditStatus === 3 || sheetId === id))
        .map((step) => ({ step, billId })),
    )
  const refusals = [...own, ...moved.map(({ step }) => step)].filter(({ curAuditStatus }) => curAuditStatus === 4)
  // the last refusal of a rejected sheet was about all lines that were left; earlier ones name their line
  const isWhole = same(status === approvalStates.rejected ? inOrder(refusals).at(-1) : undefined)
  const named = moved.map(({ step, billId }) =>
    step.curAuditStatus === 3 || isWhole(step)
      ? step
      : { ...step, curAuditMemo: `${documentName(w, billId)}：${step.curAuditMemo || '付款被退回'}` },
  )
  return [...inOrder([...own, ...named.filter(isFirst)]), ...steps.filter(isFirst)]
}

/** Whether a remark is hidden, since it was also made on payments that the user may not see. */
function hidesRemark(w: World, entry: Doc) {
  const { docId, paymentId, memo, status } = entry
  // whoever submitted a request reads why its payment was refused
  if (!paymentId || !memo || (status === 4 && actsAsSubmitter(w, { id: docId }))) return false
  if (documentRules.has(w.find(docId)?.kind ?? '')) return hasSecretRemark(w, entry)
  // lines of a sheet have no approval of their own; whoever reads their history may see all of them
  const payment = w.get('Payment', paymentId)
  return Boolean(payment?.picPaths) && !vouchersOf(w, payment!).picPaths
}

/** The decisions on a document or payment so far. */
export const timeline = (w: World, field: 'docId' | 'paymentId', id: string): AuditStep[] =>
  w.by('Decision', field, id).map((entry) => ({
    curAuditTime: entry.createTime,
    curAuditStatus: entry.status === 4 ? 4 : 3,
    curAuditEmpName: entry.empName,
    curAuditMemo: hidesRemark(w, entry) ? '' : (entry.memo ?? ''),
    applicantTag: entry.status === 1 ? 1 : 0,
    did: entry.did,
  }))

/** The decisions on a payment, then its next step. */
export const paymentHistory = (w: World, payment: Payment) => [
  ...timeline(w, 'paymentId', payment.id),
  ...nextPaymentStep(w, payment),
]
