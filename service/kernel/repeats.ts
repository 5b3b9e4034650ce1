import { createHash } from 'node:crypto'
import { isDeepStrictEqual } from 'node:util'
import type { Change, Doc, Store } from './store'

const lasting = 10 * 60_000

interface Done {
  at: number
  answer: unknown
  /** what has to be as the request left it */
  left: Left[]
}
interface Left {
  team: string
  kind: string
  id: string
  /** the fields that it changed; of a new record it only matters that it exists */
  fields: Partial<Doc>
}

/**
 * What the changes of the last minutes were answered with. When such an answer gets lost on its way, the user saves once
 * more: they get it from here, and nothing is done twice. Once others have undone it, it is to be done again.
 */
export class Repeats {
  private done = new Map<string, Done>()

  constructor(private store: Store) {}

  /** Remembers an answer, with what the store has just written for it. */
  keep(question: unknown[], answer: unknown) {
    const now = Date.now()
    for (const [old, { at }] of this.done) {
      if (now - at < lasting) break
      this.done.delete(old)
    }
    const key = digest(question)
    this.done.delete(key) // the newest stand at the end
    this.done.set(key, { at: now, answer, left: leftBy(this.store.changes) })
  }

  find(question: unknown[]) {
    const { answer, left = [] } = this.done.get(digest(question)) ?? {}
    const isLeft = ({ team, kind, id, fields }: Left) => {
      const doc = this.store.group(team, kind).get(id)
      return doc && Object.entries(fields).every(([key, value]) => isDeepStrictEqual(doc[key], value))
    }
    return left.every(isLeft) ? answer : undefined
  }
}

/** A new record counts if it came first: others, such as messages, only follow from what was done. */
function leftBy(changes: Change[]): Left[] {
  const first = new Map<string, Change>()
  const last = new Map<string, Change>()
  for (const change of changes) {
    if (!first.has(change.id)) first.set(change.id, change)
    last.set(change.id, change)
  }
  return [...first.values()].flatMap(({ team, kind, id, before }) => {
    const { after } = last.get(id)!
    if (!after || (!before && id !== changes[0]!.id)) return []
    const changed = Object.keys(before ? after : {}).filter(
      (key) => key !== 'revision' && !isDeepStrictEqual(before![key], after[key]),
    )
    return { team, kind, id, fields: Object.fromEntries(changed.map((key) => [key, after[key]])) }
  })
}

const digest = (question: unknown[]) => createHash('sha256').update(JSON.stringify(question)).digest('base64')
