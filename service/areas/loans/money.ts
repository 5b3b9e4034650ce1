/*
 * Serves the money side of loans: approving bills, paying out, collecting, reviewing, and entering
 * or correcting collections. Each desk supplies both the rows of a list and the decision on them,
 * and the same rows feed a pending queue, so list and queue agree. Collections entered by hand
 * pass through loanPaymentFields, which settles the split into principal and interest before the
 * payment is registered or corrected. Handlers are grouped by the predicate they are served to:
 * seesLoans for reading, decides for decisions, keepsLoans for entry.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { comesIn, loanBillNames, loanBillTypes, type LoanBillType } from '../../../src/records/loanPlan'
import { round, sum } from '../../../src/utils/money'
import { isFound, page, maskedRecord, show } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { billOf, livePayments, paymentOn } from '../../model/bills'
import { auditFields, awaitsCorrection, decisionsOn } from '../../model/decisions'
import { byCode, chosenIds, deskList, documentDesk, paymentDesk, workRow } from '../../model/desks'
import { rowOf } from '../../model/menu'
import { checkOpenAmounts, correctPayment, registerPayment } from '../../model/payments'
import { paymentWork, declareQueue, type PendingItem, type Rows } from '../../model/pending'
import { decides, keepsLoans } from '../../model/people'
import { seenOf } from '../../model/seen'
import type { Payment } from '../../model/stored'
import { loanBillKind, seesLoans } from './loan'
import { menu } from './menu'
import { usableBill } from './bills'

type Body = Record<string, any>

const billApprovalDesk = documentDesk(loanBillKind)
const paymentApprovalDesk = paymentDesk(loanBillKind, 'audit')
/** Bills that wait for approval, and payments on them if the process audits these, too. */
const auditWork =
  (type: number): Rows =>
  (w) =>
    [...billApprovalDesk.rows(w), ...paymentApprovalDesk.rows(w)].filter(({ doc }) => doc.type === type)
/** A row of the approval queue, with the open amount. */
const approvalRow = ({ doc, payments: [payment], amount: amountSubmit }: PendingItem, w: World) => ({
  ...show(loanBillKind, doc, w),
  id: payment?.id ?? doc.id,
  amountSubmit,
})
/**
 * The type filter compares strictly, so a billType of "3" must become the number 3 first. A
 * missing billType becomes NaN and matches no row.
 */
const auditList = (query: Body, w: World) => deskList(auditWork(Number(query.billType)), approvalRow)(query, w)
/**
 * The approval list mixes bills and payments under one id field, so the chosen ids are split again
 * here. An id that is not a stored payment goes to the bill desk. Each desk gets the same body
 * with only its own ids, and is not called when it has none.
 */
function decideAudits(body: Body, w: World) {
  const isPayment = (id: string) => Boolean(w.get('Payment', id))
  const [payments, bills] = [chosenIds(body).filter(isPayment), chosenIds(body).filter((id) => !isPayment(id))]
  if (bills.length) billApprovalDesk.decide({ ...body, ids: bills }, w)
  if (payments.length) paymentApprovalDesk.decide({ ...body, ids: payments }, w)
}

const typeDesc = ({ doc }: PendingItem) => ({ typeDesc: loanBillNames[doc.type as LoanBillType] })

/**
 * Paying out and collecting share one booking step and differ only in the bill's direction: 2
 * feeds the pay desk, 1 the collection desk.
 */
const moneyDesk = (direction: 1 | 2) =>
  paymentDesk(loanBillKind, 'book', { fits: (bill) => bill.direction === direction, more: typeDesc })
const payDesk = moneyDesk(2)
const collectionDesk = moneyDesk(1)
/**
 * Has no direction filter, so payments out and collections are reviewed in one list.
 */
const reviewDesk = paymentDesk(loanBillKind, 'review', { more: typeDesc })

/** One queue for each kind of bill, since the page has a tab for each. */
for (const type of [3, 2, 5, 1, 4] as const)
  declareQueue({
    step: 'audit',
    at: { name: `${loanBillNames[type]}审核`, wxUrl: `${rowOf(menu, '借款审核').wxUrl}&billType=${type}` },
    rows: auditWork(type),
  })
declareQueue({ step: 'book', at: rowOf(menu, '借款支付'), rows: payDesk.rows })
declareQueue({ step: 'book', at: rowOf(menu, '借款收款'), rows: collectionDesk.rows })
declareQueue({ step: 'review', at: rowOf(menu, '借款复核'), rows: reviewDesk.rows })

/** The fields of a collection. Principal and interest must add up to the received amount. */
function loanPaymentFields(
  { payDate, planAmount, commission, payAmountPlan, payAmountInterest, img, memo }: Body,
  type: number,
) {
  // A planAmount of 1000 with a commission of 10 arrives as 990, which 900 principal and 90
  // interest would match.
  const arrived = round(sum([planAmount, -round(commission)]))
  // For a taken loan the whole arrived amount counts as principal, and any split in the request is
  // ignored.
  const [principal, interest] =
    type === loanBillTypes.taken ? [arrived, 0] : [round(payAmountPlan), round(payAmountInterest)]
  // The sum alone is not enough: 1100 and -110 also make 990. For a taken loan this refuses a
  // commission larger than planAmount.
  if (principal < 0 || interest < 0 || sum([principal, interest]) !== arrived)
    refuse('到账本金与利息之和应等于到账金额')
  // Hands on the computed split, not the submitted one. The pictures change name from img to
  // picPaths; collectionRow turns them back.
  return { payDate, planAmount, commission, payAmountPlan: principal, payAmountInterest: interest, picPaths: img, memo }
}

/** A collection with its payer and the latest decision on it. */
function collectionRow(w: World, payment: Payment) {
  const { doc, person } = billOf(w, payment.billId)
  // The record is spread first so that the fields below win over its own of the same name. Once
  // cashDate is set, auditStatus becomes 1 and the row is no longer recallable.
  return {
    ...maskedRecord(w, payment),
    seen: seenOf(w, payment.id),
    curMonthVal: doc.curMonthVal,
    billName: doc.billName,
    fkLendBillId: payment.billId,
    payStatus: payment.closes ? 2 : 1,
    img: payment.picPaths,
    auditStatus: payment.cashDate ? 1 : 0,
    recallable: !payment.cashDate && keepsLoans(w),
    fkTenantName: person.name,
    ...auditFields('dept', payment, decisionsOn(w, 'paymentId', payment.id).at(-1)),
  }
}

/** Those that wait to be corrected. */
function returnedLoanCollections(query: Body, w: World) {
  const found = w.by('Payment', 'stage', 'returned').filter((payment) => {
    // Returned payments of other kinds of bill find no loan bill here and drop out, as do those on
    // loan bills that pay money out.
    const doc = w.get(loanBillKind, payment.billId)
    if (!doc || !comesIn(doc)) return false
    return isFound([billOf(w, doc.id).person.name], query.name) && awaitsCorrection(w, payment)
  })
  return page(found.toReversed(), query, (payment) => collectionRow(w, payment))
}

/** A payment on a loan's bill, with the payee's account and the approval. */
function loanFlowDetail({ reqId }: Body, w: World) {
  const payment = paymentOn(w, [loanBillKind], reqId)
  const { doc } = billOf(w, payment.billId)
  const { objPersonAccountMemo, objPersonAccountName, objPersonAccountNo } = show(loanBillKind, doc, w)
  // Decisions on a payment can carry the same docId, so those with a paymentId are skipped to
  // reach the latest one on the bill itself. Without a match the memo stays undefined.
  const approval = w.by('Decision', 'docId', doc.id).findLast(({ status, paymentId }) => status === 3 && !paymentId)
  return {
    ...workRow(w, paymentWork(w, payment)),
    objPersonAccountMemo,
    objPersonAccountName,
    objPersonAccountNo,
    leaderAuditMemo: approval?.memo,
    fromBillId: doc.id,
    fromBillIPayId: payment.id,
    fkAccountName: w.get('RentAccount', payment.fkAccountId)?.name,
  }
}

serveTo(seesLoans, leaseBaseApi, {
  getPageListRentLendBill: when({ queryType: 30 }, auditList),
  getPageListRentLendFlow: byCode('queryType', {
    20: payDesk.list, // 借款支付
    21: reviewDesk.list, // 借款复核
    30: collectionDesk.list, // 借款收款
  }),
  getDetailRentLendFlow: loanFlowDetail,
  getDetailRentLendFlowFee: loanFlowDetail,
  // Lists the payments of a single bill in reverse of their stored order; toReversed copies, so
  // the source array keeps its order.
  getPageListRentLendBillPay(query, w) {
    const { id } = w.need(loanBillKind, query.fkLendBillId)
    return page(livePayments(w, id).toReversed(), query, (payment) => collectionRow(w, payment))
  },
  getDetailRentLendBillPay: ({ reqId }, w) => collectionRow(w, paymentOn(w, [loanBillKind], reqId)),
})
// The same endpoint with queryType 71 lists returned collections across bills, so it needs no
// fkLendBillId.
serveTo(seesLoans, leaseBaseApi, { getPageListRentLendBillPay: when({ queryType: 71 }, returnedLoanCollections) })
serveTo(decides, leaseBaseApi, {
  auditRentLendBill: decideAudits,
  payRentLendFlow: payDesk.decide,
  receiveRentLendFlow: collectionDesk.decide,
  reviewRentLendFlow: reviewDesk.decide,
})
serveTo(keepsLoans, leaseBaseApi, {
  // Both checks come before registerPayment, so a bill that pays out or a failed check of the open
  // amount leaves no payment behind.
  saveRentLendBillPay(body, w) {
    const bill = usableBill(w, body.fkLendBillId)
    if (!comesIn(bill)) refuse('该账单不是收款账单')
    checkOpenAmounts(w, [[bill.id, body.totalAmountPayUn]])
    registerPayment(w, bill.id, loanPaymentFields(body, bill.type))
  },
  // Here billId holds the id of the payment, not of a bill. The bill is reached through that
  // payment, and its stored type, not the request, decides how the amount is split.
  editRentLendBillPay({ billId, ...body }, w) {
    const { doc } = billOf(w, w.need('Payment', billId).billId)
    correctPayment(w, billId, loanPaymentFields(body, doc.type))
  },
})
