/** Opens the phone's dialler with the number, without an extension or a remark behind it. */
export function call(phone: string | null | undefined) {
  const number = /\+?\d[\d\s-]*/.exec(phone ?? '')?.[0].replace(/[\s-]/g, '')
  if (number) location.href = `tel:${number}`
}
