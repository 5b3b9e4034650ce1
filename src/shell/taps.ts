import { onMounted, onUnmounted, watch } from 'vue'
import { top } from './stack'

/** How long the second tap of a hasty finger may take, in milliseconds, and how far from the first one it may land. */
const haste = 400
const reach = 40

/**
 * Many people tap twice. The second tap falls on whatever the first one has brought beneath the finger: a page, a question,
 * a sheet, or what lay below one that has closed. Nobody has read that yet, so it isn't meant. What stands where it stood
 * takes every tap: keys, steps and ticks are as quick as the finger.
 */
export function useTaps() {
  let last = { x: 0, y: 0, time: 0 }
  let changed = 0
  watch(
    () => [top.value?.view, top.value, ...(top.value?.layers ?? [])],
    () => (changed = performance.now()),
    { flush: 'post' }, // a slow phone shows it late
  )

  function tap(event: MouseEvent) {
    if (!event.detail) return // a key, a screen reader or a script
    const { clientX: x, clientY: y, timeStamp: time } = event
    const again = last.time < changed && time - changed < haste && Math.hypot(x - last.x, y - last.y) < reach
    if (again) {
      event.preventDefault()
      event.stopPropagation()
    } else if (event.type === 'click') last = { x, y, time }
  }
  // a field takes the focus before the click
  const kinds = ['mousedown', 'click'] as const
  onMounted(() => kinds.forEach((kind) => addEventListener(kind, tap, true)))
  onUnmounted(() => kinds.forEach((kind) => removeEventListener(kind, tap, true)))
}
