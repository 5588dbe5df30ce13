import { expect, test } from 'vitest'
import { createAudio } from '#renderer/recording/audio-workspace/audio.fixture'
import { findSpoken } from './sought-text'

const audio = createAudio({
  sentences: ['Yes, I was there.', 'I saw the café.', 'It burned.'].map((text, index) => ({
    ...{ id: `${index}`, start: index * 1000, end: index * 1000 + 900, speaker: 0 },
    text,
  })),
})

test.each<[string, number | undefined, string?]>([
  ['saw the CAFE', 1],
  ['the café. It burned', 1],
  ['burned there', 2],
  ['I burned', 2],
  ['harbour', undefined],
  ['the café', undefined, 'Photos of the café'],
  ['I saw the', 1, 'The fire, as I remember'],
])('“%s” is said at %s', (text, seconds, written = '') => {
  expect(findSpoken([written], [audio], text)?.seconds).toBe(seconds)
})
