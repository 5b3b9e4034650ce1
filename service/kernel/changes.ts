import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { CannotStart, type Doc } from './store'
import type { Records } from './world'

/**
 * A migration: brings stored records into the form of this version. `root` has the records of no team, `teams` those of
 * each team.
 */
export type Change = (root: Records, teams: Records[]) => void

async function loadMigrations(): Promise<{ number: number; change: Change }[]> {
  const folder = join(import.meta.dirname, '..', 'changes')
  const names = readdirSync(folder).filter((name) => /^\d/.test(name))
  return Promise.all(
    names.sort().map(async (name) => {
      const { change } = (await import(/* @vite-ignore */ pathToFileURL(join(folder, name)).href)) as { change: Change }
      return { number: parseInt(name), change }
    }),
  )
}

/** Runs all pending migrations in one transaction, after copying the database. */
export async function runMigrations(root: Records) {
  const { store } = root
  const changes = await loadMigrations()
  const newest = changes.at(-1)!.number
  if (store.version > newest)
    throw new CannotStart('The records were made by a newer version of Marbeck. Start that one, or go back to a copy.')
  const due = changes.filter(({ number }) => number > store.version)
  if (!due.length) return
  store.copy('before-update.db')
  store.transaction(() => {
    for (const { change } of due) {
      change(
        root,
        store.teams().map((team) => root.of(team)),
      )
      store.clearCaches()
    }
    store.version = newest
  })
}

/**
 * Adds to each record of a kind the fields that `make` returns, without the checks for user input. Records without a
 * difference keep their revision, so that open forms can still be saved.
 */
export function updateEach({ store, team }: Records, kind: string, make: (doc: Doc) => object | undefined) {
  for (const doc of store.group(team, kind).all()) {
    const fields = make(doc)
    if (!fields) continue
    const made = { ...doc, ...fields }
    if (JSON.stringify(made) === JSON.stringify(doc)) continue // undefined fields aren't stored
    const revision = `${doc.id}.${Number(doc.revision!.split('.')[1]) + 1}`
    store.write(team, kind, { ...made, revision })
  }
}
