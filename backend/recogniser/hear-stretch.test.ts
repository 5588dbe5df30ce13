import { expect, test } from 'vitest'
import { hearStretch } from './hear-stretch'
import { SAMPLE_RATE } from './speech-cutter'

const SECONDS = 12
const PAUSE_AT_SECOND = 2.1

/** What comes out when the model answers like this, one call after the other. Each part is a text and when it ends. */
async function hear(...answers: [string, number][][]) {
  const samples = new Float32Array(SECONDS * SAMPLE_RATE).fill(1)
  samples.fill(0, (PAUSE_AT_SECOND - 0.1) * SAMPLE_RATE, (PAUSE_AT_SECOND + 0.1) * SAMPLE_RATE)
  const asked: [number, string | null][] = []
  async function listen(heard: Float32Array, language: string | null) {
    asked.push([Math.round(heard.length / SAMPLE_RATE), language])
    const parts = answers[asked.length - 1] ?? []
    const starts = parts.map((_, index) => parts[index - 1]?.[1] ?? 0)
    return {
      text: parts.map(([text]) => text).join(''),
      lang: 'en',
      segment_texts: parts.map(([text]) => text),
      segment_timestamps: starts,
      segment_durations: parts.map(([, end], index) => end - (starts[index] ?? 0)),
    }
  }
  const { text, segments } = await hearStretch(listen, { samples, language: null, script: 'Hans' })
  return { text, starts: segments.map(({ startSample }) => Math.round(startSample / SAMPLE_RATE)), asked }
}

test('an answer is heard, too, where the model ends after the question', async () => {
  const answer: [string, number][] = [
    [' My mother.', 5],
    [' And I.', 9.5],
  ]
  expect(await hear([[' Who was there?', 2]], answer)).toEqual({
    text: 'Who was there? My mother. And I.',
    starts: [0, 2, 7],
    asked: [
      [12, null],
      [10, 'en'],
    ],
  })
})

test('words that come faster than anybody speaks are a repetition, and heard again in two parts', async () => {
  const repeated: [string, number][] = [
    [' We leave at the'.repeat(4), 1.8],
    [' See you there.', 12],
  ]
  const { text, asked } = await hear(repeated, [[' We leave at nine.', 3.6]], [[' See you there.', 8]])
  expect({ text, parts: asked.length }).toEqual({ text: 'We leave at nine. See you there.', parts: 3 })
})

test('the last words are heard, too, where the model ends before them', async () => {
  const { text } = await hear([[' Nine are in favour and', 10.9]], [[' two are against.', 1]])
  expect(text).toBe('Nine are in favour and two are against.')
})

test.each([
  [' Please bring', ' bring the plans.', 'Please bring the plans.'],
  [' It had everything twice.', ' twice two bags of flour.', 'It had everything twice two bags of flour.'],
  [' He said no.', ' No one came.', 'He said no. No one came.'],
])('a word on which both parts end is written once: %s%s', async (first, second, all) => {
  expect((await hear([[first, 5]], [[second, 6.9]])).text).toBe(all)
})

test('last words that are heard again are written once', async () => {
  const { text, starts } = await hear([[' It never loses anything.', 10]], [[' Never loses anything.', 1.9]])
  expect({ text, starts }).toEqual({ text: 'It never loses anything.', starts: [0] })
})

test('a sound that the model describes is not written', async () => {
  const { text } = await hear([
    [' [Music]', 5],
    [' The wheel turns.', 11],
  ])
  expect(text).toBe('The wheel turns.')
})

test('nothing is heard twice where the last time is a little early', async () => {
  expect(await hear([[' My mother.', 10.7]])).toEqual({ text: 'My mother.', starts: [0], asked: [[12, null]] })
})
