import dayjs from 'dayjs'
import { given } from '../kernel/kind'

export type Days = [first: string, last: string]

/** The month, quarter, half or year in which a day lies. */
function around(date: string, months: number): Days {
  const day = dayjs(date)
  const first = day.startOf('month').subtract(day.month() % months, 'month')
  return [first.format('YYYY-MM-DD'), first.add(months, 'month').subtract(1, 'day').format('YYYY-MM-DD')]
}

/** the end of a period that has none */
export const always = '9999-12-31'

const range = (first: unknown, last: unknown): Days | undefined =>
  given(first) || given(last) ? [String(first || ''), String(last || always)] : undefined

/** in months, by the codes of the two kinds of period tabs; 0 is a period of its own */
const dateRanges = [0, 1, 3, 6, 12, 0]
const times = [0, 1, 3, 12, 0]

/** The days that a query asks about, whichever of its keys say so; nothing means all. */
export function period(today: string, query: Record<string, any>): Days | undefined {
  const { dateRangeType, timeType, staticParam, billYear, billQuarter } = query
  // dates of another tab may still stand in the query
  const months = given(dateRangeType) ? dateRanges[dateRangeType] : times[timeType]
  const year = String(staticParam ?? '').slice(0, 4)
  if (months) return around(months > 3 && year && !today.startsWith(year) ? `${year}-12-31` : today, months)
  if (Number(dateRangeType) === 5 && given(query.yearMonthVal)) return around(`${query.yearMonthVal}-01`, 1)
  if (given(billQuarter)) return around(`${billYear}-${String(3 * billQuarter).padStart(2, '0')}-01`, 3)
  const chosen = range(query.staticBegTime, query.staticEndTime) ?? range(query.startTime, query.endTime)
  if (chosen) return chosen
  const keys = ['staticDateStr', 'billYearMonth', 'yearMonthVal', 'yearMonth', 'staticParam', 'billYear']
  const text = String(keys.map((key) => query[key]).find(given) ?? '')
  if (!text) return undefined
  if (text.length > 7) return [text, text]
  return text.length > 4 ? around(`${text}-01`, 1) : around(`${text}-01-01`, 12)
}

export const within = (date: string, days: Days | undefined) => !days || (date >= days[0] && date <= days[1])

/** The twelve months of a year, as "2026-03". */
export const monthsOf = (year: unknown) =>
  Array.from({ length: 12 }, (_, month) => `${year}-${String(month + 1).padStart(2, '0')}`)

const weekdays = '日一二三四五六'
/** 星期二; nothing for what has no day. */
export const weekday = (time: unknown) => (given(time) ? `星期${weekdays[dayjs(String(time)).day()]}` : '')
