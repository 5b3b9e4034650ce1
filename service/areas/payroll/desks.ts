/*
 * Serves monthly wage sheets to those who enter, approve, pay and review them, and to other
 * members their own line. A sheet waits for approval as a document, while its lines wait as
 * payments at the audit, book and review stages. Functions that return waiting rows feed both the
 * paged lists and the queues declared for the menu. Each decision looks up its chosen ids in those
 * same rows again before it acts, so a list and its decision must share one row function. Approval
 * and payment rows gather a sheet's payments, although each payment belongs to a single line.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import { isFound, isGiven, page, searchText, show } from '../../kernel/kind'
import { serve, serveTo, when } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { documentHistory, timeline, type Level } from '../../model/approvals'
import { amounts, billOf, bills, vouchersOf } from '../../model/bills'
import { byCode, chosenIds, decisionOf, deskList, documentDesk, paymentDesk, paymentRow } from '../../model/desks'
import { approvalStates, canBeCorrected, refuseHandled, summaryOf } from '../../model/documents'
import { flows } from '../../model/flows'
import { rowOf, type FunctionId } from '../../model/menu'
import { payeeAccount } from '../../model/payee'
import { paymentWarning } from '../../model/paymentNews'
import { decidePayments, mayRecall, proposedDay } from '../../model/payments'
import { pendingPayments, declareQueue, type PendingItem, type Rows } from '../../model/pending'
import { decides, may, membersOrSuccessors } from '../../model/people'
import { seenOf } from '../../model/seen'
import { asWageClerk, seesAllWages } from '../../model/wageRights'
import { payoutsOf } from './dividends'
import { currentWageSheet, itemsOf, monthWageSheets } from './lines'
import { menu } from './menu'
import {
  netWage,
  paidSheetState,
  lastWagePayment,
  wageSheetOf,
  wageSheetState,
  wageLineKind,
  wageLines,
  wageSheetKind,
} from './sheet'

type Body = Record<string, any>

/** If the process names nobody, only members with this function decide. */
const forClerks =
  (rows: Rows, name: FunctionId): Rows =>
  (w) => {
    const clerk = may(w, name)
    return rows(w).filter(({ doc, payments: [payment] }) => {
      // A payment counts its levels from 0 but a document from 1, so a sheet with curAuditLevel 1
      // waits at levels[0]. Only the first payment is looked at, which is why sheetsAt filters the
      // rows before it groups them by sheet.
      const level: Level = payment ? payment.levels[payment.level] : doc.levels[doc.curAuditLevel - 1]
      return clerk || level.empIds.length
    })
  }
const sheetApprovalDesk = documentDesk(wageSheetKind)

/** A sheet's payments that wait at a stage, as one row. */
const sheetsAt =
  (stage: 'audit' | 'book', name: FunctionId): Rows =>
  (w) =>
    groupBy(forClerks(pendingPayments(wageLineKind, stage), name)(w), ({ doc }) => doc.fkWageBillId as string).map(
      (rows) => {
        // Before grouping, the doc of each row is a wage line, so the first one leads to the sheet
        // of the whole group.
        const doc = wageSheetOf(w, rows[0]!.doc)
        // Waiting lines of 5000, 4000 and 3000 become one row of 12000 with three payments.
        // `since` is that of the first line, so it depends on the order of the pending payments.
        return {
          ...summaryOf(w, doc.id),
          doc,
          kind: wageSheetKind,
          payments: rows.flatMap(({ payments }) => payments),
          amount: sum(rows.map(({ amount }) => amount)),
          since: rows[0]!.since,
        }
      },
    )

/**
 * Kept as two lists because a sheet is decided as a document and its payments by decidePayments;
 * auditRentWageBill tells them apart by whether a row has payments.
 */
const [sheetsToApprove, paymentsToApprove] = [
  forClerks(sheetApprovalDesk.rows, '工资审核'),
  sheetsAt('audit', '工资审核'),
]
/** Sheets that wait for approval, and their payments if the process audits these, too. */
const wagesToApprove: Rows = (w) => [...sheetsToApprove(w), ...paymentsToApprove(w)]
/** The id of a row. A corrected sheet may wait here together with its first payments. */
const auditId = ({ doc, payments: [payment] }: PendingItem): string => payment?.id ?? doc.id
/**
 * Lines can be booked one by one, so a partly paid sheet stays here as a row with the payments
 * that still wait.
 */
const wagesToPay = sheetsAt('book', '工资支付')

/** Refuses any that don't wait for the user. */
function chosenRows(w: World, rows: Rows, body: Body, idsIn: (row: PendingItem) => string[]) {
  // Read once, so that two ids of the same row yield the same object, on which the Set below
  // relies.
  const waiting = rows(w)
  const found = chosenIds(body).map((id) => waiting.filter((row) => idsIn(row).includes(String(id))))
  // One stale id is enough to reach refuseHandled, even if the other chosen ids still wait.
  const gone = chosenIds(body).filter((_, at) => !found[at]!.length)
  if (gone.length) refuseHandled(w, gone)
  // Two lines of one sheet both find the sheet's row; without the Set its payments would be passed
  // on twice.
  return [...new Set(found.flat())]
}
/**
 * Accepts a sheet, a payment or a line (billId), since pages may choose whole sheets or single
 * lines.
 */
const allIds = ({ doc, payments }: PendingItem) => [doc.id, ...payments.flatMap(({ id, billId }) => [id, billId])]

const reviewDesk = paymentDesk(wageLineKind, 'review')
/**
 * The desk knows only the kind and the stage, not the function 工资复核. The filter is added here, so
 * a decision must check against these rows and not rely on the desk alone.
 */
const wagesToReview = forClerks(reviewDesk.rows, '工资复核')

declareQueue({ step: 'audit', at: rowOf(menu, '工资审核'), rows: wagesToApprove })
declareQueue({ step: 'book', at: rowOf(menu, '工资支付'), rows: wagesToPay })
declareQueue({ step: 'review', at: rowOf(menu, '工资复核'), rows: wagesToReview })

/**
 * Pages read a row's amount as totalAmount.
 */
const totalField = ({ amount: totalAmount }: PendingItem) => ({ totalAmount })
/**
 * Besides the amount that waits, gives the net wage of the lines concerned, counted once for each
 * payment.
 */
const bookingFields = (row: PendingItem, w: World) => ({
  ...totalField(row),
  ownAmount: sum(row.payments.map(({ billId }) => netWage(w.need(wageLineKind, billId)))),
})
/**
 * The id must be the one that auditRentWageBill looks up, so a row of payments goes by its first
 * payment. It then also carries the sheet's id, by which a page can still open the sheet; a row
 * without payments spreads 0, which adds nothing.
 */
const approvalFields = (row: PendingItem) => ({
  ...totalField(row),
  id: auditId(row),
  ...(row.payments.length && { fkWageBillId: row.doc.id }),
})

/** Approved sheets are also listed with the submitted ones until all is paid. */
function listWageSheets(query: Body, w: World) {
  // The search runs on shown sheets, because it compares the company's name as show returns it.
  const text = searchText(query)
  const tab = (sheet: Doc) =>
    wageSheetState(w, sheet) === approvalStates.agreed ? approvalStates.pending : wageSheetState(w, sheet)
  // An agreed sheet fits both its own status and the pending one; a sheet in another state fits
  // just that state.
  const fits = (sheet: Doc) => [wageSheetState(w, sheet), tab(sheet)].includes(Number(query.status))
  const found = asWageClerk(w)
    .all(wageSheetKind)
    .filter((sheet) => !isGiven(query.status) || fits(sheet))
    .map((sheet) => show(wageSheetKind, sheet, w))
    .filter(({ fkCompanyName, yearMonthVal }) => isFound([fkCompanyName, yearMonthVal], text))
    .sort((a, b) => b.yearMonthVal.localeCompare(a.yearMonthVal) || b.id.localeCompare(a.id))
  // Sorted by latest month first, and by descending id within a month, so that the pages keep a
  // stable order.
  return page(found, query)
}

/** The history of a sheet, with its refused payments. */
function wageSheetHistory(w: World, sheet: Doc) {
  // Refusals are recorded with the payment of a line, not with the sheet, so they are gathered
  // line by line. The person's name is put before the memo, as the merged history would not show
  // whose payment it was.
  const refused = wageLines(w, sheet.id).flatMap(({ id, objPersonName }) =>
    timeline(w, 'docId', id)
      .filter(({ curAuditStatus }) => curAuditStatus === 4)
      .map((step) => ({ ...step, curAuditMemo: `${objPersonName}：${step.curAuditMemo || '付款被退回'}` })),
  )
  const steps = documentHistory(w, sheet, { audit: '工资审核人员', book: '工资支付人员', review: '工资复核人员' })
  // Steps still to come have no time. '9' sorts them after times that start with a year such as
  // 2026, and the stable sort keeps their order among themselves.
  const since = (time: unknown) => String(time || '9')
  return [...steps, ...refused].sort((a, b) => since(a.curAuditTime).localeCompare(since(b.curAuditTime)))
}

/** Other payments for the month of a sheet: dividends, and wages on other sheets. */
const otherPayments = (w: World, sheet: Body) => ({
  payoutList: payoutsOf(w, sheet),
  paidList: monthWageSheets(w, sheet)
    .filter((other) => other.id !== sheet.id && wageSheetState(w, other) === paidSheetState)
    .map(({ id }) => ({
      id,
      empList: wageLines(w, id).map(({ objPersonId, objPersonName }) => ({ objPersonId, objPersonName })),
    })),
})

/** The account to which a line is paid, or was, with a warning and the proposed day for the cashier. */
function wagePayee(w: World, line: Doc): Body {
  // The last payment may be missing if none was requested yet; paidOn is then undefined.
  const [bill, payment] = [billOf(w, line.id), lastWagePayment(w, line)]
  const { accountName, bankName, bankNo } = payeeAccount(w, bill, payment)
  return {
    accountName,
    accountMemo: bankName,
    accountNo: bankNo,
    accountNews: paymentWarning(w, bill, payment),
    paidOn: payment && proposedDay(w, payment),
  }
}

/** Whether the process of a sheet names the user to be notified of its approval. */
const isNotifiedOf = (w: World, { levels = [] }: Doc) =>
  (levels as Level[]).some(({ ccIds = [] }) => membersOrSuccessors(w, ccIds).includes(w.member?.id ?? ''))

/**
 * Clerks and those who approve, pay and review a sheet see all of it; those who are notified of it, all but the
 * accounts; everybody else their own line.
 */
function wageSheetDetail(w: World, sheet: Doc) {
  const shown = show(wageSheetKind, sheet, w)
  const lines = wageLines(w, sheet.id)
  // The payments are passed along with the sheet, so that those who handle only a payment count as
  // well.
  const handles = seesAllWages(w, sheet, ...w.by('Payment', 'masterId', sheet.id))
  if (handles || isNotifiedOf(w, sheet)) {
    // Tested on the shown sheet, whereas rights and history use the stored one.
    const isOpen = canBeCorrected(shown)
    const keeps = may(w, '发工资')
    // Three rights shape a line: without 发工资 the contact and signature fields are blanked, only
    // those who handle the sheet get the payee's account, and a line that is still open and unpaid
    // gets its items from itemsOf instead of those stored with it.
    const empList = lines
      .map((line): Doc => ({
        ...show(wageLineKind, line, w),
        ...(!keeps && { mobile: undefined, sysCode: undefined, signPath: undefined }),
        ...(handles && { ...wagePayee(w, line), seen: seenOf(w, line.id, 'book') }),
      }))
      .map((line) => (isOpen && !line.payTag ? { ...line, empFeeList: itemsOf(w, line) } : line))
    const recallable = mayRecall(w, wageSheetKind, sheet)
    return {
      ...shown,
      empList,
      recallable,
      ofOthers: !keeps,
      auditList: wageSheetHistory(w, sheet),
      ...(keeps && otherPayments(w, sheet)),
    }
  }
  // Anyone else gets a reduced sheet: only header fields without the total, and no history, since
  // both would tell about colleagues' wages.
  const own = lines.filter(({ objPersonId }) => objPersonId === w.member?.id).map((line) => show(wageLineKind, line, w))
  if (!own.length) refuse('只能查看本人的工资单')
  const { id, fkCompanyId, fkCompanyName, yearMonthVal } = shown
  return { id, fkCompanyId, fkCompanyName, yearMonthVal, status: approvalStates.agreed, empList: own, auditList: [] }
}

serve(leaseBaseApi, {
  getPageListRentWageBill: byCode('queryType', {
    10: listWageSheets, // 发工资, 股东分红
    20: deskList(wagesToApprove, approvalFields), // 工资审核
    21: deskList(wagesToPay, bookingFields), // 工资支付
  }),
  getDetailRentWageBill: ({ reqId }, w) => wageSheetDetail(w, w.need(wageSheetKind, reqId, '工资单不存在或已删除')),
  /** A month for which nobody has entered anything yet is an empty draft. */
  getDetailRentWageBillByYearMonth(query, w) {
    // Refuses a missing company first, since even an empty draft needs its name.
    const { id: fkCompanyId, name: fkCompanyName } = w.need('RentCompany', query.fkCompanyId, '请选择所属公司')
    const sheet = currentWageSheet(asWageClerk(w), query)
    const blank = { fkCompanyId, fkCompanyName, yearMonthVal: query.yearMonthVal, status: approvalStates.draft }
    if (sheet) return wageSheetDetail(w, sheet)
    // The blank sheet has no id, so otherPayments leaves out none of the month's paid sheets.
    return { ...blank, sureTag: 0, totalAmount: 0, empList: [], auditList: [], ...otherPayments(w, blank) }
  },
  /** The wages paid this year, and those owed up to this month. */
  getWageByYearNotFinal(_, w) {
    const paid = flows(asWageClerk(w), { billYear: w.today.slice(0, 4) }).filter(
      ({ bill }) => bill.kind === wageLineKind,
    )
    // Compares months, not days: a bill due on 2026-12-31 is already owed on 2026-12-01.
    const owed = bills(w, {}, [wageLineKind]).filter(({ due }) => due.slice(0, 7) <= w.today.slice(0, 7))
    return {
      yearTotal: sum(paid.map(({ amount }) => amount)),
      monthTotal: sum(owed.flatMap((bill) => [bill.real, -amounts(w, bill).paid])),
    }
  },
  getPageListRentWageFlow: when({ queryType: 21 }, deskList(wagesToReview)),
  getDetailRentWageFlow({ reqId }, w) {
    const payment = w.need('Payment', reqId)
    const line = w.need(wageLineKind, payment.billId)
    // Rights are checked on the payment, while ownership is read from its line.
    if (!seesAllWages(w, payment) && line.objPersonId !== w.member?.id) refuse('只能查看本人的工资')
    const { fkAccountName } = show('Payment', payment, w)
    return {
      ...paymentRow(w, payment.id),
      ownAmount: netWage(line),
      ...vouchersOf(w, payment),
      fkAccountName,
      fromBillId: line.fkWageBillId,
      feeItemList: line.empFeeList,
    }
  },
})
serveTo(decides, leaseBaseApi, {
  auditRentWageBill(body, w) {
    // Looks up every id before the first decision, so a stale one stops the call with nothing
    // decided.
    const rows = chosenRows(w, wagesToApprove, body, (row) => [auditId(row)])
    const ids = rows.filter(({ payments }) => !payments.length).map(auditId)
    // The ids are replaced by those of sheets, because the body may also name payments, which this
    // desk doesn't handle.
    if (ids.length) sheetApprovalDesk.decide({ ...body, ids }, w)
    // An id that stands for a sheet's payments decides all of them that wait in the row, not just
    // the first.
    const payments = rows.flatMap(({ payments }) => payments.map(({ id }) => id))
    if (payments.length) decidePayments(w, 'audit', payments, decisionOf(body))
  },
  /** Books the payments of single lines or whole sheets. */
  payRentWageFlow(body, w) {
    const ids = chosenIds(body).map(String)
    // Finding a row isn't enough, as it holds the whole sheet. With a line's id only that line's
    // payment is booked; with the sheet's id, which is each payment's masterId, all that wait are.
    const named = ({ id, billId, masterId }: Doc) => ids.some((one) => [id, billId, masterId].includes(one))
    const rows = chosenRows(w, wagesToPay, body, allIds)
    const payments = rows.flatMap(({ payments }) => payments.filter(named).map(({ id }) => id))
    decidePayments(w, 'book', payments, decisionOf(body))
  },
  reviewRentWageFlow(body, w) {
    // Called for its refusal alone; the desk reads the ids from the body itself.
    chosenRows(w, wagesToReview, body, allIds)
    reviewDesk.decide(body, w)
  },
})
