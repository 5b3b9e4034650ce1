import { computed, ref } from 'vue'

/** How far the disc must come down for a reload, and where it stays while that runs. */
const enough = 64

/** Pulling a page down past its top: a disc follows the finger and turns until the reload has ended. */
export function usePull(reload: () => Promise<unknown>) {
  const distance = ref(0)
  const busy = ref(false)
  let from: { x: number; y: number } | undefined

  function start(event: TouchEvent) {
    const body = event.currentTarget as HTMLElement
    const touch = event.touches[0]!
    from = body.scrollTop <= 0 && !busy.value ? { x: touch.clientX, y: touch.clientY } : undefined
  }
  function move(event: TouchEvent) {
    if (!from) return
    const touch = event.touches[0]!
    const down = touch.clientY - from.y
    // sideways or upwards: this gesture belongs to the content
    if (!distance.value && (down < 8 || Math.abs(touch.clientX - from.x) > down)) {
      if (Math.abs(touch.clientX - from.x) + Math.abs(down) > 8) from = undefined
      return
    }
    if ((event.currentTarget as HTMLElement).scrollTop > 0) return cancel()
    distance.value = Math.min(down / 2, enough * 1.4)
  }
  function cancel() {
    from = undefined
    distance.value = 0
  }
  async function end() {
    if (distance.value < enough) return cancel()
    from = undefined
    distance.value = enough
    busy.value = true
    await reload()
    busy.value = false
    distance.value = 0
  }

  return {
    busy,
    style: computed(() => ({
      transform: `translate(-50%, ${distance.value - 44}px) rotate(${distance.value * 4}deg)`,
      opacity: Math.min(1, distance.value / 30),
    })),
    touches: { touchstart: start, touchmove: move, touchend: end, touchcancel: cancel },
  }
}
