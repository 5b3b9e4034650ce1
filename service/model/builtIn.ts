import { inUse } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type Records, type World } from '../kernel/world'

/** Some records come with the service and belong to no team: subjects, room types, goods. Teams add their own to them. */
export const withBuiltIn = (w: World, kind: string): Doc[] => [...w.root.all(kind), ...w.all(kind)].filter(inUse)

export const findBuiltIn = (w: World, kind: string, id: unknown): Doc | undefined =>
  w.get(kind, id) ?? w.root.get(kind, id)

/** Puts them there the first time the service runs. */
export function supply(root: Records, kind: string, rows: { id?: string; name: string }[]) {
  if (!root.all(kind).length) for (const { id, ...fields } of rows) root.add(kind, fields, id)
}

/** Guards an endpoint that changes a record: those that come with the service stay as they are. */
export const ofTeam =
  (kind: string, change: (body: Record<string, any>, w: World) => unknown, refusal: string) =>
  (body: Record<string, any>, w: World) => (w.root.get(kind, body.id ?? body.reqId) ? refuse(refusal) : change(body, w))
