import { expect, test } from 'vitest'
import { createAudio } from '#renderer/recording/audio-workspace/audio.fixture'
import { findSought } from './sought-text'

const audio = createAudio({
  sentences: ['Yes, I was there.', 'I saw the café.', 'It burned.'].map((text, index) => ({
    ...{ id: `${index}`, start: index * 1000, end: index * 1000 + 900, speaker: 0 },
    text,
  })),
})

const memos = [{ id: 'memo', content: 'Photos of the **old** café by Jürgen' }]

test.each<[string, object | undefined, string?]>([
  ['saw the CAFE', { audio, seconds: 1 }],
  ['the café. It burned', { audio, seconds: 1 }],
  ['burned there', { audio, seconds: 2 }],
  ['I burned', { audio, seconds: 2 }],
  ['harbour', undefined],
  ['OLD cafe', { memoId: 'memo', words: 'old cafe' }],
  ['by juergen', { memoId: 'memo', words: 'by jurgen' }],
  ['photos saw', { memoId: 'memo', words: 'photos' }],
  ['the café', undefined, 'The café'],
  ['I saw the', { audio, seconds: 1 }, 'The fire, as I remember'],
])('“%s” leads to %o', (text, place, title = '') => {
  expect(findSought(text, title, memos, [audio])).toEqual(place)
})
