/** Removes spaces and hyphens from pasted numbers, and the country code from mobile ones. */
export const compactNumber = (text: string) =>
  /^[\d\sX+-]+$/i.test(text) ? text.replace(/[\s-]/g, '').replace(/^\+?86(?=1\d{10}$)/, '') : text.trim()

/**
 * Normalises a phone number, whose digits some keyboards type in full width, and with which some phones copy invisible
 * characters.
 */
export function telOf(typed: string) {
  const text = typed.normalize('NFKC').replace(/\p{Default_Ignorable_Code_Point}/gu, '')
  return /^1\d{10}$/.test(compactNumber(text)) ? compactNumber(text) : text
}
