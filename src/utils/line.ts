import { ref } from 'vue'
import { config } from './config'

/** Grows whenever the service can be reached again after a request did not get there. */
export const lineBack = ref(0)

let knocking: ReturnType<typeof setTimeout> | undefined
let backAt = 0

/** A line that has just come back and is lost anew is asked after less often. */
const pause = () => (Date.now() - backAt < 60_000 ? 30_000 : 3000)

export function lineLost() {
  clearTimeout(knocking)
  knocking = setTimeout(knock, pause())
}

async function knock() {
  if (!knocking) return
  clearTimeout(knocking)
  try {
    await fetch(config.api_url, { method: 'HEAD', mode: 'no-cors', signal: AbortSignal.timeout(5000) })
  } catch {
    return lineLost()
  }
  knocking = undefined
  backAt = Date.now()
  lineBack.value++
}
// the phone often knows first
addEventListener('online', knock)
