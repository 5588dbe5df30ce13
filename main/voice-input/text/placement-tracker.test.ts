import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SelectionAnchor } from '#shared/voice-input-domain/selection-context'
import type { SelectionObservation } from './helper-requests'
import type { PlacementInvalidationListener } from './native-transaction-transport'
import { createPlacementTracker } from './placement-tracker'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const rect = { x: 1, y: 2, width: 3, height: 4 }
const seen = (quality: SelectionAnchor['quality'] = 'range'): SelectionObservation =>
  ({ type: 'observation', id: 'a', reason: 'visible', anchor: { quality, rect }, sourceRect: rect }) as const
const lost = (reason: 'geometry-timeout' | 'occluded'): SelectionObservation => ({
  reason,
  anchor: null,
  sourceRect: null,
})

/** A card that follows a selection. `answer` replies to the pending probe. */
async function watchCard(first: SelectionObservation, observationId: string | undefined = 'selection') {
  const answers: ((observation: SelectionObservation) => void)[] = []
  const calls: string[] = []
  const listeners = new Set<PlacementInvalidationListener>()
  const reported: string[] = []
  const tracker = createPlacementTracker(
    {
      observeSelection: () => new Promise((resolve) => answers.push(resolve)),
      releaseObservation: (id) => calls.push(`release ${id}`),
      retainPlacementWatch: () => calls.push('retain'),
      releasePlacementWatch: () => calls.push('let go'),
      onPlacementInvalidated(listener) {
        listeners.add(listener)
        return () => listeners.delete(listener)
      },
    },
    { info() {}, warn() {}, error() {} },
  )
  const watch = tracker.watch(
    observationId,
    () => [],
    (placement) => {
      reported.push('observeReason' in placement ? String(placement.observeReason) : '')
    },
  )
  async function answer(observation: SelectionObservation): Promise<void> {
    answers.at(-1)?.(observation)
    await vi.advanceTimersByTimeAsync(0)
  }
  const invalidate: PlacementInvalidationListener = (id, kind) => {
    for (const listener of [...listeners]) listener(id, kind)
  }
  await answer(first)
  return { tracker, watch, answers, answer, calls, reported, invalidate }
}

test('an active card probes again after each reply, and tolerates one late reply', async () => {
  const { watch, answers, answer, reported, calls } = await watchCard(seen())
  await vi.advanceTimersByTimeAsync(1000)
  expect(answers).toHaveLength(1)
  watch.setActivity('active')
  for (const observation of [lost('geometry-timeout'), seen(), lost('geometry-timeout')]) {
    await answer(observation)
    await vi.advanceTimersByTimeAsync(250)
  }
  expect(answers).toHaveLength(5)
  expect(reported).toEqual(['visible', 'visible'])

  await answer(lost('geometry-timeout'))
  expect(reported.at(-1)).toBe('geometry-timeout')
  expect(calls).toEqual(['retain', 'let go'])
  watch.setActivity('paused')
  watch.setActivity('active')
  expect(answers).toHaveLength(5)
})

test.each([
  ['the first answer is late', lost('geometry-timeout'), []],
  ['something lies over the selection', seen(), [lost('occluded')]],
])('the card goes to the bottom when %s', async (_, first, further) => {
  const { watch, answer, answers, calls } = await watchCard(first)
  watch.setActivity('active')
  for (const observation of further) await answer(observation)
  await vi.advanceTimersByTimeAsync(1000)
  expect(answers).toHaveLength(1 + further.length)
  expect(calls).toEqual(['retain', 'let go'])
})

test('a paused card ignores the pending probe', async () => {
  const { watch, answer, reported } = await watchCard(seen())
  watch.setActivity('active')
  watch.setActivity('paused')
  await answer(lost('occluded'))
  expect(reported).toEqual(['visible'])
})

test.each([
  ['a change of the source', 'range', 'context', 'selection', 'source-changed'],
  ['the loss of a place known by gesture', 'gesture', 'geometry', 'selection', 'geometry-unavailable'],
  ['the loss of a place that can be asked for again', 'range', 'geometry', 'selection', 'visible'],
  ['a change elsewhere', 'range', 'context', 'another', 'visible'],
] as const)('after %s the final placement is right', async (_, quality, kind, observationId, reason) => {
  const { invalidate, reported } = await watchCard(seen(quality))
  invalidate(observationId, kind)
  expect(reported.at(-1)).toBe(reason)
})

test('releasing a selection stops the cards that follow it, each once', async () => {
  const { tracker, watch, calls } = await watchCard(seen())
  tracker.release('selection')
  watch.stop()
  tracker.release('unwatched')
  expect(calls).toEqual(['retain', 'let go', 'release selection', 'release unwatched'])
})
