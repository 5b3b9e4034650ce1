import { toast } from '@/shell/feedback'

/** Removes spaces and hyphens from pasted numbers, and the country code from mobile ones. */
const compact = (text: string) =>
  /^[\d\sX+-]+$/i.test(text) ? text.replace(/[\s-]/g, '').replace(/^\+?86(?=1\d{10}$)/, '') : text.trim()

/** Normalises a phone number, whose digits some keyboards type in full width. */
export function telOf(typed: string) {
  const text = typed.normalize('NFKC')
  return /^1\d{10}$/.test(compact(text)) ? compact(text) : text
}

/**
 * The text of a field with at most `most` characters after typing or pasting. A longer text is refused with a message,
 * since a truncated number would be a wrong one. A stored text that is too long can still be edited.
 */
export function fitting(typed: string, before: string, most = Infinity): string {
  const text = typed.length > most ? compact(typed) : typed
  if (text.length <= Math.max(most, before.length)) return text
  toast(`最多${most}${/\p{L}/u.test(text) ? '个字' : '位'}`)
  return before
}
