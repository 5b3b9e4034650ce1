// @vitest-environment node
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { createService } from './app'
import { Store } from './store'

/**
 * Takes a database file through updates: records written under an older version number are
 * migrated when the service opens, the copy made beforehand can be put back and migrated again,
 * and a newer version number stops the start. The helpers close the database after use, so that
 * the next step can open or replace the file.
 */
const today = '2026-03-16'

test('records of an earlier version are migrated, and a copy of the old database is kept', async () => {
  const files = mkdtempSync(join(tmpdir(), 'changes-'))
  onTestFinished(() => rmSync(files, { recursive: true }))
  const db = join(files, 'marbeck.db')
  const open = () => createService({ db, files, today })
  /** Writes a record as an older version did. */
  function before(version: number) {
    const store = new Store(db)
    store.transaction(() => {
      store.write('1', 'Tower', { id: '1', name: 7, createTime: today } as any)
      store.version = version
    })
    store.close()
  }
  async function read() {
    const service = await open()
    const { name, revision } = service.root.of('1').get('Tower', 1)!
    service.close()
    return [name, revision]
  }
  for (const version of [12, 0]) {
    before(version) // from an older version, with a number in a field that is text now
    expect(await read()).toEqual(['7', '1.0'])
  }
  before(0)
  copyFileSync(join(files, 'copies/before-update.db'), db)
  // A write-ahead log left by the replaced database doesn't belong to the copy, and SQLite could
  // apply it on opening.
  rmSync(`${db}-wal`, { force: true })
  expect(await read()).toEqual(['7', '1.0'])
  // 1000 is above the highest migration number, so the start is refused before anything is copied
  // or changed.
  before(1000)
  await expect(open()).rejects.toThrow('newer version')
})
