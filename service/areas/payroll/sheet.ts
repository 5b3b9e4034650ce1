import { monthEnd } from '../../../src/records/term'
import { monthHeading, sidesOf, staffGroups, wageTotals } from '../../../src/records/wage'
import { taskTypes } from '../../../src/records/work'
import { minus, sum } from '../../../src/utils/money'
import { kind } from '../../kernel/kind'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { document, processes, refusedWages, states, submissionOf } from '../../model/approvals'
import { amounts, billKind, billOf } from '../../model/bills'
import { asOf } from '../../model/history'
import { tellKeeper } from '../../model/people'
import { payAgreed } from '../../model/payments'
import { seesAll } from '../../model/wageRights'

/** A company's wages of a month. The sheet is approved as a whole, and each of its lines is a bill. */
export const sheetKind = 'RentWageBill'
export const lineKind = 'RentWageBillEmp'

export const linesOf = (w: World, sheetId: unknown) => w.by(lineKind, 'fkWageBillId', sheetId)
export const sheetOf = (w: World, line: Doc) => w.need(sheetKind, line.fkWageBillId)
export const totalsOf = (line: Doc) => wageTotals(sidesOf(line.empFeeList))
/**
 * The amount that a person is transferred: less than is paid for them if the company bears insurance, and never below
 * 0.
 */
export const ownAmountOf = (line: Doc) => Math.max(0, totalsOf(line).amountEmpReal)
const groupOf = ({ empTag }: Doc) => staffGroups.find((group) => group.empTag === Number(empTag))!

const due = ({ yearMonthVal }: Doc) => monthEnd(yearMonthVal)

billKind(
  lineKind,
  (line, w) => {
    const sheet = sheetOf(w, line)
    return {
      direction: 2,
      real: Math.max(0, totalsOf(line).amountReal), // deductions may exceed the income
      masterId: sheet.id,
      companyId: sheet.fkCompanyId,
      person: { type: 7, id: line.objPersonId, name: line.objPersonName },
      rooms: [],
      feeItemId: groupOf(line).subjectId,
      task: taskTypes.wage,
      counts: sheet.status !== states.draft,
    }
  },
  {
    due: (line, w) => due(sheetOf(w, line)),
    page: ({ fkWageBillId }) => sheetLink(fkWageBillId),
    flow: { name: '工资流水', page: ({ id }) => `/pagesC/batch/salary/detail?id=${id}&optState=2` },
    codes: { bill: 5, flow: 4 },
    masters: (line, w) => [sheetOf(w, line)],
    freed: takeBack,
    known: (line, w) =>
      line.objPersonId === w.member?.id || seesAll(w, sheetOf(w, line), ...w.by('Payment', 'billId', line.id)),
  },
)

document(sheetKind, {
  process: () => processes.wages,
  bills: (sheet, w) => linesOf(w, sheet.id),
  page: ({ id }) => sheetLink(id),
  about: (sheet, w) => ({
    name: `${monthHeading(sheet.yearMonthVal)}工资`,
    task: taskTypes.wage,
    direction: 2,
    companyId: sheet.fkCompanyId,
    person: { type: 7, id: '', name: '' },
    rooms: [],
    amount: moneyOf(w, sheet).open,
    date: due(sheet),
  }),
  agreed: payAgreed,
  /** A sheet with payments doesn't become a draft again, which could be deleted. */
  withdrawn(sheet, w) {
    if (linesOf(w, sheet.id).some((line) => paymentOf(w, line))) w.put(sheetKind, sheet.id, { status: states.rejected })
  },
})

/** After a payment was refused, its line can be corrected and the sheet submitted again. Other payments go on. */
function takeBack(line: Doc, w: World) {
  if (sheetOf(w, line).status === states.draft) return // the whole sheet was withdrawn
  const { id } = w.put(sheetKind, line.fkWageBillId, { status: states.rejected })
  const clerk = submissionOf(w, { docId: id })?.empId
  if (!clerk) return
  const about = { header: refusedWages, fkBillId: id, sourceUrl: sheetLink(id) }
  // one message for all refused payments of a sheet
  const unread = w.by('Message', 'fkBillId', id).filter(({ header, isRead }) => header === refusedWages && !isRead)
  const names = new Set([...unread.flatMap(({ objPerson }) => objPerson?.split('、') ?? []), line.objPersonName])
  const objPerson = [...names].join('、')
  for (const message of unread) w.remove('Message', message.id)
  tellKeeper(w, clerk, '发工资', { ...about, objPerson, message: `${objPerson}的工资付款被退回，请修改后重新提交` })
}
const sheetLink = (id: string) => `/pagesC/salary/salaryDetail?id=${id}`

/** The total of a sheet, and its open and paid amounts. */
function moneyOf(w: World, sheet: Doc) {
  const bills = linesOf(w, sheet.id).map(({ id }) => billOf(w, id))
  const of = bills.map((bill) => amounts(w, bill))
  const real = sum(bills.map((bill) => bill.real))
  return { real, open: sum(of.map(({ open }) => open)), paid: sum(of.map(({ paid }) => paid)) }
}

export const paidUp = 5
const words: Record<number, string> = { 1: '草稿', 2: '待审核', 3: '待支付', 4: '驳回', 5: '已付款' }

/** The state of a sheet. It is paid once nothing is missing, even if a refused line was removed. */
export function stateOf(w: World, sheet: Doc): number {
  const { real, paid } = moneyOf(w, sheet)
  return !minus(real, paid) && (paid || sheet.status === states.agreed) ? paidUp : sheet.status
}

kind(sheetKind, {
  view(sheet, w) {
    const lines = linesOf(w, sheet.id)
    const status = stateOf(w, sheet)
    return {
      status,
      typeDesc: words[status],
      sureTag: lines.length && lines.every(({ sureTag }) => sureTag) ? 1 : 0,
      totalAmount: moneyOf(w, sheet).real,
    }
  },
})

const stages: Record<string, string> = { audit: '付款待审核', book: '待付款', review: '已付款，待复核', done: '已复核' }

export const paymentOf = (w: World, { id }: Doc) =>
  w.by('Payment', 'billId', id).findLast(({ stage }) => stage !== 'returned')

/** The person of a line: as on their card until the wages are confirmed, then as they were confirmed. */
export function personOn(w: World, { sureTag, objPersonId, objPersonName, mobile, sysCode }: Doc) {
  const card = !sureTag && w.get('EnterpriseEmp', objPersonId)
  if (!card) return { objPersonName, mobile, sysCode }
  return { objPersonName: card.name, mobile: card.mobile, sysCode: card.sysCode }
}

/** The department in which the person of a line worked at the end of its month; if they had none, their current one. */
function departmentOf(w: World, line: Doc): string {
  const person = w.get('EnterpriseEmp', line.objPersonId)
  const then = person && asOf(person, due(sheetOf(w, line)))
  return w.get('RentDepartment', then?.departmentId || person?.departmentId)?.name ?? ''
}

kind(lineKind, {
  view(line, w) {
    const { yearMonthVal, fkCompanyId } = sheetOf(w, line)
    const payment = paymentOf(w, line)
    const checked = payment?.stage === 'done'
    return {
      ...totalsOf(line),
      ...personOn(w, line),
      yearMonthVal,
      fkCompanyId,
      objPersonType: 7,
      departmentName: departmentOf(w, line),
      financeStatus: checked ? 1 : 0,
      financeStatusDesc: (payment && stages[payment.stage]) ?? '未付款',
      financeTime: checked ? w.by('Decision', 'paymentId', payment.id).at(-1)?.createTime : '',
      payTag: !payment ? 0 : payment.stage === 'book' ? 1 : 2,
    }
  },
})
