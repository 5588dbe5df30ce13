import { afterEach, expect, test, vi } from 'vitest'
import { watchDay } from './watch-day'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a new day is noticed soon after the machine has slept through midnight', () => {
  vi.useFakeTimers({ now: new Date(2025, 11, 31, 20) })
  vi.stubGlobal('window', new EventTarget())
  vi.stubGlobal('document', new EventTarget())
  const years: number[] = []
  const stop = watchDay(() => years.push(new Date().getFullYear()))
  // Timers do not run on meanwhile.
  vi.setSystemTime(new Date(2026, 0, 1, 9))
  vi.advanceTimersByTime(60_000)
  expect(years).toEqual([2025, 2026])
  stop()
})
