import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { loanStates } from '../../../src/records/loan'
import {
  comesIn,
  interestPeriod,
  withInterestCutAt,
  withInterestUntil,
  loanBillNames,
  loanBillTypes,
  planInstalments,
  type PlannedLoanBill,
} from '../../../src/records/loanPlan'
import { decimal, minus, sum } from '../../../src/utils/money'
import { isGiven, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { documentHistory, submit } from '../../model/approvals'
import { amounts, billOf } from '../../model/bills'
import { approvalStates } from '../../model/documents'
import { mayRecall } from '../../model/payments'
import { keepsLoans } from '../../model/people'
import { reassignDecisions } from '../../model/takenBack'
import {
  adjustableInstalments,
  isCorrectable,
  isPayable,
  isSubmitted,
  loanBillKind,
  loanKind,
  openInstalments,
  principalFields,
  rebalancePlan,
  seesLoans,
} from './loan'
import { adjustInterest, checkedTotal } from './terms'

type Body = Record<string, any>

/** Returns a bill that can be paid or changed now, and refuses others. */
export function usableBill(w: World, id: unknown): Doc {
  const bill = w.need(loanBillKind, id)
  if (!isPayable(w, bill) || isSubmitted(bill)) refuse('该账单当前不可操作，请刷新查看')
  return bill
}

/** `amount` may differ from the sum of its parts. */
function submitPayment(w: World, bill: Doc, { planAmount, interest, damages, billActive, amount }: Body) {
  const amountSubmit = amount ?? checkedTotal(planAmount, interest, damages)
  if (!amountSubmit) refuse('请填写正确的金额')
  w.put(loanBillKind, bill.id, {
    planAmountSubmit: checkedTotal(planAmount),
    interestSubmit: checkedTotal(interest),
    damagesSubmit: checkedTotal(damages),
    amountSubmit,
    billActive,
  })
  submit(w, loanBillKind, bill.id)
}

/** Corrects a returned bill and submits it again. */
function correctBill(body: Body, w: World) {
  const bill = w.need(loanBillKind, body.id)
  if (bill.status !== approvalStates.rejected || bill.type === loanBillTypes.early) refuse('该账单未被退回，不能修改')
  if (!isPayable(w, bill)) refuse('该账单当前不可操作，请刷新查看')
  const [planAmount, interest, amount] = [
    checkedTotal(body.planAmount),
    checkedTotal(body.interest),
    checkedTotal(body.amountReal),
  ]
  if (amount < planAmount) refuse('复核金额不能小于本金')
  if (amount < amounts(w, billOf(w, bill.id)).raised) refuse('复核金额不能小于已付金额')
  if (planAmount !== bill.planAmount && bill.type === loanBillTypes.given)
    refuse('借出本金以合约为准，如需变更请终止合约后重新登记')
  w.put(loanBillKind, bill.id, {
    planAmount,
    interest,
    amountAble: checkedTotal(body.amountAble),
    amountReal: amount,
    ...(planAmount !== bill.planAmount && { shifted: undefined, corrected: 1 }),
  })
  // an ended loan has no other instalments that could make up for the difference
  if (w.need(loanKind, bill.lendId).status === loanStates.locked) rebalancePlan(w, bill)
  else if (planAmount !== bill.planAmount) refuse('合约已终止，不能修改本金')
  submitPayment(w, bill, { planAmount, interest, billActive: body.billActive, amount })
}

/** at least 1 */
const monthsBetween = (from: string, to: string) => {
  const month = (date: string) => Number(date.slice(0, 4)) * 12 + Number(date.slice(5, 7))
  return Math.max(1, month(to) - month(from))
}

/** The instalments that still owe interest after a part of it is paid, which covers the first ones. */
function interestInstalments(instalments: PlannedLoanBill[], paid: number) {
  let rest = paid
  return instalments
    .map((bill) => {
      const now = Math.min(rest, bill.interest)
      rest = minus(rest, now)
      const interest = minus(bill.interest, now)
      return { ...bill, planAmount: 0, interest, amountAble: interest, amountReal: interest }
    })
    .filter(({ interest }) => interest)
}

/**
 * The instalments for the rest of the principal after an early repayment. They begin on the first day whose interest
 * isn't paid yet, and end with the former ones, unless another number of months was agreed on.
 */
function planRest(loan: Doc, open: Doc[], date: string, { rest, surplusMonth, before }: Body) {
  const periods = open.flatMap((bill) => [interestPeriod(bill as Doc & PlannedLoanBill) ?? []])
  const [first = date] = periods.find(([, until]) => until && until > date) ?? []
  const begDate = first > date ? first : date
  const left = monthsBetween(begDate, open.at(-1)!.billDate)
  const monthVal = surplusMonth || left
  if (decimal(monthVal).gt(600)) refuse('剩余本金分期数不能超过600期')
  const planned = planInstalments({ ...loan, applyAmount: rest, monthVal, begDate }, before)
  const [last, end] = [planned.at(-1), periods.at(-1)?.[1]]
  if (!last || !end || end <= begDate || Number(monthVal) !== left) return planned
  const scaled = withInterestUntil(last, end)
  const amount = checkedTotal(scaled.planAmount, scaled.interest)
  const { billDate, payDateCreate } = open.at(-1)!
  return [...planned.slice(0, -1), { ...scaled, amountAble: amount, amountReal: amount, billDate, payDateCreate }]
}

/** All open instalments of a bill's loan, provided that they can be repaid at once. */
function repayableInstalments(w: World, bill: Doc) {
  const { id, lendId, type } = bill
  const open = openInstalments(w, lendId)
  const listed = w.need(loanKind, lendId).status === loanStates.locked && open.some((one) => one.id === id)
  if (type !== loanBillTypes.repayment || !listed || !isPayable(w, bill)) refuse('该账单不能提前还款')
  const begun = open.find((bill) => amounts(w, billOf(w, bill.id)).raised)
  if (begun) refuse(`第${begun.curMonthVal}期账单已支付一部分，请先付清`)
  return open
}

/** The principal that an early repayment covers, and the rest of it. */
function principalRepaid(w: World, loanId: string, { surplusAmount: seen, repayType, repayAmount }: Body) {
  const { surplusAmount } = principalFields(w, loanId)
  if (isGiven(seen) && checkedTotal(seen) !== surplusAmount) refuse('剩余本金已变化，请核对后重试')
  const planAmount = Number(repayType) === 2 ? checkedTotal(repayAmount) : surplusAmount
  if (planAmount > surplusAmount) refuse('提前还款本金不能超过剩余本金')
  if (!planAmount) refuse('请填写提前还款金额')
  return { planAmount, rest: minus(surplusAmount, planAmount) }
}

/**
 * Repays a loan early. The repayment replaces all open instalments, but not their interest for the days before. Any
 * remaining principal gets new instalments. If the repayment is refused, the old ones return.
 */
function repayEarly(body: Body, w: World) {
  const bill = w.need(loanBillKind, body.fkLendBillId)
  const open = repayableInstalments(w, bill)
  const loan = w.need(loanKind, bill.lendId)
  const { planAmount, rest } = principalRepaid(w, loan.id, body)
  const date = body.repayDate || w.today
  const interest = checkedTotal(body.repayInterest)
  const amountReal = checkedTotal(planAmount, interest, body.repayDamages)
  const common = { lendId: loan.id, status: approvalStates.draft, createName: w.member?.name }
  const early = w.add(loanBillKind, {
    ...common,
    type: loanBillTypes.early,
    billName: loanBillNames[loanBillTypes.early],
    planAmount,
    interest,
    amountAble: amountReal,
    amountReal,
    billDate: date,
    payDateCreate: date,
    billMemo: '',
  })
  for (const { id } of adjustableInstalments(w, loan.id)) w.put(loanBillKind, id, { replacedBy: early.id })
  const isRefused = ({ type, status }: Doc) => type === loanBillTypes.early && status === approvalStates.rejected
  const refused = w.by(loanBillKind, 'lendId', loan.id).findLast(isRefused)
  if (refused) reassignDecisions(w, refused.id, early.id)

  const past = open
    .map((bill) => withInterestCutAt(bill as Doc & PlannedLoanBill, date))
    .filter((bill) => bill.interest)
  const before = past.at(-1)?.curMonthVal ?? open[0]!.curMonthVal - 1
  const planned = rest ? planRest(loan, open, date, { ...body, rest, before }) : []
  // interest for the days before is due no later than the last principal
  const latest = planned.at(-1)?.payDateCreate ?? date
  const due = (day: string) => (day < latest ? day : latest)
  const left = interestInstalments(past, interest).map((bill) => ({
    ...bill,
    billDate: due(bill.billDate),
    payDateCreate: due(bill.payDateCreate),
  }))
  for (const bill of [...left, ...planned]) w.add(loanBillKind, { ...bill, ...common, followsOn: early.id })
  submitPayment(w, early, { planAmount, interest, damages: body.repayDamages, billActive: body.billActive })
}

serveTo(keepsLoans, leaseBaseApi, {
  saveRentLendBill: (body, w) => (Number(body.operateType) === 2 ? correctBill : adjustInterest)(body, w),
  updateRentLendBillPayCreateDate({ id, interest, amountReal, billActive }, w) {
    const bill = usableBill(w, id)
    if (comesIn(bill)) refuse('该账单为收款账单，请登记收款')
    // a corrected bill may differ from its principal and interest, until other interest is typed
    const amount =
      checkedTotal(amountReal) === bill.amountReal ? bill.amountReal : checkedTotal(bill.planAmount, interest)
    if (amount < amounts(w, billOf(w, id)).raised) refuse('支付金额不能小于已付金额')
    // the remark from the draft counts until the first payment is submitted
    const remark = billActive || (bill.levels ? '' : bill.billActive)
    submitPayment(w, bill, { planAmount: bill.planAmount, interest, billActive: remark, amount })
  },
  dealRentLendBill: repayEarly,
})
serveTo(seesLoans, leaseBaseApi, {
  getDetailRentLendBill({ reqId }, w) {
    const bill = w.need(loanBillKind, reqId)
    const payment = w.by('Payment', 'billId', bill.id).findLast(({ cashDate }) => cashDate)
    return {
      ...show(loanBillKind, bill, w),
      // a correction begins with what was refused
      ...(isCorrectable(w, bill) && {
        planAmountSubmit: bill.planAmountSubmit,
        interestSubmit: bill.interestSubmit,
        amountSubmit: bill.amountSubmit,
        refused: {
          interest: bill.interestSubmit,
          // the principal may have changed since, when another instalment was corrected
          amountReal: sum([bill.planAmount, minus(bill.amountSubmit, bill.planAmountSubmit)]),
        },
      }),
      ...principalFields(w, bill.lendId),
      recallable: mayRecall(w, loanBillKind, bill),
      auditList: documentHistory(w, bill),
      ...(payment && {
        fkAccountName: w.get('RentAccount', payment.fkAccountId)?.name,
        picPaths: payment.picPaths,
        memo: payment.memo,
      }),
    }
  },
})
serveTo(keepsLoans, workOvertimeApi, {
  lendBillDelay({ reqId, time }, w) {
    const { id, payDateCreate } = usableBill(w, reqId)
    if (!(time >= payDateCreate)) refuse('新的账单日不能早于原计划日期')
    w.put(loanBillKind, id, { payDateCreate: time })
  },
})
