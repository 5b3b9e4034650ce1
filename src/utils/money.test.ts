/*
 * Checks reading, adding, rounding and showing amounts, above all where binary fractions would go
 * wrong.
 */
import { expect, test } from 'vitest'
import { validAmount, minus, round, showAmount, sum } from './money'

test('a text that is not a number gives no amount', () => {
  expect([' 12.50 ', 0, '.5', '12.'].map(validAmount)).toEqual(['12.5', '0', '0.5', '12'])
  for (const none of ['', ' ', 'abc', '1,2', '-', NaN, null, undefined]) expect(validAmount(none)).toBeUndefined()
})

test('sums and rounding of decimals are exact', () => {
  expect(sum([0.1, '0.2', '', 'abc', null])).toBe(0.3)
  expect(minus('0.3', 0.1)).toBe(0.2)
  // 1.005 is no whole number of cents and is added as a decimal: 9999999999999.1 + 1.005.
  expect(sum([1.005, 2, '0.1', -3, 1e13])).toBe(10000000000000.105)
  expect([1.005, -1.005, '2.675', 1.1].map(round)).toEqual([1.01, -1.01, 2.68, 1.1])
})

// -0.001 rounds to -0, which loses its sign when it is turned into text.
test.each([
  [6800, '6,800.00'],
  ['1234567.891', '1,234,567.89'],
  [-1000, '-1,000.00'],
  [100, '100.00'],
  [-0.001, '0.00'],
  [undefined, '0.00'],
])('%s is shown as %s', (value, text) => {
  expect(showAmount(value)).toBe(text)
})
