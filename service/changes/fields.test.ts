// @vitest-environment node
import { expect, test } from 'vitest'
import { openService } from '../../tests/service'
import fields from './fields.json'

/**
 * Maps each kind to its field names, sorted and joined by single spaces, the form in which the
 * last check writes them.
 */
const known: Record<string, string> = fields

test('a stored field keeps its name, unless a migration renames it', async () => {
  const { w } = await openService()
  const stored: Record<string, string[]> = {}
  for (const records of [w.root, w])
    for (const kind of w.store.kinds(records.team))
      stored[kind] = [...new Set([...(stored[kind] ?? []), ...records.all(kind).flatMap(Object.keys)])].sort()

  // Checked before the full comparison, which would also fail for a lost name but advise adding
  // fields. A kind that is no longer stored loses all its names.
  const gone = Object.entries(known).flatMap(([kind, names]) =>
    names.split(' ').flatMap((name) => (stored[kind]?.includes(name) ? [] : `${kind}.${name}`)),
  )
  const hint = 'What teams have stored under these names is lost: write a change, then take them out of fields.json'
  expect(gone, hint).toEqual([])
  const now = Object.fromEntries(Object.entries(stored).map(([kind, names]) => [kind, names.join(' ')]))
  expect(now, 'There are new fields: put these lines into fields.json').toEqual(known)
})
