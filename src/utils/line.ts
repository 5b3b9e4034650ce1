import { ref } from 'vue'
import { config } from './config'

/** Increases each time the service is reachable again after a failed request. */
export const lineBack = ref(0)

let knocking: ReturnType<typeof setTimeout> | undefined
let backAt = 0

/** Waits longer if the connection was lost again within a minute. */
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
// the phone often notices first
addEventListener('online', knock)
