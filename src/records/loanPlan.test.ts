/*
 * Pins the amounts and dates that the loan planner yields for given terms. The loan cases spread
 * their own fields over shared ones, so a later field wins. Amounts are read from
 * `planInstalments` directly; due days go through `planLoan`, whose first bill is the payout, so
 * instalments start at index 1.
 */
import { expect, test } from 'vitest'
import { sum } from '@/utils/money'
import { loanEndDate, planInstalments, planLoan, type LoanTerms } from './loanPlan'

const terms = { begDate: '2026-01-10', billDayVal: 10, payConfigType: '1', payConfigValDay: '0' }
const year = { applyAmount: '12000', monthVal: '12', rateYear: '6' }
const quarter = { applyAmount: 10000, monthVal: 3, rateYear: 12 }

/** 6 % a year are 0.5 % a month, and 12 % are 1 %; what equal instalments come to stands in any table of annuities. */
test.each<[string, Partial<LoanTerms>, string]>([
  ['all at the end', { ...year, repayMethod: 1 }, '12000+720'],
  ['interest first', { ...quarter, repayMethod: 2 }, '0+100 0+100 10000+100'],
  ['equal instalments', { ...quarter, repayMethod: 3 }, '3300.22+100 3333.22+67 3366.56+33.67'],
  ['equal principal', { ...quarter, repayMethod: 4 }, '3333.33+100 3333.33+66.67 3333.34+33.33'],
  ['equal principal and interest', { ...quarter, repayMethod: 5 }, '3333.33+100 3333.33+100 3333.34+100'],
  ['neither term nor rate', { applyAmount: 500, monthVal: '', rateYear: '', repayMethod: 5 }, '500+0'],
  ['no interest, so that only the end is left', { ...year, rateYear: 0, repayMethod: 2 }, '12000+0'],
  ['equal, without interest', { ...quarter, rateYear: 0, repayMethod: 3 }, '3333.33+0 3333.33+0 3333.34+0'],
  ['cents are never owed twice', { applyAmount: 0.05, monthVal: 3, repayMethod: 3 }, '0.02+0 0.02+0 0.01+0'],
])('the instalments of a loan: %s', (_, loan, expected) => {
  // Instalments that come to nothing are dropped: method 2 without interest has eleven of 0+0
  // before 12000+0.
  const bills = planInstalments({ ...terms, ...loan })
  expect(bills.map(({ planAmount, interest }) => `${planAmount}+${interest}`).join(' ')).toBe(expected)
})

test.each([1, 2, 3, 4, 5])(
  'repayment method %i returns the principal to the cent, also over the longest term',
  (repayMethod) => {
    const bills = planInstalments({ ...terms, applyAmount: 1234567.89, monthVal: 360, rateYear: 4.35, repayMethod })
    // Holds because the last part is whatever remains: with methods 4 and 5, 359 times 3429.35,
    // then 3431.24.
    expect(sum(bills.map(({ planAmount }) => planAmount))).toBe(1234567.89)
    expect(bills.every(({ planAmount, interest }) => planAmount >= 0 && interest >= 0)).toBe(true)
  },
)

test('twelve equal instalments equal a known annuity', () => {
  const amounts = planInstalments({ ...terms, ...year, repayMethod: 3 }).map(({ amountReal }) => amountReal)
  expect(amounts.slice(0, 11)).toEqual(Array<number>(11).fill(1032.8))
  // The last instalment repays the remaining principal, so its total may differ from the others by
  // cents.
  expect(amounts[11]).toBeCloseTo(1032.8, 1)
})

test('loan bills are due on the same day of each month, and paid by the agreed rule', () => {
  const loan = { ...quarter, type: 2, begDate: '2025-12-31', billDayVal: '31', repayMethod: 4 }
  const days = (rule: object) => planLoan({ ...loan, ...rule }).map(({ type, payDateCreate }) => [type, payDateCreate])
  // February's bill falls on the 28th for want of a 31st, and seven days earlier is the 21st.
  expect(days({ payConfigType: '1', payConfigValDayType: '1', payConfigValDay: '7' })).toEqual([
    [3, '2025-12-31'],
    [4, '2026-01-24'],
    [4, '2026-02-21'],
    [4, '2026-03-24'],
  ])
  // This rule's first due day isn't after the payout, so `begDate` takes its place.
  const early = { payConfigType: '2', payConfigValMonthType: '1', payConfigValMonth: '1', payConfigFixedDay: '5' }
  expect(days(early)[1]).toEqual([4, '2025-12-31'])
  // A single instalment is billed after the whole term, here three months, but still counts as
  // number 1.
  expect(planLoan({ ...loan, repayMethod: 1 })[1]).toMatchObject({ billDate: '2026-03-31', curMonthVal: 1 })
})

// One day is taken off before the months are added: 2024-03-01 becomes 02-29, then 03-29. A part
// of a month is cut off, so 2.5 counts as 2.
test.each([
  ['2024-03-15', 12, '2025-03-14'],
  ['2024-03-01', 1, '2024-03-29'],
  ['2024-04-01', '1', '2024-04-30'],
  ['2024-01-10', '2.5', '2024-03-09'],
  ['2024-01-10', '', ''],
])('a loan of %s over %s months ends on %s', (begDate, monthVal, end) => {
  expect(loanEndDate({ begDate, monthVal })).toBe(end)
})
