import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { HistoryRetryResult } from '#shared/ipc/voice-input'
import { createHistoryRetries, readEntryRetry } from './history-retries'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const succeeded: HistoryRetryResult = {
  status: 'succeeded',
  entry: { id: 'a', timestamp: 0, type: 'transcription', transcribedText: 'Hello' },
}
const failed = (reason: 'network' | 'timeout'): HistoryRetryResult => ({ status: 'failed', failure: { reason } })

function startRetries(...results: (HistoryRetryResult | Error)[]) {
  const retries = createHistoryRetries(async () => {
    const result = results.shift()
    if (result === undefined || result instanceof Error) throw result
    return result
  })
  return { retries, entry: () => readEntryRetry(retries.store.get(), 'a') }
}

test('each failed attempt shakes the entry once, and the latest message is shown', async () => {
  const { retries, entry } = startRetries(failed('network'), failed('timeout'), new Error('No core'))
  const first = retries.retry('a')
  expect(entry()).toMatchObject({ isRetrying: true, shakeTick: 0 })
  await first
  await retries.retry('a')
  expect(entry()).toMatchObject({ isRetrying: false, shakeTick: 2 })
  expect(entry().feedback?.()).toBe('The transcription took too long. The recording is kept.')

  await retries.retry('a')
  expect(entry()).toMatchObject({ isRetrying: false, shakeTick: 2, feedback: null })
})

test('an entry is marked as recovered for a while, counted from the last success', async () => {
  const { retries, entry } = startRetries(succeeded, succeeded)
  await retries.retry('a')
  vi.advanceTimersByTime(2399)
  await retries.retry('a')
  vi.advanceTimersByTime(2399)
  expect(entry().isRecovered).toBe(true)
  vi.advanceTimersByTime(1)
  expect(entry().isRecovered).toBe(false)
})
