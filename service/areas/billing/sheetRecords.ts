/*
 * Shows the sheets to those who made them or deal with them: lists by tab, totals, details and the
 * withdrawal. The lines from `shownLines` are the base for amounts, tabs and details alike, so
 * these agree with each other. Whether a line is paid depends on its cash date, and a sheet's tab
 * follows from its status and its paid lines.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { isGiven, page, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { actsAsSubmitter, documentHistory, refuseOthers } from '../../model/approvals'
import { amounts, billOf, payeeOf } from '../../model/bills'
import { approvalStates } from '../../model/documents'
import { withdrawDocument } from '../../model/payments'
import { handlesBills, seesDeals } from '../../model/people'
import { sheetLines } from '../../model/sheets'
import type { Payment, Sheet } from '../../model/stored'
import { lineRow, originalAmount } from './sheetRows'

type Query = Record<string, any>

/**
 * The lines of a sheet. A rejected one still offers its former lines, with the bills' current owners. A line that paid
 * all that was open offers the amount that is open now; amounts that somebody chose stay.
 */
const shownLines = (w: World, { id, status }: Sheet) =>
  status === approvalStates.rejected
    ? w.by('Payment', 'sheetId', id).map((line) => offeredLine(w, line))
    : sheetLines(w, id)

function offeredLine(w: World, line: Payment): Payment {
  // Worked out at the time of the request, so the offer follows what has happened to the bill
  // since the refusal.
  const { open } = amounts(w, billOf(w, line.billId))
  // if a bill was divided over two sheets and both were refused, each offers only its own part
  const isRest = w.by('Payment', 'billId', line.billId).some(({ stage, closes }) => stage === 'returned' && !closes)
  // A returned line of 800 that closed its bill offers 750 if that is open now. If the approver
  // had lowered it to 600, the original 800 differs from the plan, and 600 stays.
  const whole =
    !isRest && line.stage === 'returned' && line.closes && originalAmount(line) === line.planAmount && open > 0
  // Returns a copy, so the stored payment keeps its person and amount. If `whole` is false, the
  // spread adds nothing.
  return { ...line, person: undefined, ...(whole && { planAmount: open }) }
}

/**
 * A line counts as paid in full or not at all.
 */
const paidAmount = ({ cashDate, planAmount }: Payment): number => (cashDate ? planAmount : 0)

function sheetAmounts(w: World, sheet: Sheet) {
  const all = shownLines(w, sheet)
  return {
    billNum: all.length,
    amount: sum(all.map(({ planAmount }) => planAmount)),
    billAmount: sum(all.map(paidAmount)),
  }
}

const [draft, unpaid, rejected, paid] = [1, 2, 4, 5]

/**
 * Draft and rejected are settled by the status alone. With 600 of 1000 paid, an agreed sheet is
 * still unpaid; a pending one stays there too, whatever its amounts.
 */
function tabOf(w: World, sheet: Sheet) {
  if (sheet.status === approvalStates.draft) return draft
  if (sheet.status === approvalStates.rejected) return rejected
  const { amount, billAmount } = sheetAmounts(w, sheet)
  return sheet.status === approvalStates.agreed && billAmount === amount ? paid : unpaid
}

/**
 * The tab is tested last, since it needs the lines of each sheet. A query without
 * `collectQueryStatus` matches no tab and gives an empty list.
 */
const sheets = (w: World, { collectQueryStatus, billType, objPersonType, name, fkCompanyId }: Query) =>
  select('RentCollect', { name, fkCompanyId }, w)
    .filter((sheet) => !isGiven(billType) || sheet.billType === Number(billType))
    .filter((sheet) => !isGiven(objPersonType) || Number(sheet.objPersonType) === Number(objPersonType))
    .filter((sheet) => tabOf(w, sheet) === Number(collectQueryStatus))

/**
 * The fixed status and type come after the spread, so a query can't override them.
 */
const unpaidPropertySheets = (w: World, query: Query = {}) =>
  sheets(w, { ...query, collectQueryStatus: unpaid, billType: 3 })

function sheetTotals(w: World, some: readonly Sheet[]) {
  const all = some.map((sheet) => sheetAmounts(w, sheet))
  // For sheets of 1000 and 500 with 600 paid, the totals are 1500, 600 and 900.
  const [total, totalok] = [sum(all.map(({ amount }) => amount)), sum(all.map(({ billAmount }) => billAmount))]
  return { total, totalok, totalun: minus(total, totalok) }
}

function sheetDetail({ reqId }: Query, w: World) {
  const sheet = w.need('RentCollect', reqId, '汇总单不存在或已删除')
  const all = shownLines(w, sheet)
  const underWay = sheet.status === approvalStates.pending || sheet.status === approvalStates.agreed
  // A sheet can be withdrawn while it is pending or agreed, as long as no line is paid and the
  // user acts as its submitter. A single paid line is enough to rule it out.
  const withdrawable = underWay && !all.some(paidAmount) && actsAsSubmitter(w, sheet)
  // `cancelTag` is 0 if withdrawing is possible, and 1 if not. For each line, a payee stored with
  // it goes before the one worked out from the bill.
  return {
    objCollect: {
      ...show('RentCollect', sheet, w),
      ...sheetAmounts(w, sheet),
      cancelTag: withdrawable ? 0 : 1,
      auditList: documentHistory(w, sheet),
    },
    listCollectBillPay: all.map((line) => ({
      ...lineRow(w, line),
      fromBillPayId: line.billId,
      objPersonId: line.payeeId ?? payeeOf(line, billOf(w, line.billId)).id,
      flowAmountOk: paidAmount(line),
      billAmount: paidAmount(line),
    })),
  }
}

serveTo(handlesBills, leaseBaseApi, {
  getPageListRentCollect: (query, w) =>
    page(sheets(w, query), query, (sheet) => ({
      ...show('RentCollect', sheet, w),
      ...sheetAmounts(w, sheet),
      collectModule: 1,
    })),
  // Only the company is taken from the query, so other filters of the page don't change these
  // totals.
  getPageListRentCollectBystic: ({ fkCompanyId }, w) => sheetTotals(w, unpaidPropertySheets(w, { fkCompanyId })),
  /** Unpaid property fees by the month in which their sheets were made. */
  getSticListAuditCollect: ({ fkCompanyId }, w) =>
    groupBy(unpaidPropertySheets(w, { fkCompanyId }), ({ createTime }) => createTime.slice(0, 7)).map((month) => ({
      month: month[0]!.createTime.slice(0, 7),
      ...sheetTotals(w, month),
    })),
})
serveTo(seesDeals, leaseBaseApi, {
  getDetailRentCollectNew: sheetDetail,
  getDetailRentCollect: sheetDetail,
})
serveTo(handlesBills, newfunctionApi, {
  collectPayCancel({ reqId }, w) {
    // Comes before the withdrawal, so that nothing has changed when somebody other than the
    // submitter is refused.
    refuseOthers(w, w.need('RentCollect', reqId), '撤回')
    withdrawDocument(w, 'RentCollect', reqId)
  },
})
