/*
 * Checks the date wheels at a fixed present time: first the pure calculation of `dateColumns`,
 * then the pickers built on wheels, which are opened, turned, confirmed or cancelled. Since
 * defaults and limits depend on today, the clock is set before each test and released afterwards.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pageKey } from '@/shell/page'
import ChangeYearMonth from '../changeYearMonth/changeYearMonth.vue'
import WheelColumns from '../wheelColumns/wheelColumns.vue'
import SelectTime from './selectTime.vue'
import { dateColumns } from './wheel'

// Only `Date` is faked; `flushPromises` needs timers that really run.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-12-22T09:05:00'), toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

const global = { provide: { [pageKey as symbol]: { layers: new Set() } } }

test.each([
  ['a shorter month takes its last day', [2026, 2, 31], '2026-02-28 (1 to 28)'],
  ['and in a leap year one more', [2028, 2, 31], '2028-02-29 (1 to 29)'],
  ['nothing before the earliest day', [2025, 3, 2], '2025-06-15 (15 to 30)'],
  ['a later month begins with its first', [2025, 7, 2], '2025-07-02 (1 to 31)'],
  ['nothing after the latest day', [2031, 1, 1], '2030-01-01 (1 to 10)'],
])('the date wheel: %s', (_, chosen, expected) => {
  // The limits are 2025-06-15 and 2030-01-10. For March 2025 the month moves up to 6, so year and
  // month both stand on the earliest limit and the day can't go below 15. In July the month is off
  // that limit, and the days begin with 1 again.
  const columns = dateColumns(chosen, new Date(2025, 5, 15).getTime(), new Date(2030, 0, 10).getTime())
  const days = columns[2]!.options.map(({ text }) => parseInt(text))
  expect(`${columns.map(({ value }) => value).join('-')} (${days[0]} to ${days.at(-1)})`).toBe(expected)
})

// A missing or unreadable text opens on today. The hour 00 has to survive as a real value, and a
// month with one digit is returned with two.
test.each([
  ['date', '2024-02-29', '2024-02-29'],
  ['date', undefined, '2026-12-22'],
  ['date', '暂无', '2026-12-22'],
  ['datetime', '2024-02-29 00:07', '2024-02-29 00:07'],
  ['year-month', '2024-2', '2024-02'],
])('in mode %s "%s" is confirmed as "%s"', async (mode, text, expected) => {
  const picker = mount(SelectTime, { props: { mode }, global })
  picker.vm.open(text)
  await flushPromises()
  await picker.get('.van-picker__confirm').trigger('click')
  await flushPromises()
  expect(picker.emitted('confirm')).toEqual([[expected]])
})

test('a wheel that ends today takes the day on which it opens', async () => {
  const picker = mount(SelectTime, { props: { preset: 'past' }, global })
  // The clock moves on after mounting, so a limit calculated only once would still end the wheel
  // in 2026.
  vi.setSystemTime('2027-01-01T08:00:00')
  picker.vm.open()
  await flushPromises()
  expect(picker.text()).toContain('2027年')
})

test('after a cancelled choice, the wheel opens on the date of its row', async () => {
  const picker = mount(SelectTime, { props: { preset: 'past' }, global })
  picker.vm.open('2026-12-20')
  await flushPromises()
  // Stands for turning the wheel to the 19th. The second `open` gets the same text as the first,
  // so the wheel must be set anew even though its argument hasn't changed.
  picker.getComponent(WheelColumns).vm.$emit('update:modelValue', ['2026', '12', '19'])
  await picker.get('.van-picker__cancel').trigger('click')
  picker.vm.open('2026-12-20')
  await flushPromises()
  expect(picker.get('[role=status]').text()).toBe('2026年 12月 20日')
})

test('the month can be changed beyond the end of a year, and follows the page only when that changes', async () => {
  const months = mount(ChangeYearMonth, { props: { strSource: '2024-05' }, global })
  const [back, next] = [0, -1]
  const step = (arrow: number) => months.findAll('.arrow').at(arrow)!.trigger('click')
  // The present month is shown, not the `strSource` given at the start; that counts only once it
  // changes.
  expect(months.text()).toBe('2026年12月')
  await step(next)
  await step(back)
  await months.setProps({ strSource: '2024-1' })
  expect(months.text()).toBe('2024年1月')
  await step(back)
  // The change of the prop itself emits nothing. Only the three taps do, each with a month of two
  // digits, and January steps back into the year before.
  expect(months.emitted('change')).toEqual([['2027-01'], ['2026-12'], ['2023-12']])
})
