import { loanStateNames, loanStates } from '../../../src/records/loan'
import { comesIn, isInstalment, loanBillNames, loanBillTypes, type LoanBillType } from '../../../src/records/loanPlan'
import { taskTypes } from '../../../src/records/work'
import { minus, showAmount, sum } from '../../../src/utils/money'
import { isFound, isGiven, declareKind, searchText, show } from '../../kernel/kind'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { namesUser, processes } from '../../model/approvals'
import { amounts, billOf, declareBills, livePayments, type Bill } from '../../model/bills'
import { approvalStates, declareDocuments } from '../../model/documents'
import { isLoanPayout, paidAmounts } from '../../model/loans'
import { registerAgreedPayments } from '../../model/payments'
import { isNotified, keepsLoans, worksIn } from '../../model/people'
import { subjectOf } from '../../model/subjects'

export const loanKind = 'RentLend'
export const loanBillKind = 'RentLendBill'

/** May see loans with the counterparts' accounts: members who handle money, and those whom a process names. */
export const seesLoans = (w: World) =>
  worksIn(w, '工资与借款', '审核', '收付款', '复核', '流水', '财务报表', '经营统计') ||
  isNotified(w, ...loanProcessIds) ||
  w.all('RentProcess').some((process) => loanProcessIds.includes(process.processId) && namesUser(w, process))
const loanProcessIds = [processes.loan, processes.moneyIn, processes.moneyOut].map(({ id }) => id)

/** The subjects under which loans are booked: borrowed, paid back, lent, got back. */
const subjectIds: Record<number, string> = {
  1: '1405441409755576001',
  2: '1405441409755576003',
  3: '1405441409755576004',
  4: '1405441409755576002',
  5: '1405441409755576003',
}

/** Of a submitted bill, the submitted amount counts, not the planned one. */
export const isSubmitted = ({ status }: Doc) => status === approvalStates.pending || status === approvalStates.agreed

/**
 * Whether a bill counts: neither replaced by an early repayment, nor itself a refused one, nor left with nothing by
 * `rebalancePlan`.
 */
const isInForce = ({ replacedBy, type, status, amountReal }: Doc) =>
  !replacedBy && amountReal !== 0 && !(type === loanBillTypes.early && status === approvalStates.rejected)

/** Pages may still show instalments that an early repayment has replaced. */
export function isPayable(w: World, bill: Doc) {
  const { showBtnFlag, payStatus } = show(loanBillKind, bill, w)
  return Boolean(showBtnFlag) && payStatus !== 2 && isInForce(bill)
}
/** Whether a bill was refused and can be corrected. Refused early repayments are requested again instead. */
export const isCorrectable = (w: World, bill: Doc) => bill.status === approvalStates.rejected && isPayable(w, bill)

declareBills(
  loanBillKind,
  (bill, w) => {
    const loan = w.need(loanKind, bill.lendId)
    return {
      direction: comesIn(bill) ? 1 : 2,
      real: isSubmitted(bill) ? bill.amountSubmit : bill.amountReal,
      masterId: loan.id,
      companyId: loan.fkCompanyId,
      person: { type: loan.objPersonType, id: loan.objPersonId, name: loan.objPersonName },
      rooms: [],
      feeItemId: subjectIds[bill.type],
      task: taskTypes.loan,
      counts: loan.status !== loanStates.draft && isInForce(bill),
    }
  },
  {
    due: ({ payDateCreate }) => payDateCreate,
    page: ({ id }) => `/pagesC/batch/borrow/detail?id=${id}`,
    correction: (bill, w) => (keepsLoans(w) && isCorrectable(w, bill) ? '&optState=2' : ''),
    flow: { name: '借贷流水', page: ({ id }) => `/pagesC/batch/borrow/flowDetail?id=${id}&optState=2` },
    codes: { bill: 4, flow: 5 },
    masters: (bill, w) => [w.need(loanKind, bill.lendId)],
    freed(bill, w) {
      restorePlan(bill, w)
      deleteMistakenBills(w, bill)
    },
  },
)
declareDocuments(loanBillKind, {
  process: () => processes.loan,
  agreed: registerAgreedPayments,
  rejected(bill, w) {
    keepPaidPart(bill, w)
    deleteMistakenBills(w, bill)
  },
  withdrawn(bill, w) {
    // an early repayment isn't part of the plan, so it doesn't stay as a draft; a refused bill can be corrected again
    if (bill.type === loanBillTypes.early || wasRefused(w, bill))
      restorePlan(w.put(loanBillKind, bill.id, { status: approvalStates.rejected }), w)
    deleteMistakenBills(w, bill)
  },
})

export const loanBills = (w: World, loanId: unknown) => w.by(loanBillKind, 'lendId', loanId).filter(isInForce)

export const isPaid = (w: World, bill: Bill) => amounts(w, bill).paid >= bill.real

/** Deletes a bill with its returned collections, which need no correction any more. */
export function deleteLoanBill(w: World, { id }: Doc) {
  for (const payment of w.by('Payment', 'billId', id)) w.remove('Payment', payment.id)
  w.remove(loanBillKind, id)
}

/**
 * Deletes the bills of an ended loan once nothing is paid on it any more, neither its payout nor an instalment: it was
 * entered by mistake. A deleted payment that was submitted again counts as paid.
 */
function deleteMistakenBills(w: World, { lendId }: Doc) {
  const bills = w.by(loanBillKind, 'lendId', lendId)
  const isEmpty =
    bills.some(isLoanPayout) &&
    bills.every((bill) => bill.status !== approvalStates.pending && !amounts(w, billOf(w, bill.id)).raised)
  if (isEmpty && w.need(loanKind, lendId).status === loanStates.ended) for (const bill of bills) deleteLoanBill(w, bill)
}

/** Whether a bill was returned to its submitter before. A refused review only returns its payment to the cashier. */
const wasRefused = (w: World, { id }: Doc) =>
  w.by('Decision', 'docId', id).some(({ status, desk }) => status === 4 && desk !== 'review')

/** When the rest of a payment is refused, the bill may be paid already, if more interest than planned was requested. */
function keepPaidPart(bill: Doc, w: World) {
  const { raised } = amounts(w, billOf(w, bill.id))
  if (bill.type === loanBillTypes.early) restorePlan(bill, w)
  else if (raised >= bill.amountReal)
    w.put(loanBillKind, bill.id, { amountReal: raised, amountSubmit: raised, status: approvalStates.agreed })
}

/**
 * Restores the plan after an early repayment was refused. If a part of it was paid, the repayment is reduced to that,
 * and the last instalments are reduced, too.
 */
function restorePlan(early: Doc, w: World) {
  if (early.type !== loanBillTypes.early || early.status !== approvalStates.rejected) return
  restoreInstalments(w, early)
  reduceToPaid(w, early)
  rebalancePlan(w, early)
}

/** Replaces the instalments that were planned after an early repayment by the former ones. */
function restoreInstalments(w: World, early: Doc) {
  const following = w.by(loanBillKind, 'followsOn', early.id)
  const repaidAgain = loanBills(w, early.lendId).some(({ type, id }) => type === loanBillTypes.early && id > early.id)
  const isUsed = (bill: Doc) => isSubmitted(bill) || amounts(w, billOf(w, bill.id)).raised
  if (repaidAgain || following.some(isUsed)) refuse('提前还款后的账单已发起支付，不能退回')
  for (const bill of following) deleteLoanBill(w, bill)
  for (const { id } of w.by(loanBillKind, 'replacedBy', early.id)) w.put(loanBillKind, id, { replacedBy: '' })
}

/** Reduces a refused early repayment to the paid part, which covers the interest first. */
function reduceToPaid(w: World, early: Doc) {
  const { raised } = amounts(w, billOf(w, early.id))
  if (!raised) return
  const interestDue = minus(early.amountReal, early.planAmount)
  const planAmount = Math.max(0, minus(raised, interestDue))
  w.put(loanBillKind, early.id, {
    planAmount,
    interest: minus(raised, planAmount),
    amountReal: raised,
    planAmountSubmit: planAmount,
    amountSubmit: raised,
    status: approvalStates.agreed,
  })
}

/** Whether a bill has to wait until the early repayment before it is paid. */
const awaitsRepayment = (w: World, { followsOn }: Doc) => Boolean(followsOn) && !isPaid(w, billOf(w, followsOn))

export const fieldTotal = (docs: readonly Doc[], field: string) => sum(docs.map((doc) => doc[field]))

const payStateNames = {
  in: ['未收款', '收款中', '已收款'],
  out: ['未付款', '付款中', '已付款'],
}

declareKind(loanBillKind, {
  /** A bill with its loan's terms and the state of its payments. */
  view(doc, w) {
    const bill = billOf(w, doc.id)
    const loan = w.need(loanKind, doc.lendId)
    const { raised, open, paid, payStatus } = amounts(w, bill)
    const payments = livePayments(w, doc.id)
    const checked = payStatus === 2 && payments.every(({ stage }) => stage === 'done')
    const word = payStateNames[comesIn(doc) ? 'in' : 'out'][isPaid(w, bill) ? 2 : raised ? 1 : 0]
    const approval = { [approvalStates.pending]: '待审核', [approvalStates.rejected]: '已退回' }[doc.status as number]
    const damages = isSubmitted(doc) && doc.damagesSubmit && `违约金${showAmount(doc.damagesSubmit)}元`
    return {
      // a refused bill can be paid again
      status: doc.status === approvalStates.rejected ? approvalStates.draft : doc.status,
      // the remark on a draft's bill is only for whoever adjusts the draft
      billMemo: [doc.billMemo, damages, loan.status !== loanStates.draft && doc.billActive].filter(Boolean).join('；'),
      ...(comesIn(doc)
        ? {
            planAmountSubmit: fieldTotal(payments, 'payAmountPlan'),
            interestSubmit: fieldTotal(payments, 'payAmountInterest'),
            amountSubmit: fieldTotal(payments, 'payAmount'),
          }
        : !isSubmitted(doc) && { planAmountSubmit: 0, interestSubmit: 0, damagesSubmit: 0, amountSubmit: 0 }),
      typeDesc: loanBillNames[doc.type as LoanBillType],
      totalAmountPay: raised,
      amountNotBooked: minus(!comesIn(doc) && isSubmitted(doc) ? bill.real : raised, paid),
      totalAmountPayUn: open,
      payStatus,
      statusDesc: approval ?? word,
      financeStatus: checked ? 1 : 0,
      financeStatusDesc: checked ? '已复核' : (approval ?? word),
      // deleted payments of an ended loan are due again
      showBtnFlag: [loanStates.locked, loanStates.ended].includes(loan.status) && !awaitsRepayment(w, doc) ? 1 : 0,
      repayMethod: loan.repayMethod,
      lendCode: loanCode(loan),
      begDate: loan.begDate,
      fkCompanyId: loan.fkCompanyId,
      fkCompanyName: w.get('RentCompany', loan.fkCompanyId)?.name ?? loan.fkCompanyName,
      fkFeeItemName: subjectOf(w, bill.feeItemId)?.name,
      objPersonId: loan.objPersonId,
      objPersonName: loan.objPersonName,
      objPersonAccountMemo: loan.objPersonAccountMemo,
      objPersonAccountName: loan.objPersonAccountName,
      objPersonAccountNo: loan.objPersonAccountNo,
    }
  },
})
const loanCode = ({ id }: Doc) => `JK${id.slice(-6)}`

/** Like `openInstalments`, but includes those that `rebalancePlan` has left with nothing. */
export const adjustableInstalments = (w: World, loanId: unknown) =>
  w.by(loanBillKind, 'lendId', loanId).filter((bill) => isInstalment(bill) && !bill.replacedBy && !isSubmitted(bill))

/** Instalments that weren't submitted for payment. Of a lent loan's, some may have been collected. */
export const openInstalments = (w: World, loanId: unknown) => adjustableInstalments(w, loanId).filter(isInForce)

/**
 * Adjusts the last instalments after a bill's principal has changed, so that all bills together repay the loan. Each
 * keeps in `shifted` how much principal it lost, and gets that back before the next adjustment. So once a wrong
 * principal is corrected, the plan is as before. Instalments whose own principal was `corrected` change only if no
 * others are left.
 */
export function rebalancePlan(w: World, { id, lendId }: Doc) {
  const repayments = loanBills(w, lendId).filter((bill) => !isLoanPayout(bill))
  const change = minus(fieldTotal(repayments, 'planAmount'), w.need(loanKind, lendId).applyAmount)
  if (!change) return
  const others = adjustableInstalments(w, lendId)
    .filter((other) => other.id !== id && !amounts(w, billOf(w, other.id)).raised)
    .toReversed()
    .sort((a, b) => (a.corrected ?? 0) - (b.corrected ?? 0))
  let excess = sum([change, fieldTotal(others, 'shifted')])
  for (const other of others) {
    const { shifted: before = 0 } = other
    const shifted = Math.min(excess, sum([other.planAmount, before]))
    excess = minus(excess, shifted)
    if (shifted === before) continue
    const [planAmount, amountAble, amountReal] = [other.planAmount, other.amountAble, other.amountReal].map((amount) =>
      minus(sum([amount, before]), shifted),
    )
    w.put(loanBillKind, other.id, { planAmount, amountAble, amountReal, shifted: shifted || undefined })
  }
  if (excess) refuse(excess > 0 ? '本金不能超过剩余本金' : '后面已没有可调整的期数，本期本金不能少于原计划金额')
}

/** Under both field names that pages use. */
export function principalFields(w: World, loanId: unknown) {
  const open = openInstalments(w, loanId).map((doc) =>
    minus(doc.planAmount, paidAmounts(w, billOf(w, doc.id)).principal),
  )
  return { surplusAmount: sum(open), upSurplusAmount: sum(open) }
}

/** A locked loan is settled once all its bills are paid. */
export const loanState = (w: World, { id, status }: Doc): number =>
  status === loanStates.locked && loanBills(w, id).every((bill) => isPaid(w, billOf(w, bill.id)))
    ? loanStates.settled
    : status

declareKind(loanKind, {
  view(loan, w) {
    const repayments = loanBills(w, loan.id)
      .filter((bill) => !isLoanPayout(bill))
      .map((doc) => ({ real: billOf(w, doc.id).real, plan: doc.planAmount, ...paidAmounts(w, billOf(w, doc.id)) }))
    const total = fieldTotal(repayments as never, 'real')
    const totalOk = fieldTotal(repayments as never, 'paid')
    const plan = fieldTotal(repayments as never, 'plan')
    const planOk = fieldTotal(repayments as never, 'principal')
    const status = loanState(w, loan)
    return {
      lendCode: loanCode(loan),
      status,
      statusDesc: loanStateNames[status - 1],
      totalAmount: total,
      totalAmountOk: totalOk,
      totalAmountUn: minus(total, totalOk),
      planAmountOk: planOk,
      planAmountUn: minus(plan, planOk),
      interest: minus(total, plan),
      interestOk: minus(totalOk, planOk),
      interestUn: minus(minus(total, totalOk), minus(plan, planOk)),
    }
  },
})

/** The loans that match a query, newest first, with their computed fields. */
export function loans(w: World, query: Record<string, any>): Doc[] {
  const text = searchText(query)
  const { draft, ended } = loanStates
  const stored = Number(query.status) === ended || Number(query.status) === draft ? Number(query.status) : undefined
  const fields = ['fkCompanyId', 'type', 'objPersonId', 'repayMethod'].filter((field) => isGiven(query[field]))
  return w
    .all(loanKind)
    .filter((loan) => fields.every((field) => String(loan[field]) === String(query[field])))
    .filter(({ objPersonName, memo }) => isFound([objPersonName, memo], text))
    .filter(({ status }) => !stored || status === stored)
    .map((loan) => show(loanKind, loan, w))
    .filter(({ status }) => !isGiven(query.status) || String(status) === String(query.status))
    .reverse()
}
