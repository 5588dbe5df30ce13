/*
 * Feeds the signal monitor unchanging input under a fake clock for just over a minute and checks
 * how often it repeats its verdict.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { createSignalMonitor } from './signal-monitor'

test.each([
  { input: 'nothing at all', samples: [0], cancelsSystemEcho: false, heard: 'no-signal' },
  { input: 'silence beside a call', samples: [0], cancelsSystemEcho: true, heard: 'quiet' },
  { input: 'the noise of a room', samples: [0.001], cancelsSystemEcho: false, heard: 'quiet' },
])('reports $input again while it lasts, so that a lid that is closed meanwhile is noticed', (given) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const reports: string[] = []
  const monitor = createSignalMonitor((signal) => void reports.push(signal), given.cancelsSystemEcho)
  // Activation adds no report of its own, because the monitor starts as 'unknown' and no fake time
  // has passed since it was created.
  monitor.setActive(true)
  for (let second = 0; second < 61; second += 1) {
    monitor.observe(Float32Array.from(given.samples))
    vi.advanceTimersByTime(1000)
  }
  expect(reports).toEqual([given.heard, given.heard, given.heard])
})
