import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPaginationBackoff } from './pagination-backoff'

beforeEach(() => void vi.useFakeTimers({ now: 0 }))
afterEach(() => void vi.useRealTimers())

test('waits longer after each failure, starts over after a success, and stops when disposed', async () => {
  const askedAt: number[] = []
  const runner = createPaginationBackoff({
    shouldFetch: () => true,
    async fetchNextPage() {
      if (askedAt.push(Date.now()) !== 7) throw new Error('offline')
    },
  })
  runner.notify()
  runner.notify()
  await vi.advanceTimersByTimeAsync(100)
  runner.notify()
  await vi.advanceTimersByTimeAsync(24_000)
  runner.dispose()
  await vi.runAllTimersAsync()
  expect(askedAt).toEqual([0, 500, 1500, 3500, 7500, 15_500, 23_500, 23_500, 24_000])
})
