import { toast } from '@/shell/feedback'

/** Numbers that are copied from elsewhere come with gaps, mobile ones with the country too. */
const compact = (text: string) =>
  /^[\d\sX+-]+$/i.test(text) ? text.replace(/[\s-]/g, '').replace(/^\+?86(?=1\d{10}$)/, '') : text.trim()

/** Some keyboards write digits as wide as letters. */
export function telOf(typed: string) {
  const text = typed.normalize('NFKC')
  return /^1\d{10}$/.test(compact(text)) ? compact(text) : text
}

/**
 * What a field for so many signs makes of a text that is typed or pasted. One that is too long is not taken, and the
 * user is told: a number that was cut is another number. What is stored and longer can still be corrected.
 */
export function fitting(typed: string, before: string, most = Infinity): string {
  const text = typed.length > most ? compact(typed) : typed
  if (text.length <= Math.max(most, before.length)) return text
  toast(`最多${most}${/\p{L}/u.test(text) ? '个字' : '位'}`)
  return before
}
