/*
 * Merges a form with a record that somebody else has saved meanwhile, and checks both the merged
 * record and the values reported as clashing.
 */
import { expect, test } from 'vitest'
import { clashingValues, mergeTyped } from './mergeTyped'

const begun = {
  id: '1',
  revision: '1800000000000001617.1',
  rent: '6800.00',
  memo: '',
  lines: [{ id: '7', amount: 680, memo: '水' }],
}
const row = begun.lines[0]!

// The form's '6800' equals the stored '6800.00' once compared as a number, so it counts as
// untouched and 7000 wins.
test.each<[what: string, mine: object, theirs: object, both: object, clashing: string[]]>([
  ['different fields', { memo: '我' }, { rent: 7000 }, { memo: '我', rent: 7000 }, []],
  ['what the form has, and what it has not', { memo: '我' }, {}, { memo: '我' }, []],
  ['the same field', { memo: '我' }, { memo: '他' }, { memo: '我' }, ['他']],
  ['a figure that the form only writes otherwise', { rent: '6800' }, { rent: 7000 }, { rent: 7000 }, []],
  [
    'fields of one line',
    { lines: [{ ...row, memo: '电' }] },
    { lines: [{ ...row, amount: 900 }] },
    { lines: [{ ...row, memo: '电', amount: 900 }] },
    [],
  ],
  ['lines that are others by now', { lines: [row, { id: '8' }] }, { lines: [] }, { lines: [row, { id: '8' }] }, []],
])('two people who change %s keep both changes where possible', (_, mine, theirs, both, clashing) => {
  // As numbers both revisions would round to the same value, and the row where the others changed
  // nothing would keep the old revision.
  const [form, now] = [
    { ...begun, ...mine },
    { ...begun, ...theirs, revision: '1800000000000001617.2' },
  ]
  expect(mergeTyped(form, begun, now)).toEqual({ ...begun, ...both, revision: now.revision })
  // In the last row the clash is a whole list, which `clashingValues` leaves out.
  expect(clashingValues(form, begun, now)).toEqual(clashing)
})
