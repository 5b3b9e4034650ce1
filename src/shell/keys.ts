import { control, focusOn } from './focus'
import { backKey, top } from './stack'

const root = document.documentElement
let tabbed = false
let backwards = false
/** The code of keys that compose Chinese: in Safari, `isComposing` is false for the one that ends it. */
const typing = 229

/**
 * Shows the focus from the first Tab on (`data-keys`, see `theme.css`), and lets Escape close the open sheet or question.
 * It never closes a page, which may be a half-filled form.
 */
export function steer({ key, shiftKey, isComposing, keyCode }: KeyboardEvent) {
  tabbed = key === 'Tab' // Enter may close a sheet before the timer below has run
  if (tabbed) {
    root.dataset.keys = ''
    backwards = shiftKey
    setTimeout(() => (tabbed = false)) // the browser moves the focus before that
  } else if (key === 'Escape' && !isComposing && keyCode !== typing && top.value?.layers.size) backKey()
}
export const forgetKeys = () => delete root.dataset.keys

/** Keeps Tab and Shift+Tab within the sheet or question that covers the page: they go round. */
export function stayInside({ target }: FocusEvent) {
  if (!tabbed || !top.value?.layers.size) return // a closed sheet stays visible while it fades
  const open = [...document.querySelectorAll<HTMLElement>('[aria-modal=true]')]
    .filter((one) => one.getClientRects().length)
    .at(-1)
  if (!open || open.contains(target as Node)) return
  const controls = [...open.querySelectorAll<HTMLElement>(control)]
  const last = controls.findLast((one) => one.tabIndex >= 0 && !one.matches(':disabled') && one.getClientRects().length)
  focusOn((backwards && last) || open)
}
