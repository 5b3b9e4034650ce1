import { ref } from 'vue'
import { config } from './config'

/** Increases each time the service is reachable again after a failed request. */
export const reconnections = ref(0)

let knocking: ReturnType<typeof setTimeout> | undefined
let backAt = 0

const wasJustBack = () => Date.now() - backAt < 60_000

/** Waits longer if the connection was lost again within a minute. */
const pause = () => (wasJustBack() ? 30_000 : 3000)

/** Whether this status comes from a proxy that can't reach the service, such as while it restarts. */
const isAway = (status: number) => status === 502 || status === 503

export function startReconnecting() {
  clearTimeout(knocking)
  knocking = setTimeout(knock, pause())
}

/**
 * Handles the status of a failed request like a lost connection if the service is away. Within a minute after it was
 * back, only this request fails, which would otherwise be repeated for ever.
 */
export function noticeOutage(status: number) {
  if (isAway(status) && !wasJustBack()) startReconnecting()
}

async function knock() {
  if (!knocking) return
  clearTimeout(knocking)
  try {
    const signal = AbortSignal.timeout(5000)
    const { status } = await fetch(config.api_url, { method: 'HEAD', mode: 'no-cors', signal })
    if (isAway(status)) return startReconnecting()
  } catch {
    return startReconnecting()
  }
  knocking = undefined
  backAt = Date.now()
  reconnections.value++
}
// the phone often notices first
addEventListener('online', knock)
