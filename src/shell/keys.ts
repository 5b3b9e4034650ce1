import { controlSelector, focusOn } from './focus'
import { closeTopmost, topPage } from './stack'

const root = document.documentElement
let tabbed = false
let backwards = false
/** The code of keys that compose Chinese: in Safari, `isComposing` is false for the one that ends it. */
const composingCode = 229

/**
 * Shows the focus from the first Tab on (`data-keys`, see `theme.css`), and lets Escape close the open sheet or question.
 * It never closes a page, which may be a half-filled form.
 */
export function steerByKeys({ key, shiftKey, isComposing, keyCode }: KeyboardEvent) {
  tabbed = key === 'Tab' // Enter may close a sheet before the timer below has run
  if (tabbed) {
    root.dataset.keys = ''
    backwards = shiftKey
    setTimeout(() => (tabbed = false)) // the browser moves the focus before that
  } else if (key === 'Escape' && !isComposing && keyCode !== composingCode && topPage.value?.layers.size) closeTopmost()
}
export const hideFocusRing = () => delete root.dataset.keys

/** Keeps Tab and Shift+Tab within the sheet or question that covers the page: they go round. */
export function keepFocusInside({ target }: FocusEvent) {
  if (!tabbed || !topPage.value?.layers.size) return // a closed sheet stays visible while it fades
  const open = [...document.querySelectorAll<HTMLElement>('[aria-modal=true]')]
    .filter((one) => one.getClientRects().length)
    .at(-1)
  if (!open || open.contains(target as Node)) return
  const controls = [...open.querySelectorAll<HTMLElement>(controlSelector)]
  const last = controls.findLast((one) => one.tabIndex >= 0 && !one.matches(':disabled') && one.getClientRects().length)
  focusOn((backwards && last) || open)
}
