import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { untilStalled } from './until-stalled'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  { written: 0.99, minutes: 3, outcome: 'TimeoutError' },
  { written: 1, minutes: 4, outcome: 'file' },
  { written: 1, minutes: 6, outcome: 'TimeoutError' },
])('an upload that is silent for $minutes min after $written of it ends with $outcome', async (row) => {
  const transfer = { signal: new AbortController().signal, onProgress() {} }
  const upload = untilStalled(transfer, ({ signal, onTransferStarted, onProgress }) => {
    onTransferStarted()
    onProgress(row.written)
    return new Promise((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason))
      setTimeout(() => resolve('file'), row.minutes * 60_000)
    })
  })
  const ending = upload.catch((error: Error) => error.name)
  await vi.runAllTimersAsync()
  expect(await ending).toBe(row.outcome)
})
