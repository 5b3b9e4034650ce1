import { taskTypes, type WorkGroup, type WorkRow, type WorkTask } from '../../src/records/work'
import { groupBy, ensureList } from '../../src/utils/groupBy'
import { round, sum } from '../../src/utils/money'
import type { MenuRow } from '../kernel/areas'
import { isFound, isGiven, searchText } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { cachedForTeam, type World } from '../kernel/world'
import { mayBookSettlements, mayDecide } from './approvals'
import { billOfPayment, subjectAlone, type Bill } from './bills'
import { approvalStates, summaryOf, type DocumentSummary } from './documents'
import { linkTo } from './link'
import { openBills } from './openBills'
import type { Stage } from './payments'
import { sheetLines } from './sheets'
import type { Payment } from './stored'
import { subjectOf } from './subjects'

/** A piece of pending work: a document, or payments that are decided as one. */
export interface PendingItem extends DocumentSummary {
  doc: Doc
  kind: string
  payments: Payment[]
  /** when it reached its current step */
  since: string
}

export type Rows = (w: World) => PendingItem[]

export interface Queue {
  /** the kind of work: approve it, book the money, or review the booking */
  step: 'audit' | 'book' | 'review'
  /** the function whose page handles it */
  at: Pick<MenuRow, 'name' | 'wxUrl'>
  /** the user's pending work in it */
  rows: Rows
}
export interface Work extends PendingItem {
  queue: Queue
}
const queues: Queue[] = []

/**
 * Declares a queue, whose work then appears in all lists, counts and messages of pending work:
 * `declareQueue({ step: 'audit', at: rowOf(menu, '房态审核'), rows: approvalDesk.rows })`
 */
export const declareQueue = (entry: Queue) => void queues.push(entry)

const waitingSince = (w: World, field: 'docId' | 'paymentId', { id, createTime }: Doc): string =>
  w.by('Decision', field, id).at(-1)?.createTime ?? createTime

const documentWork = (w: World, kind: string, doc: Doc): PendingItem => ({
  ...summaryOf(w, doc.id),
  doc,
  kind,
  payments: [],
  since: waitingSince(w, 'docId', doc),
})

/**
 * Documents of a kind that wait for the user's approval. If several pages share a kind, `fits` selects those of one.
 */
export const pendingDocuments =
  (kind: string, fits: (about: DocumentSummary, doc: Doc) => boolean = () => true): Rows =>
  (w) =>
    w
      .by(kind, 'status', approvalStates.pending)
      .filter((doc) => mayDecide(w, doc.levels[doc.curAuditLevel - 1]))
      .map((doc) => documentWork(w, kind, doc))
      .filter((row) => fits(row, row.doc))

/** Approved settlements of a kind with an open amount that the user may pay or receive. */
export const payableSettlements =
  (kind: string): Rows =>
  (w) => {
    const open = openBills(w)
    return w
      .by(kind, 'status', approvalStates.agreed)
      .filter((doc) => open.has(doc))
      .map((doc) => documentWork(w, kind, doc))
      .filter(({ direction, amount }) => amount > 0 && mayBookSettlements(w, direction))
  }

/** A payment as a piece of work, also when it is done. */
export function paymentWork(w: World, payment: Payment, bill = billOfPayment(w, payment)): PendingItem {
  return {
    ...summaryOf(w, bill.doc.id),
    companyId: bill.companyId,
    person: bill.person,
    rooms: bill.rooms,
    amount: payment.payAmount,
    date: payment.cashDate || (!payment.sheetId && payment.payDate) || bill.due,
    doc: bill.doc,
    kind: bill.kind,
    payments: [payment],
    since: waitingSince(w, 'paymentId', payment),
  }
}

const mayDecideAt =
  (w: World, stage: Stage) =>
  ({ levels, level }: Payment) =>
    stage === 'held' || mayDecide(w, levels[level], stage as 'audit')
const paymentsForUser = (w: World, stage: Stage) => w.by('Payment', 'stage', stage).filter(mayDecideAt(w, stage))

/** Cached, since each of the many queues would search all payments. */
const paymentsByKind = cachedForTeam((w, stage: Stage) => {
  const found = new Map<string | undefined, Payment[]>()
  for (const payment of w.by('Payment', 'stage', stage)) ensureList(found, w.find(payment.billId)?.kind).push(payment)
  return found
})

/**
 * Payments on bills of a kind that wait for the user at a stage. If several pages share a kind, `fits` selects those of
 * one.
 */
export const pendingPayments =
  (kind: string, stage: Stage, fits: (bill: Bill) => boolean = () => true): Rows =>
  (w) =>
    (paymentsByKind(w, stage).get(kind) ?? [])
      .filter(mayDecideAt(w, stage))
      // until the money has moved, payments of a sheet or a group are decided as one
      .filter(({ sheetId, groupId }) => stage === 'review' || (!sheetId && !groupId))
      .map((payment) => ({ payment, bill: billOfPayment(w, payment) }))
      .filter(({ bill }) => fits(bill))
      .map(({ payment, bill }) => paymentWork(w, payment, bill))

/** Groups payments that are decided as one, by sheet or group. */
const groupPayments = (payments: Payment[], field: 'sheetId' | 'groupId') =>
  groupBy(
    payments.filter((payment) => payment[field]),
    (payment) => payment[field] as string,
  )

/** Collections over several bills that wait for the user at a stage, one row each. */
export const pendingGroups =
  (stage: 'audit' | 'book'): Rows =>
  (w) =>
    groupPayments(paymentsForUser(w, stage), 'groupId').map((payments) => {
      const doc = w.need('RentCollectGroup', payments[0]!.groupId)
      const amount = sum(payments.map(({ payAmount }) => payAmount))
      const [subject, ...others] = new Set(payments.map((payment) => billOfPayment(w, payment).feeItemId))
      const whole = { name: doc.name, amount, doc, kind: 'RentCollectGroup', payments }
      // no subject if there are several, such as a deposit with the rent
      return { ...paymentWork(w, payments[0]!), ...whole, feeItemId: others.length ? undefined : subject }
    })

/** Sheets with lines that wait for the user at a stage, one row each. Held lines wait to be submitted. */
export const pendingSheets =
  (stage: 'held' | 'audit' | 'book', fits: (sheet: Doc) => boolean = () => true): Rows =>
  (w) =>
    groupPayments(paymentsForUser(w, stage), 'sheetId')
      .map((payments) => ({ payments, doc: w.need('RentCollect', payments[0]!.sheetId) }))
      // a sheet is paid once all its submitted lines are approved
      .filter(({ doc }) => stage !== 'book' || !sheetLines(w, doc.id).some((line) => line.stage === 'audit'))
      .filter(({ doc }) => doc.status === approvalStates.agreed && fits(doc))
      .map(({ payments, doc }) => ({
        ...documentWork(w, 'RentCollect', doc),
        amount: sum(payments.map(({ planAmount }) => planAmount)),
        payments,
      }))

const subjectName = (w: World, { feeItemId, name }: Pick<PendingItem, 'feeItemId' | 'name'>): string =>
  subjectOf(w, feeItemId)?.name ?? name

/** Whether a text is in the person's name or the subject of a piece of work. */
export const matchesText = (w: World, work: Pick<PendingItem, 'person' | 'feeItemId' | 'name'>, text: string) =>
  isFound([work.person.name, subjectName(w, work)], text)

/** All pending work of the user, oldest first. Every list and count of it is made of this. */
export function pendingWork(w: World, query: { step?: Queue['step'] } & Record<string, unknown> = {}): Work[] {
  const text = searchText(query)
  return queues
    .filter(({ step }) => !query.step || step === query.step)
    .flatMap((entry) => entry.rows(w).map((row) => ({ ...row, queue: entry })))
    .filter((work) => !isGiven(query.fkCompanyId) || work.companyId === String(query.fkCompanyId))
    .filter((work) => isFound([work.queue.at.name], text) || matchesText(w, work, text))
    .sort((a, b) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0))
}

const total = (works: Work[]) => round(sum(works.map((work) => work.amount)))

/** One row for each queue with pending work; if `apart` is set, two for a queue that has both income and payments. */
export const byQueue = (works: Work[], apart = false): WorkTask[] =>
  groupBy(works, ({ queue }) => queue).flatMap((all) => {
    const parts = groupBy(all, ({ task }) => apart && task === taskTypes.expense)
    return parts.map((some) => ({
      itemType: some[0]!.task ?? taskTypes.other,
      itemName: some[0]!.queue.at.name,
      staticCount: some.length,
      linkUrl: linkTo(some[0]!.queue.at.wxUrl, parts.length > 1 ? { inOutType: some[0]!.direction } : {}),
    }))
  })

type Grouping = (w: World, work: PendingItem) => { id?: string; name: string; key?: string }
/** by subject (1), counterpart (2) or day (3) */
const groupings: Record<number, Grouping> = {
  1: (w, work) => ({ id: work.feeItemId ?? subjectAlone(''), name: subjectName(w, work), key: 'fkFeeItemId' }),
  2: (_, { person }) => ({ ...person, key: 'objPersonId' }),
  3: (_, { date }) => ({ id: date, name: date }),
}
const groupingOf = (groupType: unknown) => groupings[Number(groupType)] ?? groupings[1]!

/** The link from a row of a summary to its queue, filtered to the work that the row has counted. */
export function rowLink(w: World, work: Work, { groupType, ...query }: Record<string, unknown>) {
  const { id, key } = groupingOf(groupType)(w, work)
  const text = searchText(query)
  return linkTo(work.queue.at.wxUrl, {
    groupType: Number(groupType) || 1,
    groupObjId: id,
    ...(key && { [key]: id }),
    inOutType: work.direction,
    groupText: isFound([work.queue.at.name], text) ? '' : text,
  })
}

/** Sums up work in one of the `groupings`, income and expenses apart. */
export function workSummary(w: World, works: Work[], query: Record<string, unknown>): WorkGroup[] {
  /** Persons without a record, such as the buyer on an invoice, can't be filtered by a link, so they share a row. */
  function nameOf(some: Work[]) {
    const [name = '', ...others] = new Set(
      some.map((work) => groupingOf(query.groupType)(w, work).name).filter(Boolean),
    )
    return others.length ? `${name}等` : name
  }
  const row = (some: Work[]): WorkRow => ({
    groupName: nameOf(some),
    groupMemo: some[0]!.queue.at.name,
    staticCount: some.length,
    staticAmount: total(some),
    linkUrl: rowLink(w, some[0]!, query),
  })
  return ([1, 2] as const)
    .map((direction) => works.filter((work) => work.direction === direction))
    .filter((some) => some.length)
    .map((some) => ({
      groupOne: some[0]!.direction,
      groupOneDesc: some[0]!.direction === 1 ? '收入' : '支出',
      groupOneTotalAmount: total(some),
      groupOneTotalCount: some.length,
      groupOneList: groupBy(some, (work) => rowLink(w, work, query)).map(row),
    }))
}
