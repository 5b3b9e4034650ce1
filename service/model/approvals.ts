import type { AuditStep } from '../../src/records/auditStep'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { amounts, billOf, hasSecretRemark, paymentsUnder, vouchersOf } from './bills'
import { noteDecision, submissionOf } from './decisionNews'
import {
  approvalEffect,
  approvalStates,
  canBeCorrected,
  documentName,
  documentRules,
  newApproval,
  refuseHandled,
  findSummary,
} from './documents'
import { isAdmin, membersOrSuccessors, worksIn } from './people'
import type { Payment } from './stored'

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
 * none, the administrators. Deputies don't stand in for named members who are away: if a process asks A and then B, and
 * B is A's deputy, B would agree twice. What can't wait is withdrawn, and submitted again after a change of 流程配置.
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

export function submit(w: World, kind: string, id: unknown) {
  const doc = w.need(kind, id)
  if (!canBeCorrected(doc)) refuse('该单据已提交，请勿重复操作')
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
    { docId: doc.id, status: agree ? 3 : 4, memo, amount: amount ?? findSummary(w, doc.id)?.amount },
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
  const paymentSteps = payments
    .filter(({ billId }) => billId !== id)
    .flatMap(({ id: paymentId, billId, sheetId }) =>
      timeline(w, 'paymentId', paymentId)
        .filter(({ curAuditStatus, applicantTag }) => !applicantTag && (curAuditStatus === 3 || sheetId === id))
        .map((step) => ({ step, billId })),
    )
  const refusals = [...own, ...paymentSteps.map(({ step }) => step)].filter(
    ({ curAuditStatus }) => curAuditStatus === 4,
  )
  // the last refusal of a rejected sheet was about all lines that were left; earlier ones name their line
  const isWhole = same(status === approvalStates.rejected ? inOrder(refusals).at(-1) : undefined)
  const named = paymentSteps.map(({ step, billId }) =>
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

export const paymentHistory = (w: World, payment: Payment) => [
  ...timeline(w, 'paymentId', payment.id),
  ...nextPaymentStep(w, payment),
]
