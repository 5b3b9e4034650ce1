/** Makes a contract's bills from its terms. */
import Big from 'big.js'
import { getDiffDays } from '@/utils/common'
import { decimal, round, type Amount } from '@/utils/money'
import { addDays, addTermMonths, hasFreeTime, hasIncrease, isDay } from './term'

export type Side = 'lease' | 'owner'

/** The rule for due dates: some days from the bill's date, or a fixed day some months from it. */
export interface PayRule {
  payConfigType?: Amount
  payConfigValDayType?: Amount
  payConfigValDay?: Amount
  payConfigValMonthType?: Amount
  payConfigValMonth?: Amount
  payConfigFixedDay?: Amount
}

/** A contract's terms on money and time. Forms send numbers as they were typed. */
export interface Terms extends PayRule {
  begDate: string
  endDate: string
  signDate?: string | null
  periodVal?: Amount
  /** 0 one payment, 1 a cycle of months, 2 of days */
  periodUnit?: Amount
  /** the rent of a month; in cycles of days that of a day, and as one payment the whole */
  priceIssue?: Amount
  deposit?: Amount
  /** free days on leases, free months on owner contracts */
  freeMonthNum?: Amount
  /** free months in every year, on owner contracts */
  preYearMonthNum?: Amount
  begDateAfterDayNum?: Amount
  increaseStartYearNum?: Amount
  increaseIntervalYearNum?: Amount
  increaseConfigType?: Amount
  increaseConfigPercentage?: Amount
  increaseConfigAmount?: Amount
  propertyPrice?: Amount
  garbagePrice?: Amount
  otherAmount?: Amount
  commAmount?: Amount
  commAmountDesc?: string | null
}

/** Kinds of bills. A settlement and charges for being late come later than the plan. */
export const billTypes = { deposit: 1, rent: 2, property: 3, settlement: 4, other: 5, once: 6, late: 7 } as const
export const billNames = {
  1: '押金账单',
  2: '租金账单',
  3: '物业账单',
  4: '结算账单',
  5: '其他账单',
  6: '一次性费用',
  7: '逾期账单',
} as const

/** The type under which a bill is shown: one-off fees stand among the other bills. */
export const shownBillType = ({ type }: { type: number }) =>
  Number(type) === billTypes.once ? billTypes.other : Number(type)

export interface PlannedBill {
  type: keyof typeof billNames
  billName: string
  periodValCount: number
  periodNum: number
  billDate: string
  payDateCreate: string
  totalAmountAble: number
  totalAmountReal: number
  billMemo: string
  payStatus: 0
}

interface Period {
  begin: string
  end: string
  /** billed days; a month has 30 */
  days: number
  rent: Big
}

const number = (value: Amount) => decimal(value).toNumber()

/**
 * The number of billed days between two dates, without the second one. A month counts as 30 days, unless the rent is
 * `daily`.
 */
function billedDays(from: string, to: string, daily: boolean) {
  if (from >= to) return 0
  if (daily) return getDiffDays(from, to)!
  let months = 0
  while (addTermMonths(from, months + 1) <= to) months++
  return months * 30 + Math.min(30, getDiffDays(addTermMonths(from, months), to)!)
}

/**
 * Cuts the term into slices of a month, or of a day for daily cycles, always counted from the start so that no month
 * drifts. A bill covers some slices. Free days are used up from the front; increases come with a new year of the
 * contract. The slices end on the day `last`, but `hasFreeTime` and `hasIncrease` go by the whole term.
 */
function periods(side: Side, terms: Terms, last: string): Period[] {
  const size = Math.abs(Math.trunc(number(terms.periodVal))) // 0: the whole term is one bill
  const daily = number(terms.periodUnit) === 2
  const step = daily ? addDays : addTermMonths
  const start = addDays(terms.begDate, number(terms.begDateAfterDayNum))
  if (![start, last].every(isDay)) return [] // without a valid day the loop would never end

  let price = decimal(terms.priceIssue)
  let free = hasFreeTime(terms) ? number(terms.freeMonthNum) * (side === 'owner' ? 30 : 1) : 0
  let [year, newYear] = [0, terms.begDate]
  const found: Period[] = []
  for (let slice = 0, begin = start; begin <= last; begin = step(start, ++slice)) {
    while (newYear <= begin) {
      year++
      price = priceIn(year, terms)
      if (side === 'owner' && hasFreeTime(terms)) free += number(terms.preYearMonthNum) * 30
      // free days run from the beginning of the contract, or of its year, even if bills begin later
      const next = addTermMonths(terms.begDate, 12 * year)
      free = Math.max(0, free - billedDays(newYear, next < start ? next : start, daily))
      newYear = next
    }
    const end = addDays(step(start, slice + 1), -1)
    const whole = end <= last
    const days = daily ? 1 : whole ? 30 : Math.min(30, getDiffDays(begin, last)! + 1)
    if (slice === 0 || (size > 0 && slice % size === 0)) found.push({ begin, end: '', days: 0, rent: new Big(0) })
    const period = found.at(-1)!
    const spared = Math.min(free, days)
    free -= spared
    period.days += days
    period.end = whole ? end : last
    period.rent = period.rent.plus(price.times(days - spared).div(daily ? 1 : 30))
  }
  // a single payment is the agreed amount itself, however long the term
  if (side === 'lease' && size === 0 && number(terms.periodUnit) === 0 && found[0]) {
    const length = (end: string) => getDiffDays(start, end)! + 1
    found[0].rent = decimal(terms.priceIssue).times(length(last)).div(length(terms.endDate))
  }
  return found
}

/** The price of a month or a day in a year of the contract; the first year is 1. */
function priceIn(year: number, terms: Terms) {
  const from = number(terms.increaseStartYearNum) || 2
  const every = Math.trunc(number(terms.increaseIntervalYearNum))
  const rises = (next: number) => next === from || (every > 0 && next > from && (next - from) % every === 0)
  let price = decimal(terms.priceIssue)
  if (hasIncrease(terms)) for (let next = 1; next <= year; next++) if (rises(next)) price = raisedPrice(price, terms)
  return price
}

/** The `priceIssue` that applies on a day, with its increases. */
export function rentOn(day: string, terms: Terms): number {
  // a single payment has no increases
  if (number(terms.periodUnit) === 0) return number(terms.priceIssue)
  let year = 1
  while (addTermMonths(terms.begDate, 12 * year) <= day) year++
  return priceIn(year, terms).toNumber()
}

const raisedPrice = (price: Big, { increaseConfigType, increaseConfigAmount, increaseConfigPercentage }: Terms) =>
  (number(increaseConfigType) === 2
    ? price.plus(decimal(increaseConfigAmount))
    : price.times(decimal(increaseConfigPercentage).div(100).plus(1))
  ).round(2)

/** A day of the month some months later, or the last day of a shorter month. */
export function dayOfMonth(date: string, months: number, day: number) {
  const month = addTermMonths(`${date.slice(0, 7)}-01`, months)
  const last = addDays(addTermMonths(month, 1), -1)
  const found = addDays(month, (day || 1) - 1)
  return found < last ? found : last
}

/** The due date of a bill by its payment rule. */
export function billDueDay(date: string, terms: PayRule) {
  const signed = (size: Amount, direction: Amount) => number(size) * (number(direction) === 1 ? -1 : 1)
  if (number(terms.payConfigType) !== 2) return addDays(date, signed(terms.payConfigValDay, terms.payConfigValDayType))
  return dayOfMonth(date, signed(terms.payConfigValMonth, terms.payConfigValMonthType), number(terms.payConfigFixedDay))
}

/** The due date, but not before the signing, unless the bill itself is dated earlier. */
function plannedDay(date: string, terms: Terms) {
  const [day, signed] = [billDueDay(date, terms), terms.signDate || '']
  return date >= signed && day < signed ? signed : day
}

/**
 * All bills that follow from the terms, or only those for the time up to `until`. `area` is that of the rooms, in
 * square metres.
 */
export function planBills(side: Side, terms: Terms, area: Amount, until = terms.endDate): PlannedBill[] {
  const bill = (type: PlannedBill['type'], date: string, amount: Big, memo: string, no = 0): PlannedBill => ({
    type,
    billName: billNames[type],
    periodValCount: no,
    periodNum: no,
    billDate: date,
    payDateCreate: plannedDay(date, terms),
    totalAmountAble: round(amount.toString()),
    totalAmountReal: round(amount.toString()),
    billMemo: memo,
    payStatus: 0,
  })
  const all = periods(side, terms, until < terms.endDate ? until : terms.endDate)
  const each = (type: PlannedBill['type'], amount: (period: Period) => Big) =>
    all.map((period, index) => bill(type, period.begin, amount(period), `${period.begin} ~ ${period.end}`, index + 1))
  const monthly = (type: PlannedBill['type'], fee: Big) =>
    fee.eq(0) ? [] : each(type, ({ days }) => fee.times(days).div(30))
  const once = (type: PlannedBill['type'], amount: Amount, memo: string) =>
    decimal(amount).eq(0) ? [] : [bill(type, terms.begDate, decimal(amount), memo)]

  return [
    ...once(1, terms.deposit, `${terms.begDate} ~ ${terms.endDate}`),
    ...each(2, ({ rent }) => rent),
    ...monthly(3, decimal(terms.propertyPrice).times(decimal(area)).plus(decimal(terms.garbagePrice))),
    ...(side === 'lease' ? monthly(5, decimal(terms.otherAmount)) : []),
    ...(side === 'lease' ? once(6, terms.commAmount, terms.commAmountDesc ?? '') : []),
  ]
}
