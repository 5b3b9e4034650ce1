/** A record that arrived as text, as in a page's query. What is none counts as not there. */
export function parseRecord<T extends object>(text: string | undefined): T | undefined {
  try {
    const value = JSON.parse(text || 'null')
    return value && typeof value === 'object' ? value : undefined
  } catch {
    return undefined
  }
}

export function parseRows<T extends object>(text: string | undefined): T[] {
  const rows = parseRecord<T[]>(text)
  return Array.isArray(rows) ? rows : []
}
