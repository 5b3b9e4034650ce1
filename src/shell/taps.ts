import { onMounted, onUnmounted, watch } from 'vue'
import { controlSelector, noteField, pressByKey, noteTouch } from './focus'
import { hideFocusRing, keepFocusInside, steerByKeys } from './keys'
import { holdPicture, notePointer, pictureSelector } from './mouse'
import { topPage } from './stack'

/**
 * The longest time in milliseconds between the taps of an accidental double tap, and the largest distance in pixels.
 */
const haste = 400
const reach = 40
/** The distance in pixels from which a pressed mouse drags, and doesn't only slip. */
const slip = 10

/**
 * Whether text is marked, also in a field, and the target belongs to a card or row that takes taps, but to no button.
 * For text in a field, `isCollapsed` is true.
 */
const isMarked = (target: Element) =>
  target.closest('button, [data-tap], .van-cell--clickable')?.matches(':not(button)') &&
  getSelection()!.type === 'Range'

/**
 * Ignores the second tap of an accidental double tap if it hits something that the first one has brought: a new page,
 * question or sheet, what lay below a closed one, or what took the place of a button. Elements that stay take every
 * tap, so keys, steppers and ticks work at any speed.
 *
 * Also ignores the click at the end of a mouse's drag: it would open the card whose text has been marked, or the picture
 * that has been moved, or close the question beside which the drag has begun or ended.
 */
export function useTaps() {
  let last = { x: Infinity, y: Infinity, time: 0, on: document.documentElement as Element }
  let pressed = { x: 0, y: 0, on: document.documentElement as Element }
  let released: EventTarget | null = null
  let changed = 0
  watch(
    () => [topPage.value?.view, topPage.value, ...(topPage.value?.layers ?? [])],
    () => (changed = performance.now()),
    { flush: 'post' }, // counts from when the change is on the screen, which may be late on slow phones
  )

  function tap(event: MouseEvent) {
    const { clientX: x, clientY: y, timeStamp: time, detail: finger, type } = event
    const target = event.target as Element
    const near = Math.hypot(x - last.x, y - last.y) < reach
    const come = last.time < changed && time - changed < haste
    const gone = !last.on.isConnected && time - last.time < haste
    if (type === 'mousedown') pressed = { x, y, on: target }
    const dragged = target.matches('.shade')
      ? type === 'click' && pressed.on !== released
      : Math.hypot(x - pressed.x, y - pressed.y) > slip && (isMarked(target) || target.closest(pictureSelector))
    if (finger && ((near && (come || gone)) || dragged)) {
      event.preventDefault()
      event.stopPropagation()
    } else if (type === 'click') {
      noteTouch(event)
      if (finger) last = { x, y, time, on: target.closest(controlSelector) ?? target }
    }
  }
  const heard = [
    ['mousedown', tap], // focuses fields
    ['mousedown', hideFocusRing],
    ['pointerdown', notePointer],
    ['mousedown', holdPicture],
    ['mouseup', ({ target }) => (released = target)],
    ['click', tap],
    ['keydown', steerByKeys],
    ['keydown', pressByKey],
    ['focusin', keepFocusInside],
    ['touchstart', noteField], // iPhones also show the pressed state only if there is a listener for touches
  ] as [string, EventListener][]
  onMounted(() => heard.forEach(([type, hear]) => addEventListener(type, hear, true)))
  onUnmounted(() => heard.forEach(([type, hear]) => removeEventListener(type, hear, true)))
}
