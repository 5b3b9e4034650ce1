import dayjs from 'dayjs'
import { quarterNames } from '../../src/records/quarters'
import { groupBy } from '../../src/utils/groupBy'
import { isGiven } from '../kernel/kind'

export type Days = [first: string, last: string]

/** The month, quarter, half or year in which a day lies. */
function periodAround(date: string, months: number): Days {
  const day = dayjs(date)
  const first = day.startOf('month').subtract(day.month() % months, 'month')
  return [first.format('YYYY-MM-DD'), first.add(months, 'month').subtract(1, 'day').format('YYYY-MM-DD')]
}

/** the last day of an open period */
export const openEnd = '9999-12-31'

const range = (first: unknown, last: unknown): Days | undefined =>
  isGiven(first) || isGiven(last) ? [String(first || ''), String(last || openEnd)] : undefined

/** lengths in months by the codes of the two kinds of period tabs; 0 is a custom period */
const rangeMonths = [0, 1, 3, 6, 12, 0]
const timeMonths = [0, 1, 3, 12, 0]

/** The days of a query, from any of its keys; undefined means all. */
export function period(today: string, query: Record<string, any>): Days | undefined {
  const { dateRangeType, timeType, staticParam, billYear, billQuarter } = query
  // the query may still have the dates of another tab
  const months = isGiven(dateRangeType) ? rangeMonths[dateRangeType] : timeMonths[timeType]
  const year = String(staticParam ?? '').slice(0, 4)
  if (months) return periodAround(months > 3 && year && !today.startsWith(year) ? `${year}-12-31` : today, months)
  if (Number(dateRangeType) === 5 && isGiven(query.yearMonthVal)) return periodAround(`${query.yearMonthVal}-01`, 1)
  if (isGiven(billQuarter)) return periodAround(`${billYear}-${String(3 * billQuarter).padStart(2, '0')}-01`, 3)
  const chosen = range(query.staticBegTime, query.staticEndTime) ?? range(query.startTime, query.endTime)
  if (chosen) return chosen
  const keys = ['staticDateStr', 'billYearMonth', 'yearMonthVal', 'yearMonth', 'staticParam', 'billYear']
  const text = String(keys.map((key) => query[key]).find(isGiven) ?? '')
  if (!text) return undefined
  if (text.length > 7) return [text, text]
  return text.length > 4 ? periodAround(`${text}-01`, 1) : periodAround(`${text}-01-01`, 12)
}

export const isWithin = (date: string, days: Days | undefined) => !days || (date >= days[0] && date <= days[1])

/** The twelve months of a year in the format "2026-03". */
export const monthsOfYear = (year: unknown) =>
  Array.from({ length: 12 }, (_, month) => `${year}-${String(month + 1).padStart(2, '0')}`)

const weekdays = '日一二三四五六'
/** 星期二; empty without a date. */
export const weekday = (time: unknown) => (isGiven(time) ? `星期${weekdays[dayjs(String(time)).day()]}` : '')

export const quarterOf = (date: string) => Math.ceil(Number(date.slice(5, 7)) / 3)

/** Groups the rows of a year by quarter and month, without empty ones. */
export function groupByQuarter<Row>(rows: readonly Row[], dateOf: (row: Row) => string) {
  const inOrder = rows.toSorted((a, b) => dateOf(a).localeCompare(dateOf(b)))
  return groupBy(inOrder, (row) => quarterOf(dateOf(row))).map((quarter) => ({
    name: quarterNames[quarterOf(dateOf(quarter[0]!)) - 1]!,
    rows: quarter,
    months: groupBy(quarter, (row) => dateOf(row).slice(0, 7)).map((month) => ({
      month: dateOf(month[0]!).slice(0, 7),
      rows: month,
    })),
  }))
}
