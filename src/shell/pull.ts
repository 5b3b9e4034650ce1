import { computed, ref } from 'vue'

/** The distance in pixels from which a pull reloads, and at which the disc stays meanwhile. */
const enough = 64

/** Whether the touched element lies in a scrolled list of its own. */
function touchesList(event: TouchEvent) {
  for (let at = event.target as Element; at !== event.currentTarget; at = at.parentElement!) {
    if (at.scrollTop > 0) return true
  }
  return false
}

/**
 * Pull to refresh: a disc follows the finger and turns until `reload` has ended. A page `covered` by a popup can't be
 * pulled.
 */
export function usePull(reload: () => Promise<unknown>, covered: () => boolean) {
  const distance = ref(0)
  const busy = ref(false)
  let from: { x: number; y: number } | undefined

  function start(event: TouchEvent) {
    if (event.touches.length > 1) return cancel() // two fingers zoom the page
    const body = event.currentTarget as HTMLElement
    const touch = event.touches[0]!
    const free = body.scrollTop <= 0 && !busy.value && !covered() && !touchesList(event)
    from = free ? { x: touch.clientX, y: touch.clientY } : undefined
  }
  function move(event: TouchEvent) {
    if (!from) return
    const touch = event.touches[0]!
    const down = touch.clientY - from.y
    // sideways or upwards, the gesture belongs to the content
    if (!distance.value && (down < 8 || Math.abs(touch.clientX - from.x) > down)) {
      if (Math.abs(touch.clientX - from.x) + Math.abs(down) > 8) from = undefined
      return
    }
    if ((event.currentTarget as HTMLElement).scrollTop > 0) return cancel()
    distance.value = Math.min(down / 2, enough * 1.4)
  }
  function cancel() {
    if (!from) return // a touch during a reload doesn't move the disc
    from = undefined
    distance.value = 0
  }
  async function end() {
    if (!from || distance.value < enough) return cancel()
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
    // passive, so that they never delay scrolling
    touches: { touchstartPassive: start, touchmovePassive: move, touchend: end, touchcancel: cancel },
  }
}
