import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { hasSpace } from './kernel/files'
import type { Store } from './kernel/store'
import type { Records } from './kernel/world'

/** The number of days for which copies are kept. */
const keptDays = 5

/** The last daily copy since the start, with the number of changes until then. */
const lastCopies = new WeakMap<Store, { file: string; changeCount: number }>()

/**
 * Copies the records once a day, as they are when the day begins. If nothing has changed since the last copy, that gets
 * the new day's name, so that after a holiday the copies of the days before it are still there.
 */
export function copyToday({ store, today }: Records, data: string) {
  const folder = join(data, 'copies')
  const file = join(folder, `${today}.db`)
  if (existsSync(file)) return
  try {
    const last = lastCopies.get(store)
    const { changeCount } = store
    if (last?.changeCount === changeCount && existsSync(last.file)) renameSync(last.file, file)
    else {
      checkSpace(data)
      store.copy(`${today}.db`)
    }
    lastCopies.set(store, { file, changeCount })
    const all = readdirSync(folder).filter((name) => /^\d/.test(name))
    const isLater = (name: string) => name > `${today}.db` // made while the clock ran ahead
    const old = [...all.filter(isLater), ...all.filter((name) => !isLater(name)).sort()]
    for (const name of old.slice(0, -keptDays)) rmSync(join(folder, name))
  } catch (error) {
    console.error('The records of today could not be copied:', error)
  }
}

/** Copies the current records for the backup of the machine, since nothing else can read those in use. */
export async function copyLatest({ store }: Records, data: string) {
  try {
    checkSpace(data)
    await store.copyInSteps('latest.db')
  } catch (error) {
    console.error('The latest records could not be copied:', error)
  }
}

function checkSpace(data: string) {
  const folder = join(data, 'copies') // may be a disk of its own
  mkdirSync(folder, { recursive: true })
  if (!hasSpace(folder, statSync(join(data, 'marbeck.db')).size)) throw new Error('the disk is full')
}
