import Big from 'big.js'
import dayjs, { type ConfigType } from 'dayjs'
import { decimal, round, sum, type Amount } from './money'

const weekdaysFromSunday = ['星期天', '星期一', '星期二', '星期三', '星期四', '星期五', '星期六']

const formatMoment = (moment: dayjs.Dayjs, form: string) => (moment.isValid() ? moment.format(form) : '')

/** 2024-03-05; empty for an invalid date. */
export const formatDate = (time: ConfigType) => formatMoment(dayjs(time ?? null), 'YYYY-MM-DD')

/** Today, or with kind 2 the current month. */
export const getNowDate = (kind?: number | string) =>
  formatMoment(dayjs(), Number(kind) === 2 ? 'YYYY-MM' : 'YYYY-MM-DD')

export const getNowFormatTime = () => formatMoment(dayjs(), 'YYYY-MM-DD HH:mm:ss')

/** The current time for headings; with kind 1 only the day. */
export function getNowTime(kind?: number) {
  const now = dayjs()
  return formatMoment(now, kind === 1 ? 'YYYY/MM/DD\t' : 'YYYY年MM月DD日\tHH:mm:ss\t') + weekdaysFromSunday[now.day()]
}

/** The day n days after the given one, or after today. */
export const getDayDate = (days: number, date?: string | null) => formatDate(dayjs(date || undefined).add(days, 'day'))

/** The number of days between two dates in any order; undefined if one is missing. */
export function getDiffDays(a?: string | null, b?: string | null) {
  // dates without a time are read as UTC, where every day has 24 hours
  const days = Math.abs(Date.parse(formatDate(a)) - Date.parse(formatDate(b))) / 86_400_000
  return Number.isNaN(days) ? undefined : days
}

/** The same day some months later, or the last day of a shorter month. */
export const dateSetMonth = (date: ConfigType, months: number | string) =>
  formatDate(dayjs(date ?? null).add(Math.trunc(Number(months)), 'month'))

export const monthStartToNow = () => [formatDate(dayjs().startOf('month')), getNowDate()] as const

/** The first of the seven days that end today. */
export const beforeWeekDate = () => getDayDate(-6)

/** Checks return an error message, or an empty text. */
export const checkPhone = (text: Amount) => (/^1[3-9]\d{9}$/.test(String(text)) ? '' : '手机号格式不正确')

export const passwordRule = '密码至少8位，不能是手机号、12345678或88888888'

/** Checks a new password. Older ones may be shorter. */
export const checkNewPassword = (password: string, phone = '') =>
  password.length < 8 || [phone, '12345678', '88888888'].includes(password) ? passwordRule : ''

/** Accepts mobile, landline and foreign numbers, with or without an extension. */
export const checkTel = (text: Amount) =>
  /^(1[3-9]\d{9}|(?!1)\+?\d{7,18}((转|分机)\d+)?)$/.test(String(text).replace(/[\s()（）-]/g, '')) ? '' : checkPhone('')

/** 138****5678; other numbers than mobile ones stay unchanged. */
export const geHiddenTel = (text: Amount) => String(text ?? '').replace(/^(\d{3})\d{4}(\d{4})$/, '$1****$2')

/** The total of one field over all rows. */
export const calcCommonAmount = <Field extends string>(
  rows: readonly { [key in Field]?: Amount }[] | null | undefined,
  field: Field,
) => round(sum((rows ?? []).map((row) => row[field])))

/** Formats with two decimals; further ones are cut off, not rounded. */
export const tranTwoFixedTime = (value: Amount) => decimal(value).round(2, Big.roundDown).toNumber().toFixed(2)

/** A contract's rooms as text for cards: as many as fill two lines, then 等138间. */
export function fewRooms(names?: string | null, signs = 36) {
  const all = names ?? ''
  const end = all.lastIndexOf(',', signs)
  return end > 0 && all.length > signs + 8 ? `${all.slice(0, end)}等${all.split(',').length}间` : all
}

/** Whether a field is empty; 0 is a value. */
export const isBlank = (value: unknown) => value === undefined || value === null || value === ''

/** The names of the first few, followed by the total number, since nobody reads hundreds of names in a message. */
export const fewNames = <T>(all: readonly T[], name: (one: T) => string, counted = '项', most = 10) =>
  all.slice(0, most).map(name).join('、') + (all.length > most ? `等${all.length}${counted}` : '')

/** 东城709-张三, without missing parts */
export const joinedNames = (...names: unknown[]) =>
  names
    .filter(Boolean)
    .map((name) => fewRooms(String(name)))
    .join('-')
