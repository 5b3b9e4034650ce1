import { billTypes } from '../../../src/records/billPlan'
import { sum } from '../../../src/utils/money'
import { given, show } from '../../kernel/kind'
import { refuse, type World } from '../../kernel/world'
import { amounts, billOf, payeeNow, payeeOf } from '../../model/bills'
import { narrowed } from '../../model/desks'
import { accountNews, commonNews } from '../../model/paymentNews'
import { daysPaidOn, paidOn } from '../../model/payments'
import type { Waiting } from '../../model/pending'
import { roomNames } from '../../model/rooms'
import { seenOf } from '../../model/seen'
import { linesOf } from '../../model/sheets'
import type { Payment, Sheet } from '../../model/stored'
import { named } from './duesRows'

type Body = Record<string, any>

export const [owner, tenant] = [5, 6]
export const { settlement } = billTypes

/** The kind of bills on a sheet. */
export interface SheetKind {
  billType: number
  objPersonType: number
}
/** by the last two digits of the batch pages' codes */
const kinds: Record<number, SheetKind> = {
  0: { billType: 1, objPersonType: owner },
  1: { billType: 2, objPersonType: owner },
  10: { billType: 3, objPersonType: owner },
  2: { billType: settlement, objPersonType: owner },
  20: { billType: settlement, objPersonType: tenant },
}
export const sheetKind = ({ dataType }: Body) => kinds[Number(dataType) % 100] ?? refuse('暂不支持该操作')

export function ofKind({ dataType }: Body) {
  const { billType, objPersonType } = sheetKind({ dataType })
  const tenants = objPersonType === tenant
  return (sheet: Sheet) =>
    sheet.billType === billType && (billType !== settlement || (sheet.objPersonType === tenant) === tenants)
}

/** the amount of a line before any approver changed it */
export const firstAmount = ({ planAmount, gatheredAmount = planAmount }: Payment): number => gatheredAmount

/** A line with its current amount, and for users who may change that also the original one. */
export function lineRow(w: World, line: Payment, operaType?: unknown) {
  const bill = billOf(w, line.billId)
  const { planAmount, adjustMemo = '' } = line
  // 批量汇总 sends the bill's own remark where nobody has typed one
  const { memo: typed = '' } = line.registered ?? line
  const memo = [bill.doc.billMemo, w.find(line.billId)!.doc.billMemo].includes(typed) ? '' : typed
  const isAdjusted = firstAmount(line) !== planAmount || Boolean(adjustMemo)
  const step = Number(operaType)
  return {
    id: line.id,
    fromBillTable: bill.kind === 'RentContractBill' ? 'contractBillPay' : 'agreementBill',
    fromBillMasterId: bill.masterId,
    fromBillId: bill.doc.id,
    objPersonName: payeeNow(w, line, bill).name,
    houseNames: roomNames(w, bill.rooms),
    ...named(bill),
    amountPlan: bill.real,
    amount: step ? firstAmount(line) : planAmount,
    flowAmountEnable: sum([amounts(w, bill).open, line.stage === 'returned' ? 0 : planAmount]),
    deptAuditAmount: planAmount,
    deptAuditMemo: adjustMemo,
    memo: (!step && adjustMemo) || memo,
    accountNews: accountNews(w, bill, line),
    paidOn: paidOn(w, line),
    ...(step === 3 && isAdjusted && { newAmount: planAmount, newMemo: adjustMemo }),
  }
}

/** The lines of a sheet that wait in a queue, or else all of them. */
const counting = (w: World, { doc, payments }: Waiting) => (payments.length ? payments : linesOf(w, doc.id))

/** The paid amount of a sheet. */
export const sent = (w: World, row: Waiting) =>
  sum(
    counting(w, row)
      .filter(({ cashDate }) => cashDate)
      .map(({ planAmount }) => planAmount),
  )

export function sheetRow(w: World, row: Waiting) {
  const { doc, amount } = row
  const lines = linesOf(w, doc.id)
  const counted = counting(w, row)
  const decisions = w.by('Decision', 'docId', doc.id)
  const [submitted, audit] = [1, 3].map((code) => decisions.findLast(({ status }) => status === code))
  return {
    ...show('RentCollect', doc, w),
    ...(submitted && { createName: submitted.empName, createTime: submitted.createTime }),
    seen: seenOf(w, doc.id, counted[0]?.stage),
    amount,
    accountNews: commonNews(w, counted),
    paidOn: daysPaidOn(w, counted),
    billNum: counted.length,
    amountSend: sent(w, row),
    finalAuditFlag: lines.some(({ stage }) => stage === 'held') ? 0 : 1,
    deptAuditAmount: amount,
    deptAuditTime: audit?.createTime ?? '',
    deptAuditName: audit?.empName ?? '',
  }
}

/** The waiting sheets that match a query, latest first. */
export function selectSheets(w: World, rows: Waiting[], { objPersonId, billType, ...query }: Body) {
  const names = (line: Payment) => payeeOf(line, billOf(w, line.billId)).id === String(objPersonId)
  return rows
    .filter(narrowed(w, query))
    .filter(({ doc }) => !given(billType) || doc.billType === Number(billType))
    .filter(({ doc }) => !given(objPersonId) || linesOf(w, doc.id).some(names))
    .sort((a, b) => b.since.localeCompare(a.since) || b.doc.id.localeCompare(a.doc.id))
}
