function parse(text: string | undefined): unknown {
  try {
    return JSON.parse(text || 'null')
  } catch {
    return undefined
  }
}

/** Parses a record from text, as in a page's query; undefined if it is invalid. */
export function parseRecord<T extends object>(text: string | undefined): T | undefined {
  const value = parse(text)
  return value && typeof value === 'object' ? (value as T) : undefined
}

export function parseRows<T extends object>(text: string | undefined): T[] {
  const rows = parseRecord<T[]>(text)
  return Array.isArray(rows) ? rows : []
}

/** Parses a text that was sent as JSON, in quotes. */
export function parseText(text: string | undefined): string {
  const value = parse(text)
  return typeof value === 'string' ? value : ''
}
