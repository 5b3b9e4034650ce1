/*
 * Runs the desks on which sheets of bills are approved, put forward, audited and booked. A sheet
 * is decided as a document first; after that its lines move through the payment stages 'held',
 * 'audit' and 'book'. Requests first have their sheets checked where a stage is given, then the
 * approver's amounts are stored, and only then is the decision made, because changed amounts can
 * remove lines. The same queues feed the lists, the batch operations and the entries declared at
 * the end.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { minus, sum } from '../../../src/utils/money'
import { isGiven, page } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { decideDocument } from '../../model/approvals'
import { chosenIds, decisionOf } from '../../model/desks'
import { approvalStates, refuseHandled, summaryOf } from '../../model/documents'
import { rowOf } from '../../model/menu'
import { decidePayments, type Stage } from '../../model/payments'
import { pendingDocuments, pendingSheets, declareQueue, type PendingItem, type Rows } from '../../model/pending'
import { decides, handlesBills, may } from '../../model/people'
import { seenOf } from '../../model/seen'
import { adjustLine, sheetLines } from '../../model/sheets'
import type { Sheet } from '../../model/stored'
import { gatherBills, listGatherable } from './gathering'
import { menu } from './menu'
import { isOfKind, lineRow, originalAmount, paidTotal, selectSheets, sheetRow } from './sheetRows'

type Body = Record<string, any>
type Decision = ReturnType<typeof decisionOf>

/** Agreed sheets: first those with lines to submit, then the others. */
function agreedSheets(w: World): PendingItem[] {
  // A sheet with lines at 'held' gets the prefix 1, the others 0. The prefix outweighs the
  // creation time when `since` is compared as text.
  const open = new Set(pendingSheets('held')(w).map(({ doc }) => doc.id))
  return w.by('RentCollect', 'status', approvalStates.agreed).map((doc) => ({
    ...summaryOf(w, doc.id),
    doc,
    kind: 'RentCollect',
    payments: [],
    since: `${open.has(doc.id) ? 1 : 0}${doc.createTime}`,
  }))
}

/** The queues of sheets, by the codes of the pages. 0 means all agreed sheets. */
const sheetQueues = {
  0: agreedSheets,
  50: pendingDocuments('RentCollect'),
  60: pendingSheets('held'),
  65: pendingSheets('audit'),
  70: pendingSheets('book'),
}

/**
 * An empty result means that nothing of the sheet waits at this stage, which `checkWaiting` takes
 * as already handled.
 */
const lineIdsAt = (w: World, stage: Stage, sheetId: string) =>
  sheetLines(w, sheetId).flatMap((line) => (line.stage === stage ? line.id : []))

/** Refuses sheets that have left a stage. Called before the approver's amounts may remove the last lines there. */
function checkWaiting(w: World, stage: Stage, sheetIds: unknown[]) {
  // Collects the ids of all such sheets before refusing, so that the answer can name them
  // together.
  const gone = sheetIds.filter((id) => !lineIdsAt(w, stage, String(id)).length)
  if (gone.length) refuseHandled(w, gone)
}

/**
 * Used for both the queue and the endpoint, so that whoever can't put lines forward doesn't see
 * them waiting either.
 */
const mayPutForward = (w: World) => may(w, '发起支付')

/** Moves lines of an agreed sheet one step forward, or removes them from it. */
function decideLines(w: World, stage: Stage, sheetId: unknown, decision: Decision, ids?: unknown[]) {
  const { id, status } = w.need('RentCollect', sheetId)
  const lines = lineIdsAt(w, stage, id)
  if (status !== approvalStates.agreed) refuseHandled(w, [id])
  // One line that has left the stage stops the decision for the whole sheet, before any payment is
  // touched.
  const gone = (ids ?? []).filter((line) => !lines.includes(String(line)))
  if (gone.length) refuseHandled(w, gone)
  // Without `ids`, the decision covers the lines of the sheet that stand at this stage, and no
  // others.
  decidePayments(w, stage, ids?.map(String) ?? lines, decision)
}

/** Stores the approver's amounts and notes on lines of a sheet, and returns the ids of the remaining lines. */
function adjustLines(
  w: World,
  sheetId: unknown,
  { agree }: Decision,
  lines: { id: unknown; amount: unknown; memo?: string }[],
) {
  // Amounts and notes count only with an agreement; a refusal leaves the lines as they were.
  for (const { id, amount, memo } of agree ? lines : []) {
    const line = w.need('Payment', id)
    // Keeps a request for one sheet from changing lines of another.
    if (line.sheetId !== sheetId) refuseHandled(w, [id])
    // The amount may come as text, so it is compared as a number: for a planned 500, "500" changes
    // nothing and "450" does.
    const isOther = isGiven(amount) && Number(amount) !== line.planAmount
    if (!isOther && !memo) continue
    if (isOther) adjustLine(w, id, amount as number)
    // Keeps the amount from before the change beside the new one. An empty note doesn't erase an
    // earlier one.
    const adjusted = { gatheredAmount: originalAmount(line), adjustMemo: memo || line.adjustMemo }
    // `adjustLine` may have removed the line, and then there is nothing left to store the note on.
    if (w.get('Payment', id)) w.put('Payment', line.id, adjusted)
  }
  // Leaves out removed lines, as `decideLines` would refuse the sheet over ids it can't find.
  return lines.map(({ id }) => id).filter((id) => w.get('Payment', id))
}

/** Decides on whole sheets, or on one with the amounts of its lines. */
function decideBatch({ operaType, childList = [], ...body }: Body, w: World) {
  const decision = decisionOf(body)
  // A request with `fkCollectId` concerns that one sheet; otherwise the chosen ids count.
  const ids = isGiven(body.fkCollectId) ? [body.fkCollectId] : chosenIds(body)
  if (Number(operaType) === 4) checkWaiting(w, 'audit', ids)
  adjustLines(
    w,
    body.fkCollectId,
    decision,
    (childList as Body[]).map(({ id, newAmount, memo }) => ({ id, amount: newAmount, memo })),
  )
  for (const id of ids) {
    // Code 4 is the audit of payments, so the document itself was agreed before and only its lines
    // are decided.
    if (Number(operaType) === 4) decideLines(w, 'audit', id, decision)
    // agreed sheets go on at once, without submitting their lines one by one
    else if (decideDocument(w, 'RentCollect', id, decision).status === approvalStates.agreed)
      decideLines(w, 'held', id, decision)
  }
}

/**
 * `more` is spread last, so its fields replace those of `sheetRow`. Code 4 uses this to show the
 * sum of the original amounts.
 */
const batchSheets =
  (rows: Rows, more: (row: PendingItem) => object = () => ({})) =>
  (query: Body, w: World) =>
    selectSheets(w, rows(w), query)
      .filter(({ doc }) => isOfKind(query)(doc as Sheet))
      .map((row) => ({ ...sheetRow(w, row), ...more(row) }))

const operations: Record<number, { list(query: Body, w: World): object[]; save(body: Body, w: World): unknown }> = {
  // 批量汇总
  2: { list: listGatherable, save: gatherBills },
  // 汇总审核
  3: { list: batchSheets(sheetQueues[50]), save: decideBatch },
  // 汇总付款审核
  4: {
    list: batchSheets(sheetQueues[65], ({ payments }) => ({ amount: sum(payments.map(originalAmount)) })),
    save: decideBatch,
  },
}
/**
 * Derived from the table, so a new operation is accepted as soon as it has an entry. The lookups
 * below rely on the code being one of these keys.
 */
const codes = { operaType: Object.keys(operations) }
const saveBatch = when(codes, (body, w) => operations[body.operaType]!.save(body, w))
/** whole lists, each under a name with its `dataType` */
const listBatch = when(codes, (query, w) => ({
  [`data${query.dataType}`]: operations[query.operaType]!.list(query, w),
}))

/** Decides on sheets, each with some or all of its lines. With `stage`, all of a sheet's lines there move on. */
const decideEach =
  (one: (w: World, sheetId: unknown, decision: Decision, lines: unknown[]) => unknown, stage?: Stage) =>
  (body: Body, w: World) => {
    const sheets: Body[] = body.collectList ?? []
    if (!sheets.length) refuse('请至少选择一项')
    const ids = sheets.map(({ collectId }) => collectId)
    // Checks every sheet before the first is changed, so one that has moved on stops the request
    // early.
    if (stage) checkWaiting(w, stage, ids)
    const decision = decisionOf(body)
    for (const { collectId, itemList = [] } of sheets) {
      const lines = (itemList as Body[]).map(({ billId, auditAmount }) => ({ id: billId, amount: auditAmount }))
      // `adjustLines` is evaluated first, as an argument, so `one` already sees the new amounts.
      // It also receives the remaining ids, which matter to the step that submits single lines.
      one(w, collectId, decision, adjustLines(w, collectId, decision, lines))
    }
  }

const listLines = ({ fkCollectId, operaType, ...query }: Body, w: World, stages: Stage[]) => {
  const { id, status } = w.need('RentCollect', fkCollectId)
  const all = sheetLines(w, id)
  // Takes the first of the given stages that has lines: with two at 'audit' and three at 'book',
  // only the two are listed. If none has lines, the whole sheet is shown.
  const waiting = stages.map((stage) => all.filter((line) => line.stage === stage)).find((some) => some.length)
  const stage = waiting?.[0]!.stage
  // lines of an agreed sheet are submitted one by one; all other decisions are about the whole sheet
  const whole = (stage !== 'held' || status !== approvalStates.agreed) && seenOf(w, id, stage)
  // For lines submitted one by one, `whole` is false, so each line shows whether it was seen
  // itself.
  return page(
    waiting ?? all,
    query,
    (line) => ({ ...lineRow(w, line, operaType), seen: whole || seenOf(w, line.id) }),
    ({ planAmount: amount }) => ({ amount, direction: 2 }),
  )
}

serveTo(handlesBills, leaseApi, {
  getPageListBatchOperaData: listBatch,
  getPageListBatchCollectData: listBatch,
  saveBatchSubmit: saveBatch,
  saveBatchCollect: saveBatch,
  saveSingleSubmit: saveBatch,
  saveSingleCollect: saveBatch,
})
serveTo(decides, leaseApi, {
  getPageListAuditCollect({ queryType, ...query }, w) {
    // A missing `queryType` means 0, all agreed sheets; a code without a queue is refused.
    const rows = sheetQueues[Number(queryType || 0) as keyof typeof sheetQueues] ?? refuse('暂不支持该操作')
    // The total counts what is still to be paid: a sheet of 1000 with 400 paid adds 600.
    return page(
      selectSheets(w, rows(w), query),
      query,
      (row) => sheetRow(w, row),
      (row) => ({ ...row, amount: minus(row.amount, paidTotal(w, row)) }),
    )
  },
  getPageListRentCollectBill: (query, w) => listLines(query, w, ['held']),
  getPageListRentCollectBillPay: (query, w) => listLines(query, w, ['audit', 'book']),
  saveBatchBillAuditCollect: decideEach((w, id, decision) => decideDocument(w, 'RentCollect', id, decision)),
  saveBatchBillAuditCollectLast: decideEach((w, id, decision, ids) =>
    mayPutForward(w) ? decideLines(w, 'held', id, decision, ids) : refuse('您没有处理该单据的权限'),
  ),
  saveBatchPayAuditCollect: decideEach((w, id, decision) => decideLines(w, 'audit', id, decision), 'audit'),
  saveBatchPayAuditCollectFlow: decideEach((w, id, decision) => decideLines(w, 'book', id, decision), 'book'),
})

declareQueue({ step: 'audit', at: rowOf(menu, '汇总单审核'), rows: sheetQueues[50] })
// The address gets the code of the 'held' queue, so the entry opens on the same sheets that it
// counts.
declareQueue({
  step: 'audit',
  at: { ...rowOf(menu, '发起支付'), wxUrl: `${rowOf(menu, '发起支付').wxUrl}?queryType=60` },
  rows: (w) => (mayPutForward(w) ? sheetQueues[60](w) : []),
})
declareQueue({ step: 'audit', at: rowOf(menu, '汇总支付审核'), rows: sheetQueues[65] })
// Booking has one entry per bill type, so a sheet waiting there appears only under the entry of
// its own type.
for (const [name, type] of [
  ['押金记账', 1],
  ['租金记账', 2],
  ['物业费记账', 3],
  ['结算单记账', 4],
] as const)
  declareQueue({
    step: 'book',
    at: rowOf(menu, name),
    rows: pendingSheets('book', ({ billType }) => billType === type),
  })
