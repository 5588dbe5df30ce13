import { expect, test } from 'vitest'
import { mergeSentences } from './transcribe-file'

test('what two people say at once are two sentences that start at different times', () => {
  const sentences = [{ start: 700, end: 7100, text: 'The carpenter delivers the windows on Friday.' }]
  const merged = mergeSentences([
    { untilMs: 0, sentences },
    { untilMs: 0, sentences },
  ])
  expect(merged).toMatchObject([
    { start: 700, speaker: 0 },
    { start: 701, speaker: 1 },
  ])
})
