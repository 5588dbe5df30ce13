import { expect, test } from 'vitest'
import { followClock, startAgingClock } from './aging-clock'

/** Looks at the clock on each of the days; returns up to which day things have aged then. */
function countDays(...days: number[]): number[] {
  const dayMs = 86_400_000
  let clock = startAgingClock(0)
  return days.map((day) => {
    clock = followClock(clock, day * dayMs, 7 * dayMs)
    return clock.countedMs / dayMs
  })
}

test.each([
  ['days and weekends', [1, 4, 5], [1, 4, 5]],
  ['a holiday, a week later', [1, 22, 25, 28, 29, 30], [1, 1, 1, 1, 29, 30]],
  ['use once a week, every other time', [7, 14, 21, 28], [0, 14, 14, 28]],
  ['no year that the clock was ahead for some days', [1, 366, 370, 6, 7], [1, 1, 1, 1, 1]],
  ['none after a holiday either', [30, 395, 32], [0, 0, 0]],
  ['a clock that was behind', [1, -9000, 2, 3, 9], [1, -9000, -9000, -9000, 9]],
])('ages by %s', (_, days, counted) => {
  expect(countDays(...days)).toEqual(counted)
})
