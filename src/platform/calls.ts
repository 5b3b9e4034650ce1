/** A landline number before the hyphen of its extension, else the first number in the text. */
const phonePattern = /0\d{2,3}[\s-]?\d{7,8}(?=-\d+\b)|\+?\d[\d\s-]*/

/** Opens the phone's dialler with the number, without an extension or remark after it. */
export function dial(phone: string | null | undefined) {
  // the 0 in +49 (0)30 is for callers in that country
  const text = (phone ?? '').normalize('NFKC').replace(/(\+\d+ *)\(0\)|[()]/g, '$1')
  const number = phonePattern.exec(text)?.[0].replace(/[\s-]/g, '')
  if (number) location.href = `tel:${number}`
}
