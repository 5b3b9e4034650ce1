/** Calendar arithmetic for contract terms, which the app shows and the service makes bills of. */
import dayjs, { type ConfigType } from 'dayjs'
import { formatDate, getDayDate, getDiffDays, isBlank } from '@/utils/common'

const yearMonthDay = (date: string) => date.split('-').map(Number) as [number, number, number]
const dateText = (year: number, month: number, day: number) =>
  dayjs(new Date(year, month - 1, day)).format('YYYY-MM-DD')

export const isDay = (text: unknown): text is string => typeof text === 'string' && /^\d{4}-\d\d-\d\d$/.test(text)

/** The same day some months later. If that month is too short, the first of the following one. */
export function addTermMonths(date: string, months: number) {
  const [year, month, day] = yearMonthDay(date)
  const length = new Date(year, month + months, 0).getDate()
  return day <= length ? dateText(year, month + months, day) : dateText(year, month + months + 1, 1)
}

/** The last day of a date's month; "2026-02" works, too. */
export const monthEnd = (day: ConfigType) => formatDate(dayjs(day).endOf('month'))

export const addDays = (date: string, days: number) => getDayDate(days, date)

/** The last day of a term of whole years. */
export const termEnd = (begDate: string, years: number) => addDays(addTermMonths(begDate, 12 * years), -1)

interface Term {
  begDate?: string | null
  endDate?: string | null
}
const termDays = ({ begDate, endDate }: Term) => getDiffDays(begDate, endDate) ?? 0

/** Only terms of about a year or more have rent-free time, and only those of about two years have increases. */
export const hasFreeTime = (term: Term) => termDays(term) > 360
export const hasIncrease = (term: Term) => termDays(term) > 700

const cycles: Record<string, string> = { 0: '一次性付', 1: '月付', 3: '季付', 6: '半年付', 12: '年付' }

/** The name of a stored payment cycle in months; empty for unusual cycles and those in days. */
export const usualCycleName = ({ periodVal, periodUnit }: { periodVal?: unknown; periodUnit?: unknown }) =>
  Number(periodUnit) === 2 || isBlank(periodVal) ? '' : (cycles[Number(periodVal)] ?? '')

/** The name of any payment cycle: 日付, 每2个月付. */
export function cycleWords(cycle: { periodVal?: unknown; periodUnit?: unknown }) {
  const count = Math.abs(Number(cycle.periodVal))
  if (Number(cycle.periodUnit) === 2) return count === 1 ? '日付' : `每${count}日付`
  return usualCycleName(cycle) || `每${count}个月付`
}
