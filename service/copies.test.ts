// @vitest-environment node
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { sampleImage } from '../tests/sample'
import { copyToday } from './copies'
import { createService } from './kernel/app'

const today = '2026-12-20'

async function openFile() {
  const files = mkdtempSync(join(tmpdir(), 'copies-'))
  const db = join(files, 'marbeck.db')
  writeFileSync(db, await sampleImage(today))
  onTestFinished(() => rmSync(files, { recursive: true }))
  return { files, db, open: (db: string) => createService({ db, files, today }) }
}

test('one can go back to how the records were when each of the last days began', async () => {
  const { files, db, open } = await openFile()
  const { root, clock, close } = await open(db)
  const ahead = [30, 31] // where the clock stood before it was set right
  for (const day of [...ahead, 20, 21, 22, 23, 24, 25, 26, 27]) {
    clock.set(`2026-12-${day}`)
    copyToday(root, files)
    root.store.transaction(() => root.add('Tower', { name: `${day}` }))
    copyToday(root, files)
  }
  close()
  const copies = readdirSync(join(files, 'copies'))
  expect(copies).toEqual([23, 24, 25, 26, 27].map((day) => `2026-12-${day}.db`))
  const before = await open(join(files, 'copies', copies[0]!))
  expect(before.root.all('Tower').map(({ name }) => name)).toEqual(['30', '31', '20', '21', '22'])
  before.close()
})

test('records that are damaged or gone are named, and nothing is made of them', async () => {
  const { db, open } = await openFile()
  const whole = readFileSync(db)
  for (const left of [whole.subarray(0, 0), whole.subarray(0, whole.length / 2), Buffer.alloc(whole.length, 'x')]) {
    writeFileSync(db, left)
    await expect(open(db)).rejects.toThrow(/marbeck\.db is damaged or empty/)
    expect(readFileSync(db).equals(left)).toBe(true)
  }
})
