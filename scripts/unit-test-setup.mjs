import { afterAll, vi } from 'vitest'

// Unit test files share a process: fake timers must not outlive the file that installed them.
afterAll(() => {
  vi.useRealTimers()
})
