/** Rows that agree in a field, in the order in which each group first occurs. */
export function groupBy<Row extends object>(rows: readonly Row[], field: keyof Row): Row[][] {
  const groups = new Map<unknown, Row[]>()
  for (const row of rows) {
    const group = groups.get(row[field])
    if (group) group.push(row)
    else groups.set(row[field], [row])
  }
  return [...groups.values()]
}
