import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

/**
 * Creates or updates a built-in record at each start of the service. It is found by its `key`, its original name, and
 * its parent. To rename it, keep the key and add a `name`: the record stays the same one for all that refer to it.
 */
export function storeBuiltIn(root: Records, kind: string, key: string, { id, ...fields }: Partial<Doc> = {}): Doc {
  const known = root.by(kind, 'key', key).find(({ parentId }) => parentId === fields.parentId)
  const row = { name: key, ...fields, key }
  return known ? root.put(kind, known.id, row) : root.add(kind, row, id)
}
