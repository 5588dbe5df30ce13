/*
 * Closes fake windows under fake timers and checks the answer, when it comes, and that no listener
 * is left on the app.
 */
import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type CloseMacWindowsOptions, closeMacWindowsForUpdate } from './close-mac-windows'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Closing = 'closes' | 'stays' | 'fails'

test.each<{ windows: Closing[]; answer: boolean; isSoon: boolean }>([
  { windows: [], answer: true, isSoon: true },
  { windows: ['closes', 'closes'], answer: true, isSoon: true },
  { windows: ['closes', 'stays'], answer: false, isSoon: false },
  { windows: ['fails'], answer: false, isSoon: true },
])('with the windows $windows the answer is $answer', async ({ windows, answer, isSoon }) => {
  const app = new EventEmitter()
  let open = windows.length
  const close: Record<Closing, () => void> = {
    // The last window to close emits the event from within its own close call, so the listener
    // must be in place before the first close.
    closes: () => void (--open === 0 && app.emit('window-all-closed')),
    stays() {},
    fails() {
      throw new Error('The window is gone')
    },
  }
  const options = {
    app,
    getAllWindows: () => windows.map((closing) => ({ isDestroyed: () => false, close: close[closing] })),
  }
  const onAnswer = vi.fn()
  void closeMacWindowsForUpdate(options as unknown as CloseMacWindowsOptions).then(onAnswer)
  // One millisecond before the 5000 ms timeout, only the window that stays open may still be
  // without an answer.
  await vi.advanceTimersByTimeAsync(4999)
  expect(onAnswer).toHaveBeenCalledTimes(isSoon ? 1 : 0)
  await vi.advanceTimersByTimeAsync(1)
  // The last millisecond brings the timeout's false for that window, and must not bring a second
  // answer for the others.
  expect(onAnswer).toHaveBeenCalledExactlyOnceWith(answer)
  expect(app.listenerCount('window-all-closed')).toBe(0)
})
