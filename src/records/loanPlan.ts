/** Makes a loan's bills from its terms. */
import Big from 'big.js'
import dayjs from 'dayjs'
import { dateSetMonth } from '@/utils/common'
import { decimal, minus, round, sum, type Amount } from '@/utils/money'
import { dayOfMonth, billDueDay, type PayRule } from './billPlan'
import { addDays } from './term'

/** A loan's terms. Forms send numbers as they were typed. */
export interface LoanTerms extends PayRule {
  /** 1 borrowed, 2 lent */
  type?: Amount
  begDate: string
  applyAmount?: Amount
  /** instalments, one a month */
  monthVal?: Amount
  /** in percent */
  rateYear?: Amount
  /** 1 all at the end, 2 interest first, 3 equal instalments, 4 equal principal, 5 equal principal and interest */
  repayMethod?: Amount
  billDayVal?: Amount
}

/** Kinds of bills. The last one comes when a loan is repaid before time. */
export const loanBillTypes = { taken: 1, repayment: 2, given: 3, collection: 4, early: 5 } as const
export const loanBillNames = {
  1: '借入账单',
  2: '还款账单',
  3: '借出账单',
  4: '收款账单',
  5: '提前还款账单',
} as const
export type LoanBillType = keyof typeof loanBillNames

/** Whether a bill is a planned instalment, of a taken or a given loan. */
export const isInstalment = ({ type }: Record<string, unknown>) =>
  type === loanBillTypes.repayment || type === loanBillTypes.collection

/** Whether a bill is income, which is collected; bills that cost money need an approval first. */
export const comesIn = ({ type }: Record<string, any>) =>
  Number(type) === loanBillTypes.taken || Number(type) === loanBillTypes.collection

export interface PlannedLoanBill {
  type: LoanBillType
  /** number of the instalment */
  curMonthVal?: number
  billName: string
  /** principal */
  planAmount: number
  interest: number
  /** the computed amount, and the amount due after adjustments */
  amountAble: number
  amountReal: number
  billDate: string
  payDateCreate: string
  billMemo: string
}

const wholeNumber = (value: Amount) => Math.trunc(decimal(value).toNumber())

export const instalmentCount = ({ monthVal }: Pick<LoanTerms, 'monthVal'>) => Math.max(1, wholeNumber(monthVal))

/** The last day of a loan's term; empty where a term is not agreed on. */
export const loanEndDate = ({ begDate, monthVal }: Pick<LoanTerms, 'begDate' | 'monthVal'>) =>
  begDate && monthVal ? dateSetMonth(addDays(begDate, -1), wholeNumber(monthVal)) : ''

/** The monthly payment that makes all instalments equal, interest included. */
function equalInstalment(principal: number, yearly: number, count: number) {
  const rate = yearly / 1200
  return round(rate ? (principal * rate) / -Math.expm1(-count * Math.log1p(rate)) : principal / count)
}

/** Principal and interest of each instalment. The last one takes the rounding difference of the principal. */
function instalmentParts(terms: LoanTerms): [principal: number, interest: number][] {
  const method = wholeNumber(terms.repayMethod)
  const count = instalmentCount(terms)
  const principal = round(terms.applyAmount)
  const yearly = decimal(terms.rateYear)
  const interestOn = (amount: number, months = 1) =>
    round(decimal(amount).times(yearly).times(months).div(1200).toFixed())

  if (method === 1) return [[principal, interestOn(principal, count)]]
  const equal = equalInstalment(principal, yearly.toNumber(), count)
  const share = method === 2 ? 0 : decimal(principal).div(count).round(2, Big.roundDown).toNumber()
  let rest = principal
  return Array.from({ length: count }, (_, index) => {
    const interest = interestOn(method === 5 ? principal : rest)
    const planned = method === 3 ? minus(equal, interest) : share
    const part = index === count - 1 ? rest : Math.min(planned, rest)
    rest = minus(rest, part)
    return [part, interest]
  })
}

/** The interest period of an instalment as text; `until` is the first day after it. */
const interestMemo = (from: string, until: string) => `计息期 ${from} ~ ${addDays(until, -1)}`
/** The first day of an instalment's interest period, and the first day after it. */
export function interestPeriod({ billMemo }: Pick<PlannedLoanBill, 'billMemo'>) {
  const [from, last] = billMemo.match(/\d{4}-\d\d-\d\d/g) ?? []
  return from && last ? ([from, addDays(last, 1)] as const) : undefined
}

/** The months between two days: whole ones, and the remaining days as thirtieths. */
function monthsBetween(from: string, until: string) {
  let months = dayjs(until).diff(from, 'month')
  while (dateSetMonth(from, months) > until) months--
  return months + Math.min(1, dayjs(until).diff(dateSetMonth(from, months), 'day') / 30)
}

type Interest = Pick<PlannedLoanBill, 'interest' | 'billMemo'>

/** The instalment with its interest up to `day` only, for when the principal is repaid on that day. */
export const withInterestCutAt = <Bill extends Interest>(bill: Bill, day: string) =>
  day >= (interestPeriod(bill)?.[1] ?? '') ? bill : withInterestUntil(bill, day)

/** The instalment with its interest up to `day`, which may also be later than planned. */
export function withInterestUntil<Bill extends Interest>(bill: Bill, day: string) {
  const [from, until] = interestPeriod(bill) ?? []
  if (!from || !until) return bill
  if (day <= from) return { ...bill, interest: 0 }
  const share = monthsBetween(from, day) / monthsBetween(from, until)
  return { ...bill, interest: round(bill.interest * share), billMemo: interestMemo(from, day) }
}

/** The instalments, one in each following month. `before` is the number of earlier instalments. */
export function planInstalments(terms: LoanTerms, before = 0): PlannedLoanBill[] {
  const type = wholeNumber(terms.type) === 2 ? 4 : 2
  const all = instalmentParts(terms)
  const last = instalmentCount(terms)
  return all
    .map(([planAmount, interest], index) => {
      const month = all.length === 1 ? last : index + 1
      const billDate = dayOfMonth(terms.begDate, month, wholeNumber(terms.billDayVal))
      const due = billDueDay(billDate, terms)
      const from = dateSetMonth(terms.begDate, all.length === 1 ? 0 : index)
      const amount = sum([planAmount, interest])
      return {
        type,
        curMonthVal: before + index + 1,
        billName: loanBillNames[type],
        planAmount,
        interest,
        amountAble: amount,
        amountReal: amount,
        billDate,
        // a repayment isn't due before the loan is paid out
        payDateCreate: due > terms.begDate ? due : terms.begDate,
        billMemo: interestMemo(from, dateSetMonth(terms.begDate, month)),
      } as const
    })
    .filter(({ amountReal }) => amountReal > 0)
}

/** All bills of a new loan: the payout, then the instalments. */
export function planLoan(terms: LoanTerms): PlannedLoanBill[] {
  const type = wholeNumber(terms.type) === 2 ? 3 : 1
  const amount = round(terms.applyAmount)
  const first = {
    type,
    billName: loanBillNames[type],
    planAmount: amount,
    interest: 0,
    amountAble: amount,
    amountReal: amount,
    billDate: terms.begDate,
    payDateCreate: terms.begDate,
    billMemo: '',
  } as const
  return [first, ...planInstalments(terms)]
}
