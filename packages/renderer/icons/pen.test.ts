/*
 * Compares whole outline strings, so it pins where a contour starts, which way it runs and how its
 * numbers are rounded, not just the look of the shape.
 */
import { expect, test } from 'vitest'
import { circle, cut, solid, stroke, toPathData } from './pen'

test('a line has round ends, whichever way it was drawn', () => {
  expect(toPathData(stroke('M2 5H8', 2))).toBe('M2 4L8 4A1 1 0 0 1 8 6L2 6A1 1 0 0 1 2 4Z')
  expect(toPathData(stroke('M8 5H2', 2))).toBe('M8 6L2 6A1 1 0 0 1 2 4L8 4A1 1 0 0 1 8 6Z')
})

test('a corner is round outside and sharp inside', () => {
  // Half the width is 1, so the outer side goes round 8 2 in an arc from 8 1 to 9 2, while the
  // inner sides meet in one point, 7 3.
  expect(toPathData(stroke('M2 2H8V8', 2))).toBe('M2 1L8 1A1 1 0 0 1 9 2L9 8A1 1 0 0 1 7 8L7 3L2 3A1 1 0 0 1 2 1Z')
})

test('a ring is open in the middle: its inner edge runs against the outer one', () => {
  expect(toPathData(stroke(circle(5, 5, 3), 2))).toBe(
    'M1 5A4 4 0 0 1 9 5A4 4 0 0 1 1 5ZM3 5A2 2 0 0 0 7 5A2 2 0 0 0 3 5Z',
  )
})

test('areas add colour however they are drawn, and take it away once they are cut', () => {
  const clockwise = 'M0 0L4 0L4 4L0 4L0 0Z'
  expect(toPathData(solid('M0 0H4V4H0Z'))).toBe(clockwise)
  expect(toPathData(solid('M0 0V4H4V0Z'))).toBe(clockwise)
  expect(toPathData(cut(solid('M0 0H4V4H0Z')))).toBe('M0 0L0 4L4 4L4 0L0 0Z')
})
