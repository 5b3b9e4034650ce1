import { afterEach, vi } from 'vitest'
import { dialogs } from '@/shell/dialog'
import { surfaces } from '@/shell/feedback'

// After a call, the page's address is still the dialled number, which has no origin.
const { happyDOM } = globalThis as { happyDOM?: { setURL(url: string): void } }
happyDOM?.setURL('http://localhost:3000/')

// Test files share a process, so resets the screen and the clock after each test.
afterEach(async () => {
  if (vi.isFakeTimers()) await vi.runOnlyPendingTimersAsync()
  vi.useRealTimers()
  dialogs.splice(0)
  surfaces.tasks.splice(0)
  surfaces.toast = undefined
})
