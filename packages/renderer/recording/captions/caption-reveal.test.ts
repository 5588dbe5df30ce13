import { expect, test } from 'vitest'
import { type CaptionSegment, readCaptionSegment } from '../engine/captions/caption-segments'
import { advanceCaptionReveal, type CaptionRevealState, EMPTY_REVEAL } from './caption-reveal'

// One word or two characters in 100 ms.
const tuning = { baseUnitsPerSec: 20, maxUnitsPerSec: 20, maxLagMs: 1000, latinWordCost: 2 }

const segment = (segmentId: string, text: string, state = 'final') =>
  readCaptionSegment({ segmentId, text, state }) ?? expect.unreachable()
const step = (state: CaptionRevealState, segments: CaptionSegment[], nowMs: number) =>
  advanceCaptionReveal(state, { segments, nowMs, tuning })
const shown = ({ entries }: CaptionRevealState) => entries.map(({ all, revealed }) => all.slice(0, revealed).join(''))

test('shows present captions whole, and types new ones in order, however long the page was away', () => {
  const segments = [segment('a', 'one two'), segment('b', 'three four'), segment('c', '你好世界')]
  let state = step(EMPTY_REVEAL, segments.slice(0, 1), 0)
  const frames = [60_000, 60_100, 60_200, 60_300].map((nowMs) => {
    state = step(state, segments, nowMs)
    return shown(state).join('|')
  })
  expect(frames).toEqual([
    'one two|three|',
    'one two|three four|',
    'one two|three four|你好',
    'one two|three four|你好世界',
  ])
  expect(step(state, segments, 70_000)).toBe(state)
})

test('shows a backlog at once that cannot be typed in time', () => {
  const text = Array(11).fill('word').join(' ')
  expect(shown(step(step(EMPTY_REVEAL, [], 0), [segment('a', text)], 1))).toEqual([text])
})

test('settles only the words that a revision left alone, also when the caption has moved in the list', () => {
  const before = step(EMPTY_REVEAL, [segment('a', 'the tide clock runs', 'partial')], 0)
  const revised = step(before, [segment('z', 'earlier'), segment('a', 'the tight clock', 'partial')], 0)
  expect(revised.entries).toMatchObject([{ revealed: 0 }, { revealed: 3, stable: 1 }])
})
