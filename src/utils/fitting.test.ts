/*
 * Checks that a field takes a text that fits, if need be after compacting it, and otherwise keeps
 * its former text, and which phone numbers `checkTel` accepts.
 */
import { expect, test } from 'vitest'
import { surfaces } from '@/shell/feedback'
import { checkTel } from './common'
import { fittingText } from './fitting'

// In the last row six characters exceed the limit of 4 but not the eight that were there before,
// so shortening a stored text works.
test.each([
  ['138 0013 8000', '', 11, '13800138000', undefined],
  ['+86 138-0013-8000', '', 11, '13800138000', undefined],
  ['138001380001', '13800138000', 11, '13800138000', '最多11位'],
  ['310115 19851010 001X ', '', 18, '31011519851010001X', undefined],
  ['阳光花园小区', '', 4, '', '最多4个字'],
  ['恒居商务空间', '恒居商务空间运营', 4, '恒居商务空间', undefined],
])('the text %s after %s in a field of length %3$i becomes %s', (typed, before, most, taken, told) => {
  // The toast is shared, so a message from an earlier row would count as this one's.
  surfaces.toast = undefined
  const text = fittingText(typed, before, most)
  const said = () => surfaces.toast?.text
  expect([text, said()]).toEqual([taken, told])
})

test.each([
  ['0571-88158888', true],
  ['0571-88158888转8001', true],
  ['400 820 8820', true],
  ['+49 30 901820', true],
  ['138 0013 8000', true],
  ['1380013800', false],
  ['12012345678', false],
  ['无', false],
])('the phone number %s is valid: %s', (text, good) => expect(!checkTel(text)).toBe(good))
