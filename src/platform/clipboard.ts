/** Copies a text, and returns whether that worked. */
export async function copy(text: string | number): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(String(text))
    return true
  } catch {
    return copySelected(String(text))
  }
}

/** Copies by selecting the text, since browsers offer no clipboard API over plain http, as on private servers. */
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
