import { onMounted, onUnmounted, watch } from 'vue'
import { control, press, touch } from './focus'
import { top } from './stack'

/** How long the second tap of a hasty finger may take, in milliseconds, and how far from the first one it may land. */
const haste = 400
const reach = 40

/**
 * Many people tap twice. The second tap falls on whatever the first one has brought beneath the finger: a page, a question,
 * a sheet, what lay below one that has closed, or what stands where a button was. Nobody has read that yet, so it isn't
 * meant. What stays takes every tap: keys, steps and ticks are as quick as the finger.
 */
export function useTaps() {
  let last = { x: Infinity, y: Infinity, time: 0, on: document.documentElement as Element }
  let changed = 0
  watch(
    () => [top.value?.view, top.value, ...(top.value?.layers ?? [])],
    () => (changed = performance.now()),
    { flush: 'post' }, // a slow phone shows it late
  )

  function tap(event: MouseEvent) {
    const { clientX: x, clientY: y, timeStamp: time, detail: finger, type } = event
    const target = event.target as Element
    const near = Math.hypot(x - last.x, y - last.y) < reach
    const come = last.time < changed && time - changed < haste
    const gone = !last.on.isConnected && time - last.time < haste
    if (finger && near && (come || gone)) {
      event.preventDefault()
      event.stopPropagation()
    } else if (type === 'click') {
      touch(event)
      if (finger) last = { x, y, time, on: target.closest(control) ?? target }
    }
  }
  const heard = [
    ['mousedown', tap], // which gives a field the focus
    ['click', tap],
    ['keydown', press],
    ['touchstart', () => {}], // iPhones show what is pressed only where somebody hears of touches
  ] as [string, EventListener][]
  onMounted(() => heard.forEach(([type, hear]) => addEventListener(type, hear, true)))
  onUnmounted(() => heard.forEach(([type, hear]) => removeEventListener(type, hear, true)))
}
