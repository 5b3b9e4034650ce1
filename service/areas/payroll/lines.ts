import { isDeepStrictEqual } from 'node:util'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { wageSides, type WageFeeItem } from '../../../src/records/wage'
import { fewNames } from '../../../src/utils/common'
import { validAmount, round } from '../../../src/utils/money'
import { serve } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { submit } from '../../model/approvals'
import { amounts, billOf } from '../../model/bills'
import { refusedWagesHeader } from '../../model/decisionNews'
import { approvalStates, canBeCorrected } from '../../model/documents'
import { deleteMessages } from '../../model/messages'
import { reassignDecisions } from '../../model/takenBack'
import { asWageClerk } from '../../model/wageRights'
import { defaultItems } from './items'
import {
  paidSheetState,
  wagePersonFields,
  wageSheetOf,
  wageSheetState,
  wageLineTotals,
  wageLineKind,
  wageLines,
  wageSheetKind,
} from './sheet'

type Body = Record<string, any>
export const monthWageSheets = (w: World, { fkCompanyId, yearMonthVal }: Body) =>
  w.by(wageSheetKind, 'yearMonthVal', yearMonthVal).filter((sheet) => sheet.fkCompanyId === String(fkCompanyId))

/** The current sheet of a company and month. Once it is paid, forgotten members get another one. */
export function currentWageSheet(w: World, { fkWageBillId, ...query }: Body) {
  const sheets = monthWageSheets(w, query)
  return (
    sheets.find(({ id }) => id === fkWageBillId) ??
    sheets.findLast((sheet) => wageSheetState(w, sheet) !== paidSheetState)
  )
}

/** Refuses to change a submitted sheet, since others decide on it. */
function checkEditable(w: World, sheet: Doc) {
  if (!canBeCorrected({ status: wageSheetState(w, sheet) })) refuse('工资单已提交，请先撤回')
  return sheet
}
function editableLine(w: World, id: unknown) {
  const line = asWageClerk(w).need(wageLineKind, id, '该人员不在工资单中，请刷新后重试')
  checkEditable(w, wageSheetOf(w, line))
  if (amounts(w, billOf(w, line.id)).raised) refuse(`${line.objPersonName}的工资已在付款中，不能修改`)
  return line
}

/** Returns the sheet of a company and month, which is created for its first line. */
function ensureWageSheet(w: World, { fkCompanyId, yearMonthVal, fkWageBillId }: Body) {
  const company = w.need('RentCompany', fkCompanyId, '请选择所属公司')
  const month = String(yearMonthVal)
  if (!/^\d{4}-(0[1-9]|1[0-2])$/.test(month) || month > w.today.slice(0, 7)) refuse('请选择工资年月')
  const sheet = {
    fkCompanyId: company.id,
    yearMonthVal: month,
    status: approvalStates.draft,
    createName: w.member?.name,
  }
  return checkEditable(w, currentWageSheet(w, { ...sheet, fkWageBillId }) ?? w.add(wageSheetKind, sheet))
}

const isSame = (item: WageFeeItem) => (other: WageFeeItem) => String(other.fkFeeItemId) === item.fkFeeItemId

/** Takes only the typed amounts from a form, which can't change computed ones or the kinds of items. */
function withTypedAmounts(items: WageFeeItem[], sent: WageFeeItem[] = []) {
  const typed = new Map(sent.map((item) => [String(item.fkFeeItemId), item.amount]))
  if (typed.size !== items.length || items.some(({ fkFeeItemId }) => !typed.has(fkFeeItemId)))
    refuse('工资科目已变更，请重新打开后录入')
  return items.map((item) => {
    if (!item.inputFlag) return item
    const text = validAmount(typed.get(item.fkFeeItemId)) ?? refuse(`请填写${item.fkFeeItemName}`)
    return { ...item, amount: round(text) }
  })
}

/** The items of a line, including those that were added since, which have no amount yet. */
export function itemsOf(w: World, { empTag, empFeeList }: Doc): WageFeeItem[] {
  const known = new Set(empFeeList.map(({ fkFeeItemId }: WageFeeItem) => fkFeeItemId))
  const added = defaultItems(w, empTag).filter(({ fkFeeItemId }) => !known.has(fkFeeItemId))
  return Object.values(wageSides([...empFeeList, ...added.map((item) => ({ ...item, amount: '' }))])).flat()
}

/** A line is unconfirmed again when its amounts change. */
const noConfirmation = { sureTag: 0, signPath: '', shownAt: '' }

/** Decisions on a deleted line wait under this key until the wage is entered again. */
const wageKey = ({ fkCompanyId, yearMonthVal }: Doc, { objPersonId }: Body) =>
  ['wage', fkCompanyId, yearMonthVal, objPersonId].join()

function deleteLine(w: World, line: Doc) {
  reassignDecisions(w, line.id, wageKey(wageSheetOf(w, line), line))
  for (const { id } of w.by('Payment', 'billId', line.id)) w.remove('Payment', id) // returned ones
  w.remove(wageLineKind, line.id)
  deleteMessages(w, line.id)
}

serve(leaseBaseApi, {
  addRentWageBillEmp(body, w) {
    const sheet = ensureWageSheet(asWageClerk(w), body)
    const person = w.need('EnterpriseEmp', body.objPersonId, '请选择人员')
    const { id: objPersonId, name: objPersonName, mobile, sysCode } = person
    if (monthWageSheets(w, sheet).some(({ id }) => wageLines(w, id).some((line) => line.objPersonId === objPersonId)))
      refuse(`${objPersonName}已在本月工资单中，请勿重复录入`)
    const empTag = Number(body.empTag)
    const empFeeList = withTypedAmounts(defaultItems(w, empTag), body.empFeeFormList)
    const who = { objPersonId, objPersonName, mobile, sysCode, empTag }
    const line = w.add(wageLineKind, { ...noConfirmation, fkWageBillId: sheet.id, ...who, empFeeList })
    reassignDecisions(w, wageKey(sheet, line), line.id)
    return line
  },
  editRentWageBillEmp({ id, empFeeFormList = [] }, w) {
    const line = editableLine(w, id)
    // forms that were opened before an item was added are saved without it
    const items = itemsOf(w, line).filter((item) => [...line.empFeeList, ...empFeeFormList].some(isSame(item)))
    const empFeeList = withTypedAmounts(items, empFeeFormList)
    if (!isDeepStrictEqual(empFeeList, line.empFeeList)) w.put(wageLineKind, line.id, { ...noConfirmation, empFeeList })
  },
  delRentWageBillEmp: ({ reqId }, w) => deleteLine(w, editableLine(w, reqId)),

  saveRentWageBill({ id, status }, w) {
    const sheet = checkEditable(w, asWageClerk(w).need(wageSheetKind, id, '请先录入人员工资'))
    if (Number(status) !== approvalStates.pending) return
    const lines = wageLines(w, sheet.id)
    const waiting = lines.filter(({ sureTag }) => !sureTag)
    if (!lines.length) refuse('请先录入人员工资')
    if (waiting.length) refuse(`${fewNames(waiting, ({ objPersonName }) => objPersonName, '人')}尚未确认工资`)
    submit(w, wageSheetKind, sheet.id)
    deleteMessages(w, sheet.id, refusedWagesHeader)
  },
})

serve(workOvertimeApi, {
  delWageBill({ reqId }, w) {
    const sheet = checkEditable(w, asWageClerk(w).need(wageSheetKind, reqId))
    // all are checked first, since a sheet counts as paid once only paid lines are left
    const lines = wageLines(w, sheet.id).map(({ id }) => editableLine(w, id))
    for (const line of lines) deleteLine(w, line)
    w.remove(wageSheetKind, sheet.id)
    deleteMessages(w, sheet.id)
  },
})

serve(newfunctionApi, {
  /** Confirms a line for somebody who can't sign. */
  editWageSureTag({ id }, w) {
    const line = editableLine(w, id)
    if (!wageLineTotals(line).amountEmpReal) refuse('请先录入工资')
    w.put(wageLineKind, line.id, { sureTag: 1, sureName: w.member?.name, ...wagePersonFields(w, line) })
    deleteMessages(w, line.id, '工资单确认')
  },
})
