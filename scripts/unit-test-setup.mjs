import { afterAll, vi } from 'vitest'

// Unit test files share a process: fake timers and globals must not outlive the file that installed them.
afterAll(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})
