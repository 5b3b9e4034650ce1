/*
 * Turns stored sheets and their payment lines into the rows that billing pages show. The code of a
 * batch page picks a kind, and isOfKind makes a filter for sheets from it; selectSheets narrows
 * and sorts queue entries, sheetRow describes one entry and lineRow one line. An entry's own
 * payments come first: a row counts and sums these, and falls back to the whole sheet if the entry
 * carries none. The functions share the world passed in as w and put nothing into it themselves.
 */
import { billTypes } from '../../../src/records/billPlan'
import { sum } from '../../../src/utils/money'
import { isGiven, show } from '../../kernel/kind'
import { refuse, type World } from '../../kernel/world'
import { amounts, billOf, payeeNow, payeeOf } from '../../model/bills'
import { workFilter } from '../../model/desks'
import { commonWarning, paymentWarning } from '../../model/paymentNews'
import { proposedDay, proposedDays } from '../../model/payments'
import type { PendingItem } from '../../model/pending'
import { roomNames } from '../../model/rooms'
import { seenOf } from '../../model/seen'
import { sheetLines } from '../../model/sheets'
import type { Payment, Sheet } from '../../model/stored'
import { nameWithPeriod } from './duesRows'

type Body = Record<string, any>

export const [ownerType, tenantType] = [5, 6]
const { settlement } = billTypes

/** The kind of bills on a sheet. */
export interface SheetKind {
  billType: number
  /**
   * Decides for settlements only; isOfKind matches the other kinds by billType alone.
   */
  objPersonType: number
}
/** by the last two digits of the batch pages' codes */
const sheetKinds: Record<number, SheetKind> = {
  0: { billType: 1, objPersonType: ownerType },
  1: { billType: 2, objPersonType: ownerType },
  10: { billType: 3, objPersonType: ownerType },
  2: { billType: settlement, objPersonType: ownerType },
  20: { billType: settlement, objPersonType: tenantType },
}
/**
 * Code 201 leaves 1 and so bill type 2, while 220 leaves 20, the tenants' settlements. An ending
 * that the table lacks, such as 205, goes to refuse.
 */
export const sheetKind = ({ dataType }: Body) => sheetKinds[Number(dataType) % 100] ?? refuse('暂不支持该操作')

/**
 * Endings 2 and 20 share one bill type, so settlements need the payee's type as well. A settlement
 * sheet without objPersonType counts as an owner's.
 */
export function isOfKind({ dataType }: Body) {
  const { billType, objPersonType } = sheetKind({ dataType })
  const tenants = objPersonType === tenantType
  return (sheet: Sheet) =>
    sheet.billType === billType && (billType !== settlement || (sheet.objPersonType === tenantType) === tenants)
}

/** the amount of a line before any approver changed it */
export const originalAmount = ({ planAmount, gatheredAmount = planAmount }: Payment): number => gatheredAmount

/** A line with its current amount, and for users who may change that also the original one. */
export function lineRow(w: World, line: Payment, operaType?: unknown) {
  const bill = billOf(w, line.billId)
  const { planAmount, adjustMemo = '' } = line
  // 批量汇总 sends the bill's own remark where nobody has typed one
  const { memo: typed = '' } = line.registered ?? line
  // A remark equal to the bill's own counts as not typed, or each line would seem to have a memo.
  // If the line has registered data, the memo comes from there.
  const memo = [bill.doc.billMemo, w.find(line.billId)!.doc.billMemo].includes(typed) ? '' : typed
  // A memo alone is enough: a line gathered at 100 and still planned at 100 is adjusted once an
  // approver has left a reason.
  const isAdjusted = originalAmount(line) !== planAmount || Boolean(adjustMemo)
  // Without operaType this is NaN, which is falsy like 0, so the row has the current amount. For a
  // line gathered at 100 and lowered to 80, no step gives amount 80; step 3 gives amount 100 and
  // newAmount 80.
  const step = Number(operaType)
  return {
    id: line.id,
    fromBillTable: bill.kind === 'RentContractBill' ? 'contractBillPay' : 'agreementBill',
    fromBillMasterId: bill.masterId,
    fromBillId: bill.doc.id,
    objPersonName: payeeNow(w, line, bill).name,
    houseNames: roomNames(w, bill.rooms),
    ...nameWithPeriod(bill),
    amountPlan: bill.real,
    amount: step ? originalAmount(line) : planAmount,
    flowAmountEnable: sum([amounts(w, bill).open, line.stage === 'returned' ? 0 : planAmount]),
    deptAuditAmount: planAmount,
    deptAuditMemo: adjustMemo,
    memo: (!step && adjustMemo) || memo,
    accountNews: paymentWarning(w, bill, line),
    paidOn: proposedDay(w, line),
    ...(step === 3 && isAdjusted && { newAmount: planAmount, newMemo: adjustMemo }),
  }
}

/** The lines of a sheet that wait in a queue, or else all of them. */
const waitingLines = (w: World, { doc, payments }: PendingItem) => (payments.length ? payments : sheetLines(w, doc.id))

export const paidTotal = (w: World, row: PendingItem) =>
  sum(
    waitingLines(w, row)
      .filter(({ cashDate }) => cashDate)
      .map(({ planAmount }) => planAmount),
  )

export function sheetRow(w: World, row: PendingItem) {
  const { doc, amount } = row
  const lines = sheetLines(w, doc.id)
  const waiting = waitingLines(w, row)
  const decisions = w.by('Decision', 'docId', doc.id)
  // The last decision of each status wins, so a sheet submitted twice names its later submitter.
  // With no submission the fields from show stay.
  const [submitted, audit] = [1, 3].map((code) => decisions.findLast(({ status }) => status === code))
  return {
    ...show('RentCollect', doc, w),
    ...(submitted && { createName: submitted.empName, createTime: submitted.createTime }),
    seen: seenOf(w, doc.id, waiting[0]?.stage),
    amount,
    accountNews: commonWarning(w, waiting),
    paidOn: proposedDays(w, waiting),
    billNum: waiting.length,
    amountSend: paidTotal(w, row),
    finalAuditFlag: lines.some(({ stage }) => stage === 'held') ? 0 : 1,
    deptAuditAmount: amount,
    deptAuditTime: audit?.createTime ?? '',
    deptAuditName: audit?.empName ?? '',
  }
}

/** The waiting sheets that match a query, latest first. */
export function selectSheets(w: World, rows: PendingItem[], { objPersonId, billType, ...query }: Body) {
  // Tested on all lines of the sheet, not just the waiting ones, so a sheet stays listed for a
  // payee whose line has left the queue.
  const names = (line: Payment) => payeeOf(line, billOf(w, line.billId)).id === String(objPersonId)
  return rows
    .filter(workFilter(w, query))
    .filter(({ doc }) => !isGiven(billType) || doc.billType === Number(billType))
    .filter(({ doc }) => !isGiven(objPersonId) || sheetLines(w, doc.id).some(names))
    .sort((a, b) => b.since.localeCompare(a.since) || b.doc.id.localeCompare(a.doc.id))
}
