/*
 * Checks `amountInWords` where zeros are merged or dropped, and where yuan or cents are missing.
 */
import { expect, test } from 'vitest'
import { amountInWords } from './capitals'

test.each([
  [19600, '壹万玖仟陆佰元整'],
  ['100500.05', '壹拾万零伍佰元零伍分'],
  [1050000, '壹佰零伍万元整'],
  [300000001, '叁亿零壹元整'],
  [100001000, '壹亿零壹仟元整'],
  [300000000, '叁亿元整'],
  [0.5, '伍角'],
  ['', '零元整'],
])('the amount %s is written in words as %s', (amount, words) => expect(amountInWords(amount)).toBe(words))
