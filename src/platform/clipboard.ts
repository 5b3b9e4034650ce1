/** Tells whether the text is on the clipboard now. */
export async function copy(text: string | number): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(String(text))
    return true
  } catch {
    return copySelected(String(text))
  }
}

/** Private servers without a certificate: there, browsers offer no clipboard but still copy what is selected. */
function copySelected(text: string) {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true // keeps the keyboard closed
  field.style.cssText = 'position: fixed; top: 0; opacity: 0'
  document.body.append(field)
  field.select()
  try {
    return document.execCommand('copy')
  } catch {
    return false
  } finally {
    field.remove()
  }
}
