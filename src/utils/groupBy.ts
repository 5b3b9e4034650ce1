/** Of lists that are kept by a key, the one to add to. */
export function listIn<Key, Row>(lists: Map<Key, Row[]>, key: Key): Row[] {
  const known = lists.get(key)
  if (known) return known
  const list: Row[] = []
  lists.set(key, list)
  return list
}

/** Rows with the same key together, in the order in which each key first occurs. */
export function groupBy<Row>(rows: readonly Row[], key: (row: Row) => unknown): Row[][] {
  const groups = new Map<unknown, Row[]>()
  for (const row of rows) listIn(groups, key(row)).push(row)
  return [...groups.values()]
}
