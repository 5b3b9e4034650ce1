import type { Records } from '../kernel/world'

/** Puts the records of a kind that is `builtIn` there, the first time the service runs. */
export function supply(root: Records, kind: string, rows: { id?: string; name: string }[]) {
  if (!root.all(kind).length) for (const { id, ...fields } of rows) root.add(kind, fields, id)
}
