import { toast } from '@/shell/feedback'

/** Mobile numbers that are copied from elsewhere come with the country and with gaps. */
export const mobileOf = (text: string) => /^(?:\+?86)?(1\d{10})$/.exec(text.replace(/[\s-]/g, ''))?.[1] ?? text

/**
 * What a field for so many signs makes of a text that is typed or pasted. One that is too long is not taken, and the
 * user is told: a number that was cut is another number. What is stored and longer can still be corrected.
 */
export function fitting(typed: string, before: string, most = Infinity): string {
  const text = typed.length > most ? mobileOf(typed) : typed
  if (text.length <= Math.max(most, before.length)) return text
  toast(`最多${most}${/\p{L}/u.test(text) ? '个字' : '位'}`)
  return before
}
