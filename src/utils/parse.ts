function parse(text: string | undefined): unknown {
  try {
    return JSON.parse(text || 'null')
  } catch {
    return undefined
  }
}

/** A record that arrived as text, as in a page's query. What is none counts as not there. */
export function parseRecord<T extends object>(text: string | undefined): T | undefined {
  const value = parse(text)
  return value && typeof value === 'object' ? (value as T) : undefined
}

export function parseRows<T extends object>(text: string | undefined): T[] {
  const rows = parseRecord<T[]>(text)
  return Array.isArray(rows) ? rows : []
}

/** A text that arrived in quotes, as records do. */
export function parseText(text: string | undefined): string {
  const value = parse(text)
  return typeof value === 'string' ? value : ''
}
