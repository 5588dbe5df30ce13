import { expect, test } from 'vitest'
import { createSpeechCutter, FRAME_SAMPLES, SAMPLE_RATE, type Stretch } from './speech-cutter'

/** Seconds of speech (positive) and silence (negative), as numbered samples: each tells where it came from. */
function cut(seconds: readonly number[], purpose: 'dictation' | 'recording', quietAtSecond = -1) {
  const cutter = createSpeechCutter(purpose)
  const stretches: (Stretch | null)[] = []
  let sample = 0
  for (const length of seconds) {
    for (const end = sample + Math.abs(length) * SAMPLE_RATE; sample < end; sample += FRAME_SAMPLES) {
      const isQuiet = Math.abs(sample / SAMPLE_RATE - quietAtSecond) < 0.1
      stretches.push(cutter.hear(new Float32Array(FRAME_SAMPLES).fill(isQuiet ? 0 : 1), length > 0))
    }
  }
  stretches.push(cutter.end())
  return stretches.filter((stretch) => stretch !== null)
}

const speechIn = (stretches: readonly Stretch[]) =>
  stretches.map(({ startSample, endSample }) => [startSample, endSample].map((at) => Math.round(at / SAMPLE_RATE)))

test.each([
  { what: 'a thought of two seconds stays in its sentence', seconds: [-1, 2, -2, 2, -1], stretches: [[1, 7]] },
  {
    what: 'a long pause ends even a short word',
    seconds: [1, -5, 1],
    stretches: [
      [0, 1],
      [6, 7],
    ],
  },
  {
    what: 'after a long sentence a breath is enough',
    seconds: [9, -0.4, 9, -0.4, 2],
    stretches: [
      [0, 9],
      [9, 18],
      [19, 21],
    ],
  },
  { what: 'silence alone is nothing', seconds: [-60], stretches: [] },
])('$what', ({ seconds, stretches }) => {
  expect(speechIn(cut(seconds, 'dictation'))).toEqual(stretches)
})

test('speech without a pause is cut where it is quietest, and no sample is lost or doubled', () => {
  const stretches = cut([50], 'recording', 15)
  expect(stretches[0]?.samples.length).toBeCloseTo(15 * SAMPLE_RATE, -4)
  expect(stretches.every(({ samples }) => samples.length <= 30 * SAMPLE_RATE)).toBe(true)
  const ends = stretches.map(({ firstSample, samples }) => firstSample + samples.length)
  expect(stretches.map(({ firstSample }) => firstSample)).toEqual([0, ...ends.slice(0, -1)])
  expect(ends.at(-1)).toBeGreaterThanOrEqual(50 * SAMPLE_RATE)
})
