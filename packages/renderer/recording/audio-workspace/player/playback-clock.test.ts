/*
 * Checks that the clock compares ranges by value, as each tick here builds a new array.
 */
import { expect, test, vi } from 'vitest'
import { createPlaybackClock } from './playback-clock'

test('an equal list of ranges notifies nobody and keeps its identity', () => {
  const clock = createPlaybackClock()
  const tick = (currentTime: number) => clock.update({ ...clock.getSnapshot(), currentTime, bufferedRanges: [[0, 9]] })
  tick(1)
  const { bufferedRanges } = clock.getSnapshot()
  const listener = vi.fn()
  clock.subscribe(listener)
  tick(1)
  // Only this call changes a field, so it accounts for the one notification.
  tick(2)
  expect(listener).toHaveBeenCalledOnce()
  expect(clock.getSnapshot().bufferedRanges).toBe(bufferedRanges)
})
