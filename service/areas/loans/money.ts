import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { comesIn, loanBillTypes, loanBillNames, type LoanBillType } from '../../../src/records/loanPlan'
import { round, sum } from '../../../src/utils/money'
import { isFound, page, readable, show } from '../../kernel/kind'
import { serveTo, when } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { billOf, paymentOn } from '../../model/bills'
import { auditFields, awaitsCorrection, decisionsOn } from '../../model/decisions'
import { byCode, deskList, documentDesk, idsOf, paymentDesk, workRow } from '../../model/desks'
import { rowOf } from '../../model/menu'
import { checkOpen, correct, raise } from '../../model/payments'
import { paymentWork, queue, type Rows, type Waiting } from '../../model/pending'
import { decides, keepsLoans } from '../../model/people'
import { seenOf } from '../../model/seen'
import type { Payment } from '../../model/stored'
import { lendBill, seesLoans } from './loan'
import { menu } from './menu'
import { openBill } from './bills'

type Body = Record<string, any>

const audits = documentDesk(lendBill)
const approvals = paymentDesk(lendBill, 'audit')
/** Bills that wait for approval, and payments on them if the process audits these, too. */
const toAudit =
  (type: number): Rows =>
  (w) =>
    [...audits.rows(w), ...approvals.rows(w)].filter(({ doc }) => doc.type === type)
/** A row of the approval queue, with the open amount. */
const bill = ({ doc, payments: [payment], amount: amountSubmit }: Waiting, w: World) => ({
  ...show(lendBill, doc, w),
  id: payment?.id ?? doc.id,
  amountSubmit,
})
const auditList = (query: Body, w: World) => deskList(toAudit(Number(query.billType)), bill)(query, w)
function audit(body: Body, w: World) {
  const isPayment = (id: string) => Boolean(w.get('Payment', id))
  const [payments, bills] = [idsOf(body).filter(isPayment), idsOf(body).filter((id) => !isPayment(id))]
  if (bills.length) audits.decide({ ...body, ids: bills }, w)
  if (payments.length) approvals.decide({ ...body, ids: payments }, w)
}

const typeDesc = ({ doc }: Waiting) => ({ typeDesc: loanBillNames[doc.type as LoanBillType] })

const moneyDesk = (direction: 1 | 2) =>
  paymentDesk(lendBill, 'book', { fits: (bill) => bill.direction === direction, more: typeDesc })
const pays = moneyDesk(2)
const receipts = moneyDesk(1)
const reviews = paymentDesk(lendBill, 'review', { more: typeDesc })

/** One queue for each kind of bill, since the page has a tab for each. */
for (const type of [3, 2, 5, 1, 4] as const)
  queue({
    step: 'audit',
    at: { name: `${loanBillNames[type]}审核`, wxUrl: `${rowOf(menu, '借款审核').wxUrl}&billType=${type}` },
    rows: toAudit(type),
  })
queue({ step: 'book', at: rowOf(menu, '借款支付'), rows: pays.rows })
queue({ step: 'book', at: rowOf(menu, '借款收款'), rows: receipts.rows })
queue({ step: 'review', at: rowOf(menu, '借款复核'), rows: reviews.rows })

/** The fields of a collection. Principal and interest must add up to the received amount. */
function collected(
  { payDate, planAmount, commission, payAmountPlan, payAmountInterest, img, memo }: Body,
  type: number,
) {
  const arrived = round(sum([planAmount, -round(commission)]))
  const [principal, interest] =
    type === loanBillTypes.taken ? [arrived, 0] : [round(payAmountPlan), round(payAmountInterest)]
  if (principal < 0 || interest < 0 || sum([principal, interest]) !== arrived)
    refuse('到账本金与利息之和应等于到账金额')
  return { payDate, planAmount, commission, payAmountPlan: principal, payAmountInterest: interest, picPaths: img, memo }
}

/** A collection with its payer and the latest decision on it. */
function collection(w: World, payment: Payment) {
  const { doc, person } = billOf(w, payment.billId)
  return {
    ...readable(w, payment),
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

/** Returned collections that wait to be corrected. */
function returned(query: Body, w: World) {
  const found = w.by('Payment', 'stage', 'returned').filter((payment) => {
    const doc = w.get(lendBill, payment.billId)
    if (!doc || !comesIn(doc)) return false
    return isFound([billOf(w, doc.id).person.name], query.name) && awaitsCorrection(w, payment)
  })
  return page(found.toReversed(), query, (payment) => collection(w, payment))
}

/** A payment on a loan's bill, with the payee's account and the approval. */
function flow({ reqId }: Body, w: World) {
  const payment = paymentOn(w, [lendBill], reqId)
  const { doc } = billOf(w, payment.billId)
  const { objPersonAccountMemo, objPersonAccountName, objPersonAccountNo } = show(lendBill, doc, w)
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
  getPageListRentLendFlow: byCode('queryType', { 20: pays.list, 21: reviews.list, 30: receipts.list }),
  getDetailRentLendFlow: flow,
  getDetailRentLendFlowFee: flow,
  getPageListRentLendBillPay(query, w) {
    const { id } = w.need(lendBill, query.fkLendBillId)
    const all = w.by('Payment', 'billId', id).filter(({ stage }) => stage !== 'returned')
    return page(all.toReversed(), query, (payment) => collection(w, payment))
  },
  getDetailRentLendBillPay: ({ reqId }, w) => collection(w, paymentOn(w, [lendBill], reqId)),
})
serveTo(seesLoans, leaseBaseApi, { getPageListRentLendBillPay: when({ queryType: 71 }, returned) })
serveTo(decides, leaseBaseApi, {
  auditRentLendBill: audit,
  payRentLendFlow: pays.decide,
  receiveRentLendFlow: receipts.decide,
  reviewRentLendFlow: reviews.decide,
})
serveTo(keepsLoans, leaseBaseApi, {
  saveRentLendBillPay(body, w) {
    const bill = openBill(w, body.fkLendBillId)
    if (!comesIn(bill)) refuse('该账单不是收款账单')
    checkOpen(w, [[bill.id, body.totalAmountPayUn]])
    raise(w, bill.id, collected(body, bill.type))
  },
  editRentLendBillPay({ billId, ...body }, w) {
    const { doc } = billOf(w, w.need('Payment', billId).billId)
    correct(w, billId, collected(body, doc.type))
  },
})
