/*
 * Checks which verdict a captured chord gets, and that an unanswered capture ends by itself. The
 * table feeds key lists through `record`, which plays them against two configured chords and
 * returns the events without the previews. The timeout test builds its own capture and moves the
 * clock. Fake timers must be in place before a capture is created, since it starts its timeout at
 * once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createChordCapture } from './chord-capture'
import type { PressedKey } from './key-names'
import type { ListenerEvent } from './listener-protocol'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Presses every key before it releases the first, with the index as keycode. For Control and K,
 * releasing 0 judges both keys; releasing 1 belongs to the same chord and adds only a preview.
 */
function record(keys: readonly PressedKey[], allowSlotConflict?: boolean) {
  const reported: ListenerEvent[] = []
  const overlay = { kind: 'capture', captureId: 'c', slot: 'dictation', timeoutMs: 1000, allowSlotConflict } as const
  const slots = { dictation: ['fn' as const], assistant: ['control' as const, 'key_k' as const] }
  const capture = createChordCapture(overlay, slots, (event) => reported.push(event))
  keys.forEach((key, index) => {
    capture.press(index, key)
  })
  keys.forEach((_, index) => {
    capture.release(index)
  })
  return reported.filter(({ type }) => type !== 'capture_preview')
}

test.each<[string, PressedKey[], boolean, object]>([
  ['a chord', ['shift', 'control', 'key_k'], false, { type: 'capture_completed', keys: ['control', 'shift', 'key_k'] }],
  ['the other chord', ['control', 'key_k'], false, { type: 'capture_rejected', reason: 'duplicate_slot_conflict' }],
  ['the other chord where it may be', ['control', 'key_k'], true, { type: 'capture_completed' }],
  ['a key that no chord has', ['control', 'other'], false, { type: 'capture_rejected', reason: 'unsupported_key' }],
  ['Escape', ['escape'], false, { type: 'capture_cancelled', reason: 'escape' }],
])('%s is judged once, when its first key is released', (_, keys, allowSlotConflict, event) => {
  // Fields that a row leaves out are not compared, but the array must hold exactly one event.
  // Escape already ends its capture when pressed, so its release adds nothing.
  expect(record(keys, allowSlotConflict)).toMatchObject([event])
})

test('an unanswered capture times out', () => {
  const reported = vi.fn()
  const overlay = { kind: 'capture', captureId: 'c', slot: 'dictation', timeoutMs: 1000 } as const
  createChordCapture(overlay, { dictation: ['fn'], assistant: null }, reported)
  vi.advanceTimersByTime(1000)
  expect(reported).toHaveBeenCalledWith(expect.objectContaining({ type: 'capture_cancelled', reason: 'timeout' }))
})
