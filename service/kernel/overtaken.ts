import { overtakenCode } from '../../src/api/endpoints'
import { show } from './kind'
import type { RecordChange } from './store'
import type { World } from './world'

/** Thrown when somebody else has changed the record since the form began with it. */
export class Overtaken extends Error {
  constructor(readonly change: RecordChange) {
    super()
  }
}

/**
 * Throws if the `revision` that a form sends isn't the record's current one: saving would silently undo the changes of
 * others, so the whole request is refused.
 */
export function checkRevision({ revision }: { revision?: unknown }, changes: RecordChange[]) {
  const [id] = String(revision ?? '').split('.')
  const change = id ? changes.find((change) => change.id === id) : undefined
  if (change?.before && change.before.revision !== revision) throw new Overtaken(change)
}

type Compare = (body: Record<string, any>, w: World) => string
let compare: Compare = () => ''
/** Sets the comparison, which `model/seen.ts` provides. */
export const compareSeenWith = (one: Compare) => void (compare = one)

/** Names the rows that have changed since the user saw them. Call it before carrying out a decision. */
export const changedNames: Compare = (body, w) => compare(body, w)

/** The answer to an overtaken form: the current record, into which the form merges the user's input. */
export const overtakenAnswer = ({ change: { team, kind, before } }: Overtaken, w: World | undefined) => ({
  code: overtakenCode,
  msg: '此记录刚被修改过，请核对后重试',
  data: w?.team === team ? show(kind, before!, w) : null,
})
