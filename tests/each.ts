import { afterEach, vi } from 'vitest'

// Test files share a process: a stopped clock would stop the neighbours too.
afterEach(() => void vi.useRealTimers())
