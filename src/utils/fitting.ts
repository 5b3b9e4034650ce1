import { toast } from '@/shell/feedback'
import { compactNumber } from './tel'

/**
 * The text of a field with at most `most` characters after typing or pasting. A longer text is refused with a message,
 * since a truncated number would be a wrong one. A stored text that is too long can still be edited.
 */
export function fittingText(typed: string, before: string, most = Infinity): string {
  const text = typed.length > most ? compactNumber(typed) : typed
  if (text.length <= Math.max(most, before.length)) return text
  toast(`最多${most}${/\p{L}/u.test(text) ? '个字' : '位'}`)
  return before
}
