/*
 * Turns the amounts of a loan bill into labelled figures for display. The bill's type decides
 * which amounts are planned: a payout shows its principal alone, while a repayment or collection
 * shows principal, interest and total through `dueFigures`. The direction picks the wording, “out”
 * for what is paid and “in” for what is received.
 */
import type { Figure } from '@/components/figureRow/figureRow.vue'
import type { RentLendBill } from '@/records/loan'
import { loanBillTypes } from '@/records/loanPlan'
import { price } from '@/utils/money'

type Bill = Pick<RentLendBill, 'type' | 'planAmount' | 'interest' | 'amountReal'> & Partial<RentLendBill>

/**
 * The order is principal, interest, total. `dueFigures` and `doneFigures` pair labels with amounts
 * by index, so a change of order here must be made there too.
 */
const dueLabels = { out: ['应付本金', '应付利息', '应付总额'], in: ['应收本金', '应收利息', '应收总额'] } as const
const doneLabels = { out: ['实付本金', '实付利息', '实付总额'], in: ['实收本金', '实收利息', '实收总额'] } as const
type Direction = keyof typeof dueLabels

/** The amounts due: principal, interest and total. */
export const dueFigures = (bill: Bill, direction: Direction): Figure[] =>
  [bill.planAmount, bill.interest, bill.amountReal].map((amount, at) => [dueLabels[direction][at]!, price(amount)])

/** The submitted or received amounts. */
export const doneFigures = (bill: Bill, direction: Direction): Figure[] =>
  [bill.planAmountSubmit, bill.interestSubmit, bill.amountSubmit].map((amount, at) => [
    doneLabels[direction][at]!,
    price(amount),
  ])

/** The planned amounts of a bill. */
export function plannedFigures(bill: Bill): Figure[] {
  // `Number` lets a type that arrives as text match as well.
  switch (Number(bill.type)) {
    case loanBillTypes.taken:
      return [['借入本金', price(bill.planAmount)]]
    case loanBillTypes.repayment:
      return dueFigures(bill, 'out')
    case loanBillTypes.given:
      return [['借出本金', price(bill.planAmount)]]
    case loanBillTypes.collection:
      return dueFigures(bill, 'in')
    // A bill of another type, or without one, has no figures.
    default:
      return []
  }
}

/** The principal, if the bill is for the loan's payout. */
export const payoutFigures = (bill: Bill) => ([1, 3].includes(Number(bill.type)) ? plannedFigures(bill) : [])

/**
 * Period 3 gives “3期、” before the name; without a period, or with 0, the name stands alone.
 */
export const billTitle = ({ curMonthVal, billName }: Pick<RentLendBill, 'curMonthVal' | 'billName'>) =>
  `${curMonthVal ? `${curMonthVal}期、` : ''}${billName}`

/** Whether the user can act on a bill. */
export const mayActOnBill = ({ payStatus, showBtnFlag, status }: RentLendBill) =>
  Number(payStatus) !== 2 && Number(showBtnFlag) === 1 && Number(status) === 1
