/*
 * Checks that contract terms turn into the right bills: amounts, dates and due dates. Terms go
 * through `planBills` as plain objects, and the results are compared with figures worked out by
 * hand; `rentOn`, `billDueDay` and the date helpers are also called directly. One test instead
 * compares plans with each other, so a plan may start late without changing its bills. The cases
 * share no changing state and can run in any order.
 */
import { expect, test } from 'vitest'
import { getDiffDays } from '@/utils/common'
import { billDueDay, planBills, rentOn, type Side, type Terms } from './billPlan'
import { addTermMonths, termEnd } from './term'

/**
 * Numbers and typed text are both passed on purpose, since the terms accept either.
 */
const months = (periodVal: number | string) => ({ periodVal, periodUnit: '1' })
/**
 * The interval is left out so that a case can choose it. Without a start year the first rise comes
 * in year 2, and without a type the percentage applies.
 */
const rising = {
  begDate: '2025-01-01',
  endDate: '2027-12-31',
  ...months(12),
  priceIssue: '3000',
  increaseConfigPercentage: '5',
}
/**
 * The area can be 0 because it only affects property fees, never the rent.
 */
const rents = (side: Side, terms: Terms) =>
  planBills(side, terms, 0)
    .filter((bill) => bill.type === 2)
    .map((bill) => bill.totalAmountReal)

// Within a period each month has its own price: with cycles of 5 months, months 11 to 15 cost 2 ×
// 1000 + 3 × 1100 = 5300. A broken last month is billed by days of a thirtieth: 10 to 31 October
// is 22 days, so 3000 + 2200 = 5200. The owner's first year has 2 + 1 free months, which leaves 3
// of the first 6 to pay.
test.each<[string, Side, Terms, number[]]>([
  [
    'free days come off the first months',
    'lease',
    { begDate: '2025-01-01', endDate: '2025-12-31', ...months(1), priceIssue: 3000, freeMonthNum: '45' },
    [0, 1500, ...Array<number>(10).fill(3000)],
  ],
  ['the rent rises every year', 'lease', { ...rising, increaseIntervalYearNum: '1' }, [36000, 37800, 39690]],
  ['the rent rises once', 'lease', { ...rising, increaseIntervalYearNum: '0' }, [36000, 37800, 37800]],
  [
    'a rise within a period counts from its month on',
    'lease',
    { begDate: '2025-01-01', endDate: '2026-12-31', ...months('5'), priceIssue: 1000, increaseConfigPercentage: 10 },
    [5000, 5000, 5300, 5500, 4400],
  ],
  [
    'the last months may be fewer, and the last month shorter',
    'lease',
    { begDate: '2025-03-10', endDate: '2025-10-31', ...months(3), priceIssue: 3000 },
    [9000, 9000, 5200],
  ],
  [
    'by days',
    'lease',
    { begDate: '2025-03-10', endDate: '2025-04-30', periodVal: '15', periodUnit: '2', priceIssue: 100 },
    [1500, 1500, 1500, 700],
  ],
  [
    'one payment is the amount itself, which never rises',
    'lease',
    { ...rising, periodVal: 0, periodUnit: '0', priceIssue: 800, increaseIntervalYearNum: '1' },
    [800],
  ],
  [
    'a leap day begins exactly one year',
    'lease',
    { begDate: '2024-02-29', endDate: '2025-02-28', ...months(12), priceIssue: 1 },
    [12],
  ],
  [
    'owners give free months at first and in every year',
    'owner',
    {
      begDate: '2025-01-01',
      endDate: '2029-12-31',
      ...months(6),
      priceIssue: 10000,
      freeMonthNum: '2',
      preYearMonthNum: '1',
    },
    [30000, 60000, 50000, 60000, 50000, 60000, 50000, 60000, 50000, 60000],
  ],
])('the rent of each period: %s', (_, side, terms, amounts) => {
  expect(rents(side, terms)).toEqual(amounts)
})

test('the rent of a day is that of its year', () => {
  // The first day lies before the contract and still gets the price of year 1; the next two are
  // the last day of year 1 and the first of year 2.
  const days = ['2024-12-01', '2025-12-31', '2026-01-01', '2027-06-01']
  const terms = { ...rising, increaseIntervalYearNum: '1' }
  expect(days.map((day) => rentOn(day, terms))).toEqual([3000, 3000, 3150, 3307.5])
  expect(rentOn('2027-06-01', { ...terms, periodVal: 0, periodUnit: '0' })).toBe(3000)
})

test('a bill plan has deposit, rent, property, other and one-off fees, each with its payment date', () => {
  const bills = planBills(
    'lease',
    {
      begDate: '2025-03-10',
      endDate: '2026-03-09',
      ...months(3),
      priceIssue: '3000',
      deposit: '6000',
      freeMonthNum: '15',
      payConfigType: '1',
      payConfigValDayType: '1',
      payConfigValDay: '5',
      propertyPrice: '2',
      garbagePrice: '30',
      otherAmount: '20',
      commAmount: 500,
      commAmountDesc: '安装费',
    },
    '50.00',
  )
  // Half of the first month is free, hence 7500. Free days don't reduce the other fees: property
  // is (2 × 50 + 30) × 3 = 390.
  expect(bills.map((bill) => [bill.type, bill.totalAmountReal])).toEqual([
    [1, 6000],
    ...[7500, 9000, 9000, 9000].map((amount) => [2, amount]),
    ...[390, 390, 390, 390].map((amount) => [3, amount]),
    ...[60, 60, 60, 60].map((amount) => [5, amount]),
    [6, 500],
  ])
  expect(bills[1]).toMatchObject({ billDate: '2025-03-10', payDateCreate: '2025-03-05', periodNum: 1 })
})

test('a period starts a day later in months without its first day, and the next ones are not moved', () => {
  const terms = { begDate: '2025-01-31', endDate: '2025-07-30', ...months(1), priceIssue: 1 }
  // Each date is counted from 31 January, not from the previous bill, so 1 March is followed by 31
  // March.
  expect(planBills('lease', terms, 0).map((bill) => bill.billDate)).toEqual(
    ['01-31', '03-01', '03-31', '05-01', '05-31', '07-01'].map((day) => `2025-${day}`),
  )
  expect([termEnd('2024-02-29', 1), termEnd('2023-03-01', 1), addTermMonths('2025-12-15', -12)]).toEqual([
    '2025-02-28',
    '2024-02-29',
    '2024-12-15',
  ])
})

test.each<[Side, Terms]>([
  ['lease', { begDate: '2024-03-10', endDate: '2026-12-24', ...months(1), priceIssue: 3000, freeMonthNum: 100 }],
  ['lease', { begDate: '2024-03-10', endDate: '2024-12-24', periodVal: 7, periodUnit: 2, priceIssue: 90 }],
  ['owner', { ...rising, ...months(2), increaseIntervalYearNum: 1, freeMonthNum: 3, preYearMonthNum: 1.5 }],
])('the later bills of a %s stay the same when the plan starts from any of them: %j', (side, terms) => {
  const rentsFrom = (day: string) => {
    // `begDate` stays as it is, so contract years, rises and used-up free time still count from
    // the real beginning.
    const begDateAfterDayNum = getDiffDays(terms.begDate, day)
    const bills = planBills(side, { ...terms, begDateAfterDayNum }, 0).filter(({ type }) => type === 2)
    // `periodNum` is left out because it restarts at 1 in a shortened plan.
    return bills.map(({ billDate, billMemo, totalAmountReal }) => ({ billDate, billMemo, totalAmountReal }))
  }
  const all = rentsFrom(terms.begDate)
  all.forEach(({ billDate }, index) => expect(rentsFrom(billDate)).toEqual(all.slice(index)))
})

test('rent for later periods is due on the signing date at the earliest', () => {
  const terms = { begDate: '2026-11-30', endDate: '2027-02-27', ...months(1), priceIssue: 1, signDate: '2026-12-20' }
  const ahead = { payConfigType: 1, payConfigValDayType: 1, payConfigValDay: 15 }
  // The first bill is dated before the signing and keeps its early due date. The second would be
  // due on 15 December and moves to the 20th.
  expect(planBills('lease', { ...terms, ...ahead }, 0).map((bill) => bill.payDateCreate)).toEqual([
    '2026-11-15',
    '2026-12-20',
    '2027-01-15',
  ])
})

test('a fixed payment day becomes the last day of a shorter month', () => {
  const rule = { payConfigType: 2, payConfigValMonthType: 1, payConfigValMonth: 1, payConfigFixedDay: 31 }
  expect(billDueDay('2025-03-10', rule)).toBe('2025-02-28')
})
