/**
 * Moves the focus for users of screen readers and keyboards: to a new page, question or sheet, and after that back to
 * the control that was touched last.
 */
export let touchedControl: HTMLElement | null = null
export const controlSelector = 'button, a, summary, input, textarea, [tabindex]'

/** Remembers the touched control. For a card, that is the button in its title. */
export function noteTouch({ target }: Event) {
  if (target instanceof Element) {
    touchedControl =
      target.closest<HTMLElement>(controlSelector) ??
      target.closest('.card')?.querySelector<HTMLElement>(controlSelector) ??
      null
  }
}

export const focusOn = (element?: HTMLElement | null) => element?.focus({ preventScroll: true })

/**
 * Focuses an element once the page has been drawn: focusing earlier would cost a second layout. If something else has
 * taken the focus meanwhile, it keeps it.
 */
export function focusOnceDrawn(element: () => HTMLElement | null | undefined) {
  const before = document.activeElement
  requestAnimationFrame(() =>
    setTimeout(() => [before, document.body].includes(document.activeElement) && focusOn(element())),
  )
}

/**
 * Returns a function that focuses the control that is touched now, without opening the keyboard. It returns false if
 * that control is gone.
 */
export function rememberFocus() {
  const from = touchedControl
  return () => {
    if (!from?.isConnected) return false
    if (!from.matches('input, textarea')) focusOn(from)
    return true
  }
}

let typedField: HTMLElement | undefined
/** Remembers the field that has the keyboard: a tap takes it away before its click arrives. */
export function noteField() {
  const { activeElement } = document
  typedField = activeElement?.matches(':read-write') ? (activeElement as HTMLElement) : undefined
}
/** Puts the keyboard away, and tells whether a tap beside a sheet has done that: then it must not close the sheet, too. */
export function leaveField() {
  const field = typedField
  typedField = undefined
  field?.blur()
  return Boolean(field)
}

export const accessibleName = (element?: Element | null) =>
  (element?.getAttribute('aria-label') ?? element?.textContent ?? '').trim()

/** Lets Enter and space activate elements with the role of a button, link, checkbox, radio or switch. */
export function pressByKey(event: KeyboardEvent) {
  const { target, key } = event
  if (!(target instanceof HTMLElement) || !['Enter', ' '].includes(key)) return
  if (
    !target.matches(
      '[role]:is([role=button], [role=link], [role=checkbox], [role=radio], [role=switch]):not(a, button)',
    )
  )
    return
  event.preventDefault() // a space would scroll
  target.click()
}
