// @vitest-environment node
import { expect, test } from 'vitest'
import { monthHeading, wageSides, wageTotals, type WageFeeItem } from './wage'

/**
 * The cast lets items omit their id and name, which the totals don't read; income without
 * `usingFlagStatus` stays out of the person's own totals.
 */
const item = (usingFlag: 1 | 2, amount: string | number, inputFlag: 0 | 1 = 1, usingFlagStatus?: 1 | 2) =>
  ({ usingFlag, amount, inputFlag, usingFlagStatus }) as WageFeeItem
/**
 * Typed and paid to the person, the 800 enters all four totals; the 100 lowers each.
 */
const [wage, insurance] = [item(1, '800', 1, 1), item(2, 100)]

// In the third case, `inputFlag` 0 keeps the 50 out of both Real totals: 800 + 50 - 100 = 750
// against 800 - 100 = 700.
test.each([
  ['what is deducted', [wage, insurance], [700, 700, 700, 700]],
  ['what the company bears', [wage, insurance, item(1, 120, 1, 2)], [820, 820, 700, 700]],
  ['what is not paid with the sheet', [wage, insurance, item(1, 50, 0, 1)], [750, 700, 750, 700]],
  ['empty amounts and odd cents', [item(1, 0.1, 1, 1), item(1, '0.2', 1, 1), item(2, '')], [0.3, 0.3, 0.3, 0.3]],
  ['more deducted than earned', [item(1, 10, 1, 1), insurance], [-90, -90, -90, -90]],
])('the totals of a line: %s', (_, items, [amount, amountReal, amountEmp, amountEmpReal]) => {
  expect(wageTotals(wageSides(items))).toEqual({ amount, amountReal, amountEmp, amountEmpReal })
})

test('a month is shown as year and month in Chinese', () => expect(monthHeading('2023-02')).toBe('2023年02月'))
