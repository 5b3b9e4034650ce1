/*
 * Pins the results of the date, phone, money and name helpers and of `lunarDay`. The clock stands
 * still at a set moment in each test, so results that depend on today can be written as fixed
 * text.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as common from './common'
import { lunarDay } from './lunar'

// Months count from 0, so this is 3 March, a Sunday; the single digits show that months, days and
// times are padded with zeros.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 2, 3, 9, 7, 2) }))
afterEach(() => void vi.useRealTimers())

test('the current time is returned in all formats of the app', () => {
  expect(common.getNowDate()).toBe('2024-03-03')
  expect(common.getNowDate('2')).toBe('2024-03')
  expect(common.getNowFormatTime()).toBe('2024-03-03 09:07:02')
  expect(common.getNowTime(1)).toBe('2024/03/03\t星期天')
  expect(common.getNowTime()).toBe('2024年03月03日\t09:07:02\t星期天')
  expect(common.monthStartToNow()).toEqual(['2024-03-01', '2024-03-03'])
  expect(common.beforeWeekDate()).toBe('2024-02-26')
})

// An empty date falls back to today, while unreadable text stays invalid and gives an empty
// result.
test.each([
  [-1, '2024-03-01', '2024-02-29'],
  [1, '2023-12-31', '2024-01-01'],
  [1, '', '2024-03-04'],
  [1, 'abc', ''],
])('the date %i days from "%s" is "%s"', (days, date, result) => {
  expect(common.getDayDate(days, date)).toBe(result)
})

test.each([
  ['2024-02-28', '2024-03-01', 2],
  ['2024-03-01', '2024-02-28', 2],
  ['2024-01-01', '2025-01-01', 366],
  ['2024-03-01', '2024-03-01', 0],
  ['', '2024-03-01', undefined],
  ['2024-03-01', undefined, undefined],
])('the difference between "%s" and "%s" is %s days', (a, b, days) => {
  expect(common.getDiffDays(a, b)).toBe(days)
})

test.each([
  ['2024-03-14', 12, '2025-03-14'],
  ['2024-11-10', '3', '2025-02-10'],
  ['2024-01-31', 1, '2024-02-29'],
  ['2024-03-31', -1, '2024-02-29'],
  ['2024-01-31', 1.9, '2024-02-29'],
  [undefined, 1, ''],
])('%s moved by %s months is "%s"', (date, months, result) => {
  expect(common.dateSetMonth(date, months)).toBe(result)
})

test('a mobile number needs eleven digits and a valid prefix', () => {
  expect(common.checkPhone('13812345678')).toBe('')
  for (const wrong of ['12812345678', '1381234567', '138123456789', '138 2345678', '', undefined])
    expect(common.checkPhone(wrong)).toBe('手机号格式不正确')
})

test('only a mobile number is masked', () => {
  expect(common.geHiddenTel('13812345678')).toBe('138****5678')
  expect(common.geHiddenTel('0755-1234567')).toBe('0755-1234567')
  expect(common.geHiddenTel(null)).toBe('')
})

test('the total of a field is exact, and ignores empty values', () => {
  expect(common.calcCommonAmount([{ fee: 0.1 }, { fee: '0.2' }, { fee: '' }, { fee: null }, {}], 'fee')).toBe(0.3)
  // 1.004 + 0.001 = 1.005 is rounded once, after adding, to 1.01; rounding each value first would
  // give 1.00.
  expect(common.calcCommonAmount([{ fee: '1.004' }, { fee: '0.001' }], 'fee')).toBe(1.01)
  expect(common.calcCommonAmount(undefined, 'fee')).toBe(0)
})

// 0.29 * 100 is 28.999999999999996 in floating point, so cutting with plain numbers would give
// 0.28.
test.each([
  [12.349, '12.34'],
  [-1.239, '-1.23'],
  [0.29, '0.29'],
  [1.15, '1.15'],
  [-0.001, '0.00'],
  [undefined, '0.00'],
])('%s cut to two decimals is %s', (value, text) => {
  expect(common.tranTwoFixedTime(value)).toBe(text)
})

// The first day of a lunar month shows the month's name, so 十一月 is a month but 十一 an eleventh day.
test.each([
  ['2026-12-07', '廿九'],
  ['2026-12-09', '十一月'],
  ['2026-12-18', '初十'],
  ['2026-12-19', '十一'],
  ['2025-07-25', '闰六月'],
])('%s is %s of the lunar calendar', (date, day) => expect(lunarDay(date)).toBe(day))

test('a card shows the first of many rooms, their number and the person', () => {
  const rooms = Array.from({ length: 138 }, (_, at) => `东城${101 + at}`)
  // Each room takes six signs with its comma, so the last comma within the limit of 36 is at index
  // 35, after six rooms.
  expect(common.joinedNames(rooms.join(), '张三')).toBe('东城101,东城102,东城103,东城104,东城105,东城106等138间-张三')
  // Seven rooms make 41 signs, and up to 44 stay whole; the missing person leaves no dash.
  expect(common.joinedNames(rooms.slice(0, 7).join(), undefined)).toBe(rooms.slice(0, 7).join())
})
