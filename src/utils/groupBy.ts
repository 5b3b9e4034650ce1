/** Returns the list with this key, and creates it if it is missing. */
export function ensureList<Key, Row>(lists: Map<Key, Row[]>, key: Key): Row[] {
  const known = lists.get(key)
  if (known) return known
  const list: Row[] = []
  lists.set(key, list)
  return list
}

/** Groups rows by key, in the order in which the keys first occur. */
export function groupBy<Row>(rows: readonly Row[], key: (row: Row) => unknown): Row[][] {
  const groups = new Map<unknown, Row[]>()
  for (const row of rows) ensureList(groups, key(row)).push(row)
  return [...groups.values()]
}
