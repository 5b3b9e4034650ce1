// @vitest-environment node
import { expect, test } from 'vitest'
import type { Change } from '../kernel/changes'
import { Clock } from '../kernel/clock'
import { Files } from '../kernel/files'
import { Store, type Doc } from '../kernel/store'
import { Records } from '../kernel/world'
import { change as texts } from './001-texts'

/** What a change alone makes of records of one team, as the version before left them. */
function changed(change: Change, records: Record<string, object[]>) {
  const store = new Store(':memory:')
  const root = new Records(store, new Clock(), new Files(''))
  const docs = Object.entries(records).flatMap(([kind, some]) => some.map((doc) => ({ kind, doc: doc as Doc })))
  store.transaction(() => docs.forEach(({ kind, doc }) => store.write('team', kind, doc)))
  store.forget()
  store.transaction(() => change(root, [root.of('team')]))
  store.forget()
  return docs.map(({ kind, doc }) => root.of('team').get(kind, doc.id))
}

test('records count their states, and texts are text', () => {
  const old = { id: '1', name: 7, bankMemo: null, lines: [{ remark: 8 }] }
  const made = { id: '1', name: '7', lines: [{ remark: '8' }], revision: '1.0' }
  expect(changed(texts, { Tower: [old] })).toEqual([made])
  expect(changed(texts, { Tower: [{ ...made, revision: '1.4' }] })).toEqual([{ ...made, revision: '1.4' }])
})
