import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { checkRegion, type RegionStatus } from './region-gate'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Follows the gate while the backend answers after some time; null is a failure. */
async function watchGate(mainlandChina: boolean | null, answerAfterMs: number) {
  const seen: RegionStatus[] = ['checking']
  checkRegion(
    () =>
      new Promise((resolve, reject) => {
        setTimeout(() => (mainlandChina === null ? reject(new Error()) : resolve({ mainlandChina })), answerAfterMs)
      }),
    (change) => {
      const [current = 'checking'] = seen.slice(-1)
      const next = change(current)
      if (next !== current) seen.push(next)
    },
  )
  await vi.advanceTimersByTimeAsync(10_000)
  return seen
}

test.each([
  { answer: 'elsewhere', mainland: false, afterMs: 100, seen: ['checking', 'allowed'] },
  { answer: 'mainland', mainland: true, afterMs: 100, seen: ['checking', 'confirmation'] },
  { answer: 'a failure', mainland: null, afterMs: 100, seen: ['checking', 'allowed'] },
  { answer: 'a late "mainland"', mainland: true, afterMs: 5000, seen: ['checking', 'allowed', 'confirmation'] },
])('$answer', async ({ mainland, afterMs, seen }) => {
  expect(await watchGate(mainland, afterMs)).toEqual(seen)
})
