import { expect, test } from 'vitest'
import { mapRmsToLevel } from './level'

test('silence shows nothing, speech part of the meter, a shout all of it', () => {
  expect(mapRmsToLevel(0.002).level).toBe(0)
  expect(mapRmsToLevel(0.03).level).toBeGreaterThan(0.2)
  expect(mapRmsToLevel(0.03).level).toBeLessThan(0.8)
  expect(mapRmsToLevel(0.5).level).toBe(1)
})

test('a steady hum becomes the floor, up to a limit', () => {
  let floor: number | undefined
  for (let step = 0; step < 2000; step += 1) floor = mapRmsToLevel(0.015, floor).floor
  expect(floor).toBe(0.012)
  expect(mapRmsToLevel(0.015, floor).level).toBe(0)
})

test('tolerates readings that are not numbers', () => {
  expect(mapRmsToLevel(Number.NaN, Number.NaN, -1)).toEqual(mapRmsToLevel(0))
  expect(mapRmsToLevel(Number.POSITIVE_INFINITY).level).toBe(1)
})
