import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

/**
 * Puts a record of a kind that is `builtIn` there, or brings it up to date, at each start of the service. It is known by
 * its `key`, the name that it came with, below the record that it stands under. Who calls it something else gives it a
 * `name` beside that; the record stays the same one for all that others have stored with it.
 */
export function deliver(root: Records, kind: string, key: string, { id, ...fields }: Partial<Doc> = {}): Doc {
  const known = root.by(kind, 'key', key).find(({ parentId }) => parentId === fields.parentId)
  const row = { name: key, ...fields, key }
  return known ? root.put(kind, known.id, row) : root.add(kind, row, id)
}
