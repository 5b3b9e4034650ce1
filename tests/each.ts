import { afterEach, vi } from 'vitest'
import { dialogs } from '@/shell/dialog'
import { surfaces } from '@/shell/feedback'

// A number that was dialled is still the page's address, which knows no origin.
const { happyDOM } = globalThis as { happyDOM?: { setURL(url: string): void } }
happyDOM?.setURL('http://localhost:3000/')

// Test files share a process: what one leaves on the screen or in the clock must not reach the next.
afterEach(async () => {
  if (vi.isFakeTimers()) await vi.runOnlyPendingTimersAsync()
  vi.useRealTimers()
  dialogs.splice(0)
  surfaces.tasks.splice(0)
  surfaces.toast = undefined
})
