import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RecordingFaultReporter } from '../faults/fault-reporter'
import { CONTENT_DRAIN_TIMEOUT_MS } from '../limits'
import { createMicrophoneFeed } from './microphone-feed'
import { createTimestampRepair } from './timed-chunk'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const range = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => from + index)

/** One sample a millisecond, whose value is its own time. */
const chunk = (fromMs: number, toMs: number) => ({
  sampleRate: 1000,
  samples: Float32Array.from(range(fromMs, toMs)),
  timestampUs: fromMs * 1000,
})

async function openFeed(clockMs: number) {
  const clock = { ms: clockMs }
  const posted: number[] = []
  const feed = createMicrophoneFeed<string>({
    reporter: { breadcrumb() {} } as unknown as RecordingFaultReporter,
    post: (message) => message.type === 'pcm' && posted.push(...new Float32Array(message.buffer)),
    readCaptureTime: async () => clock.ms * 1000,
  })
  feed.select('built-in')
  feed.push('built-in', chunk(0, 100))
  await settle()
  return { feed, clock, posted }
}

test('cuts a pause at the moments of the two clicks, and waits for the audio before it', async () => {
  const { feed, clock, posted } = await openFeed(120)
  clock.ms = 250
  const drained = vi.fn()
  void feed.setGate(false)?.then(drained)
  feed.push('built-in', chunk(100, 200))
  await settle()
  expect(drained).not.toHaveBeenCalled()
  feed.push('built-in', chunk(200, 300))
  await settle()
  expect(drained).toHaveBeenCalled()

  clock.ms = 370
  void feed.setGate(true)
  feed.push('built-in', chunk(300, 400))
  await settle()
  feed.push('built-in', chunk(400, 500))
  expect(posted).toEqual([...range(0, 250), ...range(370, 500)])
})

test('pauses on arrival when the clock does not match the timestamps', async () => {
  const { feed, posted } = await openFeed(90_000)
  expect(feed.setGate(false)).toBeUndefined()
  feed.push('built-in', chunk(100, 200))
  expect(posted).toEqual(range(0, 100))
})

test('a pause ends even if the microphone has stopped delivering', async () => {
  const { feed } = await openFeed(120)
  const drained = feed.setGate(false)
  await settle(CONTENT_DRAIN_TIMEOUT_MS)
  await drained
  expect(feed.isClocked()).toBe(false)
})

test('switches devices without losing or repeating a sample', async () => {
  const { feed, posted } = await openFeed(120)
  const switched = feed.switchTo('usb')
  feed.push('usb', chunk(60, 90))
  feed.push('built-in', chunk(100, 150))
  feed.push('usb', chunk(90, 200))
  await switched
  feed.push('built-in', chunk(150, 250))
  feed.push('usb', chunk(200, 300))
  expect(posted).toEqual(range(0, 300))
})

test('a chunk that repeats a timestamp begins where the previous one ended', () => {
  const repair = createTimestampRepair()
  const chunks = [chunk(0, 10), chunk(0, 10), chunk(0, 10), chunk(31, 41)]
  expect(chunks.map((each) => repair(each).timestampUs)).toEqual([0, 10_000, 20_000, 31_000])
})
