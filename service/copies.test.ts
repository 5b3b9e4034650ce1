// @vitest-environment node
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate as letOthersRun } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { sampleImage } from '../tests/sample'
import { copyLatest, copyToday } from './copies'
import { createService } from './kernel/app'
import { checkRecords, startServer } from './main'

const today = '2026-12-20'

/**
 * Gives each test a folder of its own with a sample database, removed when the test ends. `open`
 * takes a path, so that a copy can be opened just like the original.
 */
async function openFile() {
  const files = mkdtempSync(join(tmpdir(), 'copies-'))
  const db = join(files, 'marbeck.db')
  writeFileSync(db, await sampleImage(today))
  onTestFinished(() => rmSync(files, { recursive: true }))
  return { files, db, open: (db: string) => createService({ db, files, today }) }
}

test('the records can be restored to the beginning of each of the last five days with changes', async () => {
  const { files, db, open } = await openFile()
  const { root, clock, close } = await open(db)
  const ahead = [30, 31] // days when the clock ran ahead
  // 30 and 31 come first, so their copies carry later dates than those of the 20th onwards. They
  // must still be dropped first, as the oldest: 30 goes on the 23rd, when a sixth copy appears,
  // and 31 on the 24th.
  for (const day of [...ahead, 20, 21, 22, 23, 24, 25, 26, 27]) {
    clock.set(`2026-12-${day}`)
    copyToday(root, files)
    root.store.transaction(() => root.add('Tower', { name: `${day}` }))
    // Does nothing, as the day's file exists, so the copy still lacks the tower just added.
    copyToday(root, files)
  }
  // The 28th gets a new copy, because a tower was added after that of the 27th. On the 29th and
  // 30th nothing has changed, so this copy is only renamed and pushes out no older day.
  for (const holiday of [28, 29, 30]) {
    clock.set(`2026-12-${holiday}`)
    copyToday(root, files)
  }
  close()
  const copies = readdirSync(join(files, 'copies'))
  expect(copies).toEqual([24, 25, 26, 27, 30].map((day) => `2026-12-${day}.db`))
  // The copy of the 24th was made before that day's tower, so it ends with 23.
  const before = await open(join(files, 'copies', copies[0]!))
  expect(before.root.all('Tower').map(({ name }) => name)).toEqual(['30', '31', '20', '21', '22', '23'])
  before.close()
})

test('the latest records are copied while others write, and an unfinished copy replaces none', async () => {
  const { files, db, open } = await openFile()
  const { root, close } = await open(db)
  const copies = join(files, 'copies')
  mkdirSync(copies)
  // A leftover from an interrupted copy must neither stop the next one nor remain beside it.
  writeFileSync(join(copies, 'unfinished-steps'), 'half a copy')
  let over = false
  void copyLatest(root, files).finally(() => (over = true))
  // Adds one tower per transaction and yields after each, so that the steps of the copy can run in
  // between.
  for (let no = 1; !over; no++, await letOthersRun()) root.store.transaction(() => root.add('Tower', { no }))
  const latest = join(copies, 'latest.db')
  const whole = readFileSync(latest)
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const broken = copyLatest(root, files)
  // Waits until the second copy has begun, so that closing the store interrupts it halfway.
  while (!existsSync(join(copies, 'unfinished-steps'))) await letOthersRun()
  close()
  await broken
  // `copyLatest` logs its errors instead of rejecting, so the log is the only sign that the copy
  // failed.
  expect(log).toHaveBeenCalledOnce()
  expect([readdirSync(copies), readFileSync(latest).equals(whole)]).toEqual([['latest.db'], true])

  const copied = await open(latest)
  const towers = copied.root.all('Tower').map(({ no }) => no as number)
  // Without this, an empty copy would pass the next check too.
  expect(towers.length).toBeGreaterThan(0)
  // Numbers from 1 without a gap show that the copy holds the state of a single moment.
  expect(towers).toEqual(towers.map((_, at) => at + 1))
  copied.close()
})

test.each([
  [`${today}.db`, copyToday],
  ['latest.db', copyLatest],
])('after going back to %s, records get no id or revision that a phone may still show', async (name, copy) => {
  const { files, db, open } = await openFile()
  const { root, close } = await open(db)
  const enter = (records: typeof root, name: string) =>
    records.store.transaction(() => records.add('Tower', { name }).id)
  const kept = enter(root, '甲先生')
  const change = (records: typeof root, name: string) =>
    records.store.transaction(() => records.put('Tower', kept, { name }).revision)
  await copy(root, files)
  // Made after the copy, so going back loses both, though a phone may still show them.
  const lost = [enter(root, '丙先生'), change(root, '乙女士')]
  close()
  const shown = [lost]
  // Each turn starts from a fresh duplicate of the same copy, so going back twice must not hand
  // out the same values either.
  for (const turn of ['first', 'second']) {
    const again = join(files, turn)
    copyFileSync(join(files, 'copies', name), again)
    const back = await open(again)
    shown.push([enter(back.root, '丁女士'), change(back.root, '戊先生')])
    back.close()
  }
  // Three pairs of an id and a revision, all different: one lost, and one from each turn.
  expect(new Set(shown.flat()).size).toBe(6)
})

test('the latest records are copied one minute after the start', async () => {
  const { files } = await openFile()
  // Must precede the start, which sets the timer. Only `setTimeout` is faked, so `letOthersRun`
  // still works.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const { close } = await startServer({ data: files })
  vi.advanceTimersByTime(60_000)
  // Advancing the clock only starts the copy, which finishes later.
  while (!existsSync(join(files, 'copies', 'latest.db'))) await letOthersRun()
  close()
})

test('a damaged or missing database is reported, and not replaced by an empty one', async () => {
  const { files, db, open } = await openFile()
  const whole = readFileSync(db)
  // An empty file, one cut in half, and one of full length without any valid content.
  for (const left of [whole.subarray(0, 0), whole.subarray(0, whole.length / 2), Buffer.alloc(whole.length, 'x')]) {
    writeFileSync(db, left)
    await expect(open(db)).rejects.toThrow(/marbeck\.db is damaged or empty/)
    expect(readFileSync(db).equals(left)).toBe(true)
  }
  rmSync(db)
  mkdirSync(join(files, 'copies'))
  checkRecords(files) // nothing was there before, and the copies have a disk of their own
  // A copy shows that there once were records, so a missing database is now an error and no longer
  // a first start.
  writeFileSync(join(files, 'copies', 'latest.db'), whole)
  expect(() => checkRecords(files)).toThrow(/marbeck\.db is missing/)
})
