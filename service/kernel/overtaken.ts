import { overtakenCode } from '../../src/api/endpoints'
import { show } from './kind'
import type { Change } from './store'
import type { World } from './world'

/** Somebody has changed the record since the form that is saved began with it. */
export class Overtaken extends Error {
  constructor(readonly change: Change) {
    super()
  }
}

/**
 * Forms send back the `revision` of the record that they began with. What others have saved since would be undone
 * without a word, so nothing of such a request is kept.
 */
export function checkSeen({ revision }: { revision?: unknown }, changes: Change[]) {
  const [id] = String(revision ?? '').split('.')
  const change = id ? changes.find((change) => change.id === id) : undefined
  if (change?.before && change.before.revision !== revision) throw new Overtaken(change)
}

type Compare = (body: Record<string, any>, w: World) => string
let compare: Compare = () => ''
/** `model/seen.ts` knows what the rows are made of that people decide on, and what they are called. */
export const compareSeen = (one: Compare) => void (compare = one)

/** Names what has changed since a decision was made on it; to be asked before it is carried out. */
export const changedSince: Compare = (body, w) => compare(body, w)

/** The form gets the record as it is now, and lays over it what its user has typed. */
export const overtaken = ({ change: { team, kind, before } }: Overtaken, w: World | undefined) => ({
  code: overtakenCode,
  msg: '此记录刚被修改过，请核对后重试',
  data: w?.team === team ? show(kind, before!, w) : null,
})
