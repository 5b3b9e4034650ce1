import { taskTypes } from '../../src/records/work'
import { fewNames } from '../../src/utils/common'
import { round, sum, type Amount } from '../../src/utils/money'
import { refuse, type World } from '../kernel/world'
import { processes } from './approvals'
import { amounts, billOf, livePayments, updateFreedBills } from './bills'
import { noteDecision } from './decisionNews'
import { approvalStates, canBeCorrected, declareDocuments, documentName, refuseHandled } from './documents'
import { registerPayment } from './payments'
import type { Payment } from './stored'

/**
 * Collective sheets: several owners' bills that are approved and paid as one. The lines are `held` payments from the
 * first draft on, so that no bill is on two sheets. Once the sheet is approved, `decidePayments(w, 'held', …)` submits
 * them.
 */
declareDocuments('RentCollect', {
  process: () => processes.sheet,
  bills: ({ id }, w) => sheetLines(w, id).flatMap(({ billId }) => w.find(billId)?.doc ?? []),
  page: ({ id }) => `/pagesC/bill/propertyBill/detail?id=${id}&optState=1`,
  about: (sheet, w) => ({
    direction: 2,
    companyId: sheet.fkCompanyId,
    person: { type: 0, id: '', name: '' },
    rooms: [],
    name: sheet.name,
    task: sheet.billType === 3 ? taskTypes.property : taskTypes.owner,
    amount: sum(sheetLines(w, sheet.id).map(({ planAmount }) => planAmount)),
    date: sheet.createTime.slice(0, 10),
  }),
  rejected({ id }, w) {
    const lines = w.by('Payment', 'sheetId', id)
    for (const line of lines) w.put('Payment', line.id, { stage: 'returned' })
    updateFreedBills(w, lines)
  },
})

/** the lines of a sheet, without rejected ones */
export const sheetLines = (w: World, sheetId: string) =>
  w.by('Payment', 'sheetId', sheetId).filter(({ stage }) => stage !== 'returned')

/**
 * Whether a payment is on a sheet that isn't submitted. A refused sheet that was saved as a draft stays refused until
 * then.
 */
export const isDrafted = (w: World, { stage, sheetId }: Payment) =>
  stage === 'held' && canBeCorrected(w.get('RentCollect', sheetId) ?? {})

/** Takes a bill off the sheets that haven't paid it yet. Those without other lines are refused, with the reason. */
export function takeOffSheets(w: World, billId: string, memo: string) {
  const lines = livePayments(w, billId).filter(({ sheetId, cashDate }) => sheetId && !cashDate)
  for (const { id } of lines) w.put('Payment', id, { stage: 'returned' })
  updateFreedBills(w, lines)
  for (const docId of new Set(lines.map(({ sheetId }) => sheetId!))) {
    if (sheetLines(w, docId).length) continue
    noteDecision(w, { docId, status: 4, memo })
    w.put('RentCollect', docId, { status: approvalStates.rejected })
  }
}

interface SheetFormLine {
  billId: string
  planAmount: Amount
  memo?: string
  /** vouchers; without them, the bill keeps those that it had on the sheet */
  picPaths?: string
  /** the day of an earlier payment; without one, the bill keeps that of its refused booking, or which it had on the sheet */
  payDate?: string
  /** the payee, if that isn't the owner */
  payeeId?: string
}

/** Refuses a sheet without lines. */
function checkLines(w: World, sheetId: string) {
  if (!sheetLines(w, sheetId).length) refuse('汇总单至少保留一项')
}

/** Removes all lines from a sheet, and returns them as `returned`, since drafts pay nothing. Refuses if it is submitted. */
function emptySheet(w: World, sheetId: unknown) {
  const sheet = w.need('RentCollect', sheetId)
  if (!canBeCorrected(sheet)) refuse('汇总单已提交，请先撤回')
  const former = w.by('Payment', 'sheetId', sheet.id)
  for (const payment of former) w.remove('Payment', payment.id)
  return former.map((payment): Payment => ({ ...payment, stage: 'returned' }))
}

export function deleteSheet(w: World, sheetId: unknown) {
  const former = emptySheet(w, sheetId)
  w.remove('RentCollect', sheetId)
  updateFreedBills(w, former)
}

/**
 * Replaces the lines of a draft. Refuses bills without enough open amount, such as those on another sheet by now, and
 * names them.
 */
export function saveLines(w: World, sheetId: string, lines: SheetFormLine[]) {
  const former = emptySheet(w, sheetId)
  const taken = lines.filter(({ billId, planAmount }) => round(planAmount) > amounts(w, billOf(w, billId)).open)
  if (taken.length)
    refuse(`${fewNames(taken, ({ billId }) => documentName(w, billId))}的金额超过未发起金额，请移除或调整后重试`)
  const before = new Map(former.map((line) => [line.billId, line]))
  for (const { billId, ...line } of lines) {
    const last = before.get(billId)
    const { picPaths = last?.picPaths, payDate = last?.bookedOn || last?.payDate } = line
    if (round(line.planAmount)) registerPayment(w, billId, { ...line, picPaths, payDate, sheetId })
  }
  updateFreedBills(w, former)
  checkLines(w, sheetId)
}

/** Changes the amount of a line during its approval; 0 removes it from the sheet. */
export function adjustLine(w: World, id: unknown, amount: Amount) {
  const payment = w.need('Payment', id)
  const planAmount = round(amount)
  if (!payment.sheetId || !['held', 'audit'].includes(payment.stage)) refuseHandled(w, [id])
  const { open } = amounts(w, billOf(w, payment.billId))
  const more = round(planAmount - payment.planAmount)
  if (planAmount < 0 || more > open) refuse('金额超过未发起金额，请核对')
  if (planAmount) w.put('Payment', payment.id, { planAmount, payAmount: planAmount, closes: more === open })
  else w.remove('Payment', payment.id)
  updateFreedBills(w, [payment])
  checkLines(w, payment.sheetId)
}
