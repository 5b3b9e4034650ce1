import { hasAgreed, type BookingDecision } from '../../src/records/decision'
import { decimal, round } from '../../src/utils/money'
import { isGiven, page, show } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { decideDocument, hasPassedUser } from './approvals'
import { billFilter, billOf, isBill, subjectAlone, type Bill, type BillTraits } from './bills'
import { companyName } from './companies'
import { approvalStates, refuseHandled, summaryOf, type DocumentSummary } from './documents'
import { commonWarning, paymentWarning } from './paymentNews'
import { decidePayments, proposedDays, type Stage } from './payments'
import { matchesText, paymentWork, pendingDocuments, pendingPayments, type PendingItem, type Rows } from './pending'
import { roomNames } from './rooms'
import { seenOf } from './seen'
import { subjectOf } from './subjects'

type Body = Record<string, any>

/** A queue of work. Its list, its counter and its decisions use the same rows. */
export interface Desk {
  rows: Rows
  /** the endpoint that lists it */
  list(query: Body, w: World): unknown
  /** the endpoint that decides on it */
  decide(body: Body, w: World): void
}

/** Reads a decision from any dialog; queues by level send it in `objPayFlow`. */
export function decisionOf({ objPayFlow, ...body }: Body) {
  const { status, memo, cashDate, fkAccountId, picPaths } = { ...objPayFlow, ...body } as BookingDecision
  if (![3, 4].includes(Number(status))) refuse('请选择审核结果')
  return { agree: hasAgreed({ status }), memo, cashDate, fkAccountId, picPaths }
}

export const chosenIds = ({ ids }: Body): string[] => (ids?.length ? ids : refuse('请至少选择一项'))

/** A row of a queue, with all field names that pages use. */
export function workRow(w: World, { doc, kind, payments, direction, person, rooms, name, ...about }: PendingItem) {
  const { companyId, feeItemId, amount, date } = about
  const [payment] = payments
  const single = payment?.billId === doc.id
  const houseNames = roomNames(w, rooms)
  return {
    seen: single ? seenOf(w, payment!.id) : seenOf(w, doc.id, payment?.stage),
    ...(single ? show('Payment', payment!, w) : show(kind, doc, w)),
    // fkOtherBillId, fkNovationBillId, fkAgreementBillId …
    ...(single && { fromBillId: doc.id, [`fk${kind.replace('Rent', '')}Id`]: doc.id }),
    type: direction,
    fkCompanyId: companyId,
    fkCompanyName: companyName(w, companyId),
    objPersonId: person.id,
    objPersonName: person.name,
    fkTenantName: person.name,
    fkOwnerName: person.name,
    fkFeeItemId: feeItemId ?? '',
    fkFeeItemName: subjectOf(w, feeItemId)?.name ?? name,
    fkHousingName: houseNames,
    houseNames,
    billName: name,
    billDate: date,
    flowTime: date,
    payDate: payment?.payDate || date,
    paidOn: proposedDays(w, payments),
    amount,
    accountNews: payment || !isBill(kind) ? commonWarning(w, payments) : paymentWarning(w, billOf(w, doc.id)),
  }
}

/** A payment as a row of a queue, even if it is in none any more. */
export const paymentRow = (w: World, id: unknown) => workRow(w, paymentWork(w, w.need('Payment', id)))

/** The fields to which `groupObjId` refers, by `groupType`. */
const groupFields = { 1: 'feeItemId', 3: 'date' } as const

/**
 * Returns a filter for the work that a row of the hubs has counted. `groupObjId` is a day, or a subject without those
 * below it; all else has a key of its own.
 */
export function workFilter(w: World, query: Body) {
  const wanted = billFilter(w, { inOutType: query.type, ...query })
  const field = isGiven(query.groupObjId) && groupFields[query.groupType as 1 | 3]
  const text = isGiven(query.groupText) && String(query.groupText)
  return (row: BillTraits & { name: string; date: string }) =>
    wanted(row) &&
    (!field || (row[field] ?? subjectAlone('')) === String(query.groupObjId)) &&
    (!text || matchesText(w, row, text))
}

const newestWorkFirst = (a: PendingItem, b: PendingItem) => (a.since + a.doc.id < b.since + b.doc.id ? 1 : -1)

/** The endpoint that lists a queue; `more` adds fields to each row. */
export const deskList =
  (rows: Rows, more: (row: PendingItem, w: World) => object = () => ({})) =>
  (query: Body, w: World) =>
    page(
      rows(w).filter(workFilter(w, query)).sort(newestWorkFirst),
      query,
      (row) => ({ ...workRow(w, row), ...more(row, w), direction: row.direction }),
      (row) => row,
    )

/** The queue in which documents of a kind are approved. Each level may agree to less than was requested. */
export function documentDesk(
  kind: string,
  {
    fits = () => true,
    more,
  }: { fits?: (about: DocumentSummary, doc: Doc) => boolean; more?: (row: PendingItem, w: World) => object } = {},
): Desk {
  const rows = pendingDocuments(kind, fits)
  return {
    rows,
    list: deskList(rows, more),
    decide(body, w) {
      const decision = decisionOf(body)
      const items: Body[] = body.itemList ?? []
      const ids = chosenIds(body)
      const gone = ids.filter((id) => {
        const doc = w.need(kind, id, '单据不存在或已删除')
        return doc.status !== approvalStates.pending || hasPassedUser(w, doc) || !fits(summaryOf(w, id), doc)
      })
      if (gone.length) refuseHandled(w, gone)
      for (const id of ids) {
        const about = summaryOf(w, id)
        const item = decision.agree && items.find(({ billId }) => String(billId) === String(id))
        decideDocument(w, kind, id, { ...decision, amount: item ? agreedAmount(item, about) : undefined })
      }
    },
  }
}

/** The agreed amount, which can't exceed the open one. */
function agreedAmount({ auditAmount }: Body, { amount: open }: DocumentSummary) {
  if (!decimal(auditAmount).gt(0)) refuse('请输入审核金额')
  if (decimal(auditAmount).gt(open)) refuse('审核金额不能超过未审金额')
  return round(auditAmount)
}

/** The queue in which payments on bills of a kind are approved, booked or reviewed. */
export function paymentDesk(
  kind: string,
  stage: Stage,
  { fits = () => true, more }: { fits?: (bill: Bill) => boolean; more?: (row: PendingItem, w: World) => object } = {},
): Desk {
  const rows = pendingPayments(kind, stage, fits)
  return {
    rows,
    list: deskList(rows, more),
    decide: (body, w) =>
      void decidePayments(w, stage, chosenIds(body), decisionOf(body), (bill) => bill.kind === kind && fits(bill)),
  }
}

type Handler = (body: Body, w: World) => unknown

/** Serves several queues by one endpoint, which a code tells apart. Comments beside the codes name their pages. */
export const byCode =
  (key: string, desks: Record<string, Handler>): Handler =>
  (body, w) =>
    (desks[String(body[key] ?? '')] ?? refuse('暂不支持该操作'))(body, w)

/** Queues by level have two steps: payments are approved first if their process wants it, then booked. */
export const twoStepDesk = (approvals: Desk, bookings: Desk) => {
  const desk = ({ submitFlag }: Body) => (Number(submitFlag) ? bookings : approvals)
  return {
    list: (query: Body, w: World) => desk(query).list(query, w),
    decide: (body: Body, w: World) => desk(body).decide(body, w),
  }
}
