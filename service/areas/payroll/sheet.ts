import { monthEnd } from '../../../src/records/term'
import { monthHeading, wageSides, staffGroups, wageTotals } from '../../../src/records/wage'
import { taskTypes } from '../../../src/records/work'
import { minus, sum } from '../../../src/utils/money'
import { declareKind } from '../../kernel/kind'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { processes } from '../../model/approvals'
import { amounts, billOf, declareBills, livePayments } from '../../model/bills'
import { refusedWagesHeader, submissionOf } from '../../model/decisionNews'
import { approvalStates, declareDocuments } from '../../model/documents'
import { asOf } from '../../model/history'
import { tellKeeper } from '../../model/messages'
import { registerAgreedPayments } from '../../model/payments'
import { seesAllWages } from '../../model/wageRights'

/** A company's wages of a month. The sheet is approved as a whole, and each of its lines is a bill. */
export const wageSheetKind = 'RentWageBill'
export const wageLineKind = 'RentWageBillEmp'

export const wageLines = (w: World, sheetId: unknown) => w.by(wageLineKind, 'fkWageBillId', sheetId)
export const wageSheetOf = (w: World, line: Doc) => w.need(wageSheetKind, line.fkWageBillId)
export const wageLineTotals = (line: Doc) => wageTotals(wageSides(line.empFeeList))
/**
 * The amount that a person is transferred: less than is paid for them if the company bears insurance, and never below
 * 0.
 */
export const netWage = (line: Doc) => Math.max(0, wageLineTotals(line).amountEmpReal)
export const staffGroupOf = (empTag: unknown) =>
  staffGroups.find((group) => group.empTag === Number(empTag)) ?? refuse('请选择人员类别')

const dueDay = ({ yearMonthVal }: Doc) => monthEnd(yearMonthVal)

declareBills(
  wageLineKind,
  (line, w) => {
    const sheet = wageSheetOf(w, line)
    return {
      direction: 2,
      real: Math.max(0, wageLineTotals(line).amountReal), // deductions may exceed the income
      masterId: sheet.id,
      companyId: sheet.fkCompanyId,
      person: { type: 7, id: line.objPersonId, name: line.objPersonName },
      rooms: [],
      feeItemId: staffGroupOf(line.empTag).subjectId,
      task: taskTypes.wage,
      counts: sheet.status !== approvalStates.draft,
    }
  },
  {
    due: (line, w) => dueDay(wageSheetOf(w, line)),
    page: ({ fkWageBillId }) => wageSheetLink(fkWageBillId),
    flow: { name: '工资流水', page: ({ id }) => `/pagesC/batch/salary/detail?id=${id}&optState=2` },
    codes: { bill: 5, flow: 4 },
    masters: (line, w) => [wageSheetOf(w, line)],
    freed: reopenWageSheet,
    known: (line, w) =>
      line.objPersonId === w.member?.id || seesAllWages(w, wageSheetOf(w, line), ...w.by('Payment', 'billId', line.id)),
  },
)

declareDocuments(wageSheetKind, {
  process: () => processes.wages,
  bills: (sheet, w) => wageLines(w, sheet.id),
  page: ({ id }) => wageSheetLink(id),
  about: (sheet, w) => ({
    name: `${monthHeading(sheet.yearMonthVal)}工资`,
    task: taskTypes.wage,
    direction: 2,
    companyId: sheet.fkCompanyId,
    person: { type: 7, id: '', name: '' },
    rooms: [],
    amount: wageSheetAmounts(w, sheet).open,
    date: dueDay(sheet),
  }),
  agreed: registerAgreedPayments,
  /** A sheet with payments doesn't become a draft again, which could be deleted. */
  withdrawn(sheet, w) {
    if (wageLines(w, sheet.id).some((line) => lastWagePayment(w, line)))
      w.put(wageSheetKind, sheet.id, { status: approvalStates.rejected })
  },
})

/** After a payment was refused, its line can be corrected and the sheet submitted again. Other payments go on. */
function reopenWageSheet(line: Doc, w: World) {
  if (wageSheetOf(w, line).status === approvalStates.draft) return // the whole sheet was withdrawn
  const { id } = w.put(wageSheetKind, line.fkWageBillId, { status: approvalStates.rejected })
  const clerk = submissionOf(w, { docId: id })?.empId
  if (!clerk) return
  const about = { header: refusedWagesHeader, fkBillId: id, sourceUrl: wageSheetLink(id) }
  // one message for all refused payments of a sheet
  const unread = w
    .by('Message', 'fkBillId', id)
    .filter(({ header, isRead }) => header === refusedWagesHeader && !isRead)
  const names = new Set([...unread.flatMap(({ objPerson }) => objPerson?.split('、') ?? []), line.objPersonName])
  const objPerson = [...names].join('、')
  for (const message of unread) w.remove('Message', message.id)
  tellKeeper(w, clerk, '发工资', { ...about, objPerson, message: `${objPerson}的工资付款被退回，请修改后重新提交` })
}
const wageSheetLink = (id: string) => `/pagesC/salary/salaryDetail?id=${id}`

function wageSheetAmounts(w: World, sheet: Doc) {
  const bills = wageLines(w, sheet.id).map(({ id }) => billOf(w, id))
  const billAmounts = bills.map((bill) => amounts(w, bill))
  const real = sum(bills.map((bill) => bill.real))
  return { real, open: sum(billAmounts.map(({ open }) => open)), paid: sum(billAmounts.map(({ paid }) => paid)) }
}

export const paidSheetState = 5
const wageSheetStateNames: Record<number, string> = { 1: '草稿', 2: '待审核', 3: '待支付', 4: '驳回', 5: '已付款' }

/** The state of a sheet. It is paid once nothing is missing, even if a refused line was removed. */
export function wageSheetState(w: World, sheet: Doc): number {
  const { real, paid } = wageSheetAmounts(w, sheet)
  return !minus(real, paid) && (paid || sheet.status === approvalStates.agreed) ? paidSheetState : sheet.status
}

declareKind(wageSheetKind, {
  view(sheet, w) {
    const lines = wageLines(w, sheet.id)
    const status = wageSheetState(w, sheet)
    return {
      status,
      typeDesc: wageSheetStateNames[status],
      sureTag: lines.length && lines.every(({ sureTag }) => sureTag) ? 1 : 0,
      totalAmount: wageSheetAmounts(w, sheet).real,
    }
  },
})

const wageStageNames: Record<string, string> = {
  audit: '付款待审核',
  book: '待付款',
  review: '已付款，待复核',
  done: '已复核',
}

export const lastWagePayment = (w: World, { id }: Doc) => livePayments(w, id).at(-1)

/** The person of a line: as on their card until the wages are confirmed, then as they were confirmed. */
export function wagePersonFields(w: World, { sureTag, objPersonId, objPersonName, mobile, sysCode }: Doc) {
  const card = !sureTag && w.get('EnterpriseEmp', objPersonId)
  if (!card) return { objPersonName, mobile, sysCode }
  return { objPersonName: card.name, mobile: card.mobile, sysCode: card.sysCode }
}

/** The department in which the person of a line worked at the end of its month; if they had none, their current one. */
function departmentInMonth(w: World, line: Doc): string {
  const person = w.get('EnterpriseEmp', line.objPersonId)
  const then = person && asOf(person, dueDay(wageSheetOf(w, line)))
  return w.get('RentDepartment', then?.departmentId || person?.departmentId)?.name ?? ''
}

declareKind(wageLineKind, {
  view(line, w) {
    const { yearMonthVal, fkCompanyId } = wageSheetOf(w, line)
    const payment = lastWagePayment(w, line)
    const checked = payment?.stage === 'done'
    return {
      ...wageLineTotals(line),
      ...wagePersonFields(w, line),
      yearMonthVal,
      fkCompanyId,
      objPersonType: 7,
      departmentName: departmentInMonth(w, line),
      financeStatus: checked ? 1 : 0,
      financeStatusDesc: (payment && wageStageNames[payment.stage]) ?? '未付款',
      financeTime: checked ? w.by('Decision', 'paymentId', payment.id).at(-1)?.createTime : '',
      payTag: !payment ? 0 : payment.stage === 'book' ? 1 : 2,
    }
  },
})
