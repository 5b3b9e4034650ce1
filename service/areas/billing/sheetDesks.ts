import { leaseApi } from '../../../src/api/leaseApi'
import { minus, sum } from '../../../src/utils/money'
import { given, page } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { aboutOf, decide, refuseHandled, states } from '../../model/approvals'
import { decisionOf, idsOf } from '../../model/desks'
import { rowOf } from '../../model/menu'
import { move, type Stage } from '../../model/payments'
import { documentsOf, queue, sheetsOf, type Rows, type Waiting } from '../../model/pending'
import { decides, handlesBills, may } from '../../model/people'
import { seenOf } from '../../model/seen'
import type { Sheet } from '../../model/stored'
import { adjustLine, linesOf } from '../../model/sheets'
import { gather, listPayable } from './gathering'
import { menu } from './menu'
import { firstAmount, lineRow, ofKind, selectSheets, sent, sheetRow } from './sheetRows'

type Body = Record<string, any>
type Decision = ReturnType<typeof decisionOf>

/** Agreed sheets: first those with lines to submit, then the others. */
function agreed(w: World): Waiting[] {
  const open = new Set(sheetsOf('held')(w).map(({ doc }) => doc.id))
  return w.by('RentCollect', 'status', states.agreed).map((doc) => ({
    ...aboutOf(w, doc.id),
    doc,
    kind: 'RentCollect',
    payments: [],
    since: `${open.has(doc.id) ? 1 : 0}${doc.createTime}`,
  }))
}

/** The queues of sheets, by the codes of the pages. 0 means all agreed sheets. */
const places = {
  0: agreed,
  50: documentsOf('RentCollect'),
  60: sheetsOf('held'),
  65: sheetsOf('audit'),
  70: sheetsOf('book'),
}

const linesAt = (w: World, stage: Stage, sheetId: string) =>
  linesOf(w, sheetId).flatMap((line) => (line.stage === stage ? line.id : []))

/** Refuses sheets that have left a stage. Called before the approver's amounts may remove the last lines there. */
function checkWaiting(w: World, stage: Stage, sheetIds: unknown[]) {
  const gone = sheetIds.filter((id) => !linesAt(w, stage, String(id)).length)
  if (gone.length) refuseHandled(w, gone)
}

const mayPutForward = (w: World) => may(w, '发起支付')

/** Moves lines of an agreed sheet one step forward, or removes them from it. */
function step(w: World, stage: Stage, sheetId: unknown, decision: Decision, ids?: unknown[]) {
  const { id, status } = w.need('RentCollect', sheetId)
  const lines = linesAt(w, stage, id)
  if (status !== states.agreed) refuseHandled(w, [id])
  const gone = (ids ?? []).filter((line) => !lines.includes(String(line)))
  if (gone.length) refuseHandled(w, gone)
  move(w, stage, ids?.map(String) ?? lines, decision)
}

/** Stores the approver's amounts and notes on lines of a sheet, and returns the ids of the remaining lines. */
function adjust(
  w: World,
  sheetId: unknown,
  { agree }: Decision,
  lines: { id: unknown; amount: unknown; memo?: string }[],
) {
  for (const { id, amount, memo } of agree ? lines : []) {
    const line = w.need('Payment', id)
    if (line.sheetId !== sheetId) refuseHandled(w, [id])
    const isOther = given(amount) && Number(amount) !== line.planAmount
    if (!isOther && !memo) continue
    if (isOther) adjustLine(w, id, amount as number)
    const adjusted = { gatheredAmount: firstAmount(line), adjustMemo: memo || line.adjustMemo }
    if (w.get('Payment', id)) w.put('Payment', line.id, adjusted)
  }
  return lines.map(({ id }) => id).filter((id) => w.get('Payment', id))
}

/** Decides on whole sheets, or on one with the amounts of its lines. */
function decideBatch({ operaType, childList = [], ...body }: Body, w: World) {
  const decision = decisionOf(body)
  const ids = given(body.fkCollectId) ? [body.fkCollectId] : idsOf(body)
  if (Number(operaType) === 4) checkWaiting(w, 'audit', ids)
  adjust(
    w,
    body.fkCollectId,
    decision,
    (childList as Body[]).map(({ id, newAmount, memo }) => ({ id, amount: newAmount, memo })),
  )
  for (const id of ids) {
    if (Number(operaType) === 4) step(w, 'audit', id, decision)
    // agreed sheets go on at once, without submitting their lines one by one
    else if (decide(w, 'RentCollect', id, decision).status === states.agreed) step(w, 'held', id, decision)
  }
}

const batchSheets =
  (rows: Rows, more: (row: Waiting) => object = () => ({})) =>
  (query: Body, w: World) =>
    selectSheets(w, rows(w), query)
      .filter(({ doc }) => ofKind(query)(doc as Sheet))
      .map((row) => ({ ...sheetRow(w, row), ...more(row) }))

const operations: Record<number, { list(query: Body, w: World): object[]; save(body: Body, w: World): unknown }> = {
  2: { list: listPayable, save: gather },
  3: { list: batchSheets(places[50]), save: decideBatch },
  4: {
    list: batchSheets(places[65], ({ payments }) => ({ amount: sum(payments.map(firstAmount)) })),
    save: decideBatch,
  },
}
const codes = { operaType: Object.keys(operations) }
const save = when(codes, (body, w) => operations[body.operaType]!.save(body, w))
/** whole lists, each under a name with its `dataType` */
const list = when(codes, (query, w) => ({ [`data${query.dataType}`]: operations[query.operaType]!.list(query, w) }))

/** Decides on sheets, each with some or all of its lines. With `stage`, all of a sheet's lines there move on. */
const decideEach =
  (one: (w: World, sheetId: unknown, decision: Decision, lines: unknown[]) => unknown, stage?: Stage) =>
  (body: Body, w: World) => {
    const sheets: Body[] = body.collectList ?? []
    if (!sheets.length) refuse('请至少选择一项')
    const ids = sheets.map(({ collectId }) => collectId)
    if (stage) checkWaiting(w, stage, ids)
    const decision = decisionOf(body)
    for (const { collectId, itemList = [] } of sheets) {
      const lines = (itemList as Body[]).map(({ billId, auditAmount }) => ({ id: billId, amount: auditAmount }))
      one(w, collectId, decision, adjust(w, collectId, decision, lines))
    }
  }

const lines = ({ fkCollectId, operaType, ...query }: Body, w: World, stages: Stage[]) => {
  const { id, status } = w.need('RentCollect', fkCollectId)
  const all = linesOf(w, id)
  const waiting = stages.map((stage) => all.filter((line) => line.stage === stage)).find((some) => some.length)
  const stage = waiting?.[0]!.stage
  // lines of an agreed sheet are submitted one by one; all other decisions are about the whole sheet
  const whole = (stage !== 'held' || status !== states.agreed) && seenOf(w, id, stage)
  return page(
    waiting ?? all,
    query,
    (line) => ({ ...lineRow(w, line, operaType), seen: whole || seenOf(w, line.id) }),
    ({ planAmount: amount }) => ({ amount, direction: 2 }),
  )
}

serveTo(handlesBills, leaseApi, {
  getPageListBatchOperaData: list,
  getPageListBatchCollectData: list,
  saveBatchSubmit: save,
  saveBatchCollect: save,
  saveSingleSubmit: save,
  saveSingleCollect: save,
})
serveTo(decides, leaseApi, {
  getPageListAuditCollect({ queryType, ...query }, w) {
    const rows = places[Number(queryType || 0) as keyof typeof places] ?? refuse('暂不支持该操作')
    return page(
      selectSheets(w, rows(w), query),
      query,
      (row) => sheetRow(w, row),
      (row) => ({ ...row, amount: minus(row.amount, sent(w, row)) }),
    )
  },
  getPageListRentCollectBill: (query, w) => lines(query, w, ['held']),
  getPageListRentCollectBillPay: (query, w) => lines(query, w, ['audit', 'book']),
  saveBatchBillAuditCollect: decideEach((w, id, decision) => decide(w, 'RentCollect', id, decision)),
  saveBatchBillAuditCollectLast: decideEach((w, id, decision, ids) =>
    mayPutForward(w) ? step(w, 'held', id, decision, ids) : refuse('您没有处理该单据的权限'),
  ),
  saveBatchPayAuditCollect: decideEach((w, id, decision) => step(w, 'audit', id, decision), 'audit'),
  saveBatchPayAuditCollectFlow: decideEach((w, id, decision) => step(w, 'book', id, decision), 'book'),
})

queue({ step: 'audit', at: rowOf(menu, '汇总单审核'), rows: places[50] })
queue({
  step: 'audit',
  at: { ...rowOf(menu, '发起支付'), wxUrl: `${rowOf(menu, '发起支付').wxUrl}?queryType=60` },
  rows: (w) => (mayPutForward(w) ? places[60](w) : []),
})
queue({ step: 'audit', at: rowOf(menu, '汇总支付审核'), rows: places[65] })
for (const [name, type] of [
  ['押金记账', 1],
  ['租金记账', 2],
  ['物业费记账', 3],
  ['结算单记账', 4],
] as const)
  queue({ step: 'book', at: rowOf(menu, name), rows: sheetsOf('book', ({ billType }) => billType === type) })
