import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { loanBillNames, planInstalments } from '../../../src/records/loanPlan'
import { decimal, minus, round } from '../../../src/utils/money'
import { show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { states, submit, timeline } from '../../model/approvals'
import { comesIn, lend, lendBill, openInstalments, owed, seesLoans } from './loan'
import { adjust, total } from './terms'

type Body = Record<string, any>

/** Pages may still show instalments that an early repayment has replaced: their principal must not be paid twice. */
const isRunning = (w: World, id: unknown) => {
  const { showBtnFlag, payStatus, replacedBy } = show(lendBill, w.need(lendBill, id), w)
  return Boolean(showBtnFlag) && payStatus !== 2 && !replacedBy
}

/** A bill on which something can be done now. */
export function openBill(w: World, id: unknown): Doc {
  const bill = w.need(lendBill, id)
  if (!isRunning(w, id) || bill.status !== states.draft) refuse('该账单当前不可操作，请刷新后重试')
  return bill
}

/** Puts a payment forward for approval. */
function askFor(w: World, bill: Doc, { planAmount, interest, damages, billActive }: Body) {
  const amountSubmit = total(planAmount, interest, damages)
  if (!amountSubmit) refuse('请填写正确的金额')
  w.put(lendBill, bill.id, {
    planAmountSubmit: round(planAmount),
    interestSubmit: round(interest),
    damagesSubmit: round(damages),
    amountSubmit,
    billActive,
  })
  submit(w, lendBill, bill.id)
}

/** A bill that was returned is put right, and put forward again. */
function correct(body: Body, w: World) {
  const bill = w.need(lendBill, body.id)
  const { planAmount, interest, amountAble, amountReal, billActive } = body
  if (bill.status !== states.rejected || bill.type === 5) refuse('该账单未被退回，不能修改')
  if (!isRunning(w, bill.id)) refuse('该账单当前不可操作，请刷新后重试')
  const amount = total(planAmount, interest)
  if (amount !== round(amountReal)) refuse('复核金额应等于本金与利息之和')
  w.put(lendBill, bill.id, {
    planAmount: round(planAmount),
    interest: round(interest),
    amountAble: total(amountAble),
    amountReal: amount,
  })
  askFor(w, bill, { planAmount, interest, billActive })
}

/** months from one day's to another's, at least one */
const monthsUntil = (from: string, to: string) => {
  const month = (date: string) => Number(date.slice(0, 4)) * 12 + Number(date.slice(5, 7))
  return Math.max(1, month(to) - month(from))
}

/**
 * What is repaid at once takes the place of all open instalments. If that is not all that is owed, the rest is planned
 * anew. A refusal brings the old instalments back.
 */
function repayEarly(body: Body, w: World) {
  const { id, lendId, type } = w.need(lendBill, body.fkLendBillId)
  const loan = w.need(lend, lendId)
  const open = openInstalments(w, lendId)
  if (type !== 2 || !isRunning(w, id) || !open.some((bill) => bill.id === id)) refuse('该账单不能提前还款')
  const { surplusAmount } = owed(w, loan.id)
  const planAmount = Number(body.repayType) === 2 ? total(body.repayAmount) : surplusAmount
  if (planAmount > surplusAmount) refuse('提前还款本金不能超过剩余本金')
  if (!planAmount) refuse('请填写提前还款金额')
  const date = body.repayDate || w.today
  const interest = total(body.repayInterest)
  const amountReal = total(planAmount, interest, body.repayDamages)
  const early = w.add(lendBill, {
    ...{ lendId: loan.id, type: 5, billName: loanBillNames[5], status: states.draft, createName: w.member?.name },
    ...{ planAmount, interest, amountAble: amountReal, amountReal, billDate: date, payDateCreate: date, billMemo: '' },
  })
  for (const { id } of open) w.put(lendBill, id, { replacedBy: early.id })

  const rest = minus(surplusAmount, planAmount)
  const monthVal = body.surplusMonth || monthsUntil(date, open.at(-1)!.billDate)
  if (decimal(monthVal).gt(600)) refuse('剩余本金分期数不能超过600期')
  const terms = { ...(loan as Doc & { begDate: string }), applyAmount: rest, monthVal, begDate: date }
  const planned = rest ? planInstalments(terms, open[0]!.curMonthVal - 1) : []
  for (const bill of planned)
    w.add(lendBill, {
      ...bill,
      lendId: loan.id,
      status: states.draft,
      followsOn: early.id,
      createName: early.createName,
    })
  askFor(w, early, { planAmount, interest, damages: body.repayDamages, billActive: body.billActive })
}

serveTo(seesLoans, leaseBaseApi, {
  saveRentLendBill: (body, w) => (Number(body.operateType) === 2 ? correct : adjust)(body, w),
  updateRentLendBillPayCreateDate({ id, interest, billActive }, w) {
    const bill = openBill(w, id)
    if (comesIn(bill)) refuse('该账单为收款账单，请登记收款')
    askFor(w, bill, { planAmount: bill.planAmount, interest, billActive })
  },
  dealRentLendBill: repayEarly,
  getDetailRentLendBill({ reqId }, w) {
    const bill = w.need(lendBill, reqId)
    const { status, levels = [], curAuditLevel } = bill
    const payment = w.by('Payment', 'billId', bill.id).findLast(({ cashDate }) => cashDate)
    return {
      ...show(lendBill, bill, w),
      ...owed(w, bill.lendId),
      auditList: timeline(w, 'docId', bill.id, status === states.pending ? levels[curAuditLevel - 1] : undefined),
      ...(payment && {
        fkAccountName: w.get('RentAccount', payment.fkAccountId)?.name,
        picPaths: payment.picPaths,
        memo: payment.memo,
      }),
    }
  },
})
serveTo(seesLoans, workOvertimeApi, {
  lendBillDelay({ reqId, time }, w) {
    const { id, payDateCreate } = openBill(w, reqId)
    if (!(time >= payDateCreate)) refuse('新的账单日不能早于原计划日期')
    w.put(lendBill, id, { payDateCreate: time })
  },
})
