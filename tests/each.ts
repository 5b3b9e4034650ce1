import { afterEach, vi } from 'vitest'
import { dialogs } from '@/shell/dialog'
import { surfaces } from '@/shell/feedback'

// Test files share a process: what one leaves on the screen or in the clock must not reach the next.
afterEach(async () => {
  if (vi.isFakeTimers()) await vi.runOnlyPendingTimersAsync()
  vi.useRealTimers()
  dialogs.splice(0)
  surfaces.tasks.splice(0)
  surfaces.toast = undefined
})
