import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { CannotStart, type Doc } from './store'
import type { Records } from './world'

/** Makes of all that is stored what this version works with: of what belongs to no team, and of each team. */
export type Change = (root: Records, teams: Records[]) => void

/** The numbered files, in their order. */
async function load(): Promise<{ number: number; change: Change }[]> {
  const folder = join(import.meta.dirname, '..', 'changes')
  const names = readdirSync(folder).filter((name) => /^\d/.test(name))
  return Promise.all(
    names.sort().map(async (name) => {
      const { change } = (await import(/* @vite-ignore */ pathToFileURL(join(folder, name)).href)) as { change: Change }
      return { number: parseInt(name), change }
    }),
  )
}

/** Brings the records of an earlier version up to date, all of them or none, and keeps a copy of how they were. */
export async function update(root: Records) {
  const { store } = root
  const changes = await load()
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
      store.forget()
    }
    store.version = newest
  })
}

/** Lays over each record of a kind what `make` says, without the rules that hold for users. */
export function each({ store, team }: Records, kind: string, make: (doc: Doc) => object | undefined) {
  for (const doc of store.group(team, kind).all()) {
    const fields = make(doc)
    if (!fields) continue
    const revision = `${doc.id}.${Number(doc.revision!.split('.')[1]) + 1}`
    store.write(team, kind, { ...doc, ...fields, revision })
  }
}
