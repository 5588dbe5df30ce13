/*
 * Drives the capture source with fake timers and a fake capture, and compares the callbacks it
 * makes, noted in order as short strings. The cases cover stalls and their back-off, a stop that
 * overtakes a start, the sound and silence notices, and a refused first start.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createAudioteeSource } from './audiotee-source'
import type { CaptureListener } from './system-audio-process'

/**
 * Each chunk stands for 200 ms: 300 silent ones reach the 60 000 ms notice, while 299 stop at 59
 * 800.
 */
const SILENCE = new Uint8Array(6400)
const SOUND = new Uint8Array(6400).fill(1)

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function setUp(beforeStart: () => Promise<void> = async () => {}) {
  // Holds the listeners of captures that were started and not yet stopped, so its size shows
  // whether one was left behind.
  const running = new Set<CaptureListener>()
  const events: string[] = []
  async function startCapture(listener: CaptureListener) {
    // Lets a test delay or refuse the start before any capture exists.
    await beforeStart()
    running.add(listener)
    return { stop: async () => void running.delete(listener) }
  }
  const reporter = { reportDesktopError() {}, addDesktopBreadcrumb() {} }
  const source = createAudioteeSource(
    { availability: { kind: 'available' }, reporter, startCapture },
    {
      onFrame() {},
      onFailure: ({ message }) => events.push(message),
      onWatchdog: ({ kind, attempt }) => events.push(`${kind} ${attempt}`),
      onSignal: () => events.push('signal'),
    },
  )
  function deliver(chunk: Uint8Array): void {
    for (const listener of running) listener.onChunk(chunk)
  }
  source.start()
  return { source, running, events, deliver }
}

test('restarts a stalled capture three times in all, and afresh after a stop', async () => {
  const { source, running, events, deliver } = setUp()
  // The first capture stalls at 5000 ms and is replaced at 6000. The chunk then proves recovery,
  // but the count goes on: stalls at 11 000 and 21 000 bring restarts 2 and 3, and the one at 41
  // 000 exhausts them.
  await vi.advanceTimersByTimeAsync(6000)
  deliver(SILENCE)
  await vi.advanceTimersByTimeAsync(600_000)
  expect(events.splice(0)).toEqual(['restarting 1', 'recovered 1', 'restarting 2', 'restarting 3', 'exhausted 3'])

  source.stop()
  source.start()
  // The stall came at 5000 and the new start is due at 6000, so the stop lands within the back-off
  // and must cancel it.
  await vi.advanceTimersByTimeAsync(5500)
  source.stop()
  await vi.advanceTimersByTimeAsync(600_000)
  expect(events).toEqual(['restarting 1'])
  expect(running.size).toBe(0)
})

test('a stop during the start leaves no capture running', async () => {
  const { source, running } = setUp(() => new Promise((resolve) => setTimeout(resolve, 100)))
  // The start needs 100 ms. Stopping at 50 means the capture arrives when nobody wants it, and it
  // has to be ended on arrival.
  await vi.advanceTimersByTimeAsync(50)
  source.stop()
  await vi.advanceTimersByTimeAsync(100)
  expect([running.size, source.isActive()]).toEqual([0, false])
})

test('reports the first sound and a minute of silence once each', async () => {
  const { events, deliver } = setUp()
  await vi.advanceTimersByTimeAsync(0)
  // Sound resets the first two runs just short of a minute; the third gives the notice, and the
  // fourth must not repeat it.
  for (const silentChunks of [299, 299, 300, 300]) {
    for (let count = 0; count < silentChunks; count += 1) deliver(SILENCE)
    deliver(SOUND)
  }
  expect(events).toEqual(['signal', 'silent 0'])
})

test('words a refused first start as a missing permission, and does not retry', async () => {
  const { events } = setUp(() => Promise.reject(new Error('Operation Not Permitted')))
  // Outlasts every back-off, so a retry would show up as a further event.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(events).toEqual([expect.stringContaining('permission is required')])
})
