import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMasonryWidthSession } from './masonry-width-session'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** The lane count changes at 900 and 1200. */
function startAt(width: number) {
  const published: string[] = []
  const session = createMasonryWidthSession({
    lanes: { maxColumnWidth: 300, gutter: 0 },
    publish: (next) => published.push(`${next.width} ${next.settleKind ?? ''}`.trim()),
  })
  session.observe(width)
  published.length = 0
  return { session, published }
}

test.each([
  { start: 1000, observed: [1005, 1012, 0], laidOut: ['1012'] },
  { start: 905, observed: [895, 903, 907], laidOut: ['895', '907'] },
  { start: 905, observed: [895, 880, 899, 901], laidOut: ['895', '880', '899', '901'] },
])('a drag from $start through $observed lays out for $laidOut', ({ start, observed, laidOut }) => {
  const { session, published } = startAt(start)
  session.setMode('tracking')
  observed.forEach(session.observe)
  expect(published).toEqual(laidOut)
})

test('a frozen grid jumps once to the predicted width, and catches up when the prediction was off', () => {
  const { session, published } = startAt(1200)
  session.setMode('frozen')
  session.toggle({ from: 0, to: 240 })
  for (const width of [1100, 1000, 950]) session.observe(width)
  session.setMode('free')
  vi.runAllTimers()
  expect(published).toEqual(['960 toggle', '950 width-tween', '950'])
})
