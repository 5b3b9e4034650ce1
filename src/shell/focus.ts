/**
 * Who hears the app, or has only keys, is where the focus is. It goes to a page, a question or a sheet that comes, and
 * back to what was touched last before that.
 */
export let touched: HTMLElement | null = null
export const control = 'button, a, summary, input, textarea, [tabindex]'

/** A card is touched anywhere; its title stands for it. */
export function touch({ target }: Event) {
  if (target instanceof Element) {
    touched =
      target.closest<HTMLElement>(control) ?? target.closest('.card')?.querySelector<HTMLElement>(control) ?? null
  }
}

export const focusOn = (element?: HTMLElement | null) => element?.focus({ preventScroll: true })

/**
 * The browser lays a page out before it gives the focus to it, so it does that when the page has been drawn and need not be
 * laid out once more. What has taken the focus meanwhile keeps it.
 */
export function focusOnceDrawn(element: () => HTMLElement | null | undefined) {
  const before = document.activeElement
  requestAnimationFrame(() =>
    setTimeout(() => [before, document.body].includes(document.activeElement) && focusOn(element())),
  )
}

/** The way back to what is touched now. It doesn't open the keyboard again, and tells whether it still leads anywhere. */
export function wayBack() {
  const from = touched
  return () => {
    if (!from?.isConnected) return false
    if (!from.matches('input, textarea')) focusOn(from)
    return true
  }
}

export const nameOf = (element?: Element | null) =>
  (element?.getAttribute('aria-label') ?? element?.textContent ?? '').trim()

/** Whatever calls itself a button works like one without a finger too. */
export function press(event: KeyboardEvent) {
  const { target, key } = event
  if (!(target instanceof HTMLElement) || !['Enter', ' '].includes(key)) return
  if (!target.matches('[role]:is([role=button], [role=checkbox], [role=radio], [role=switch]):not(button)')) return
  event.preventDefault() // a space would scroll
  target.click()
}
