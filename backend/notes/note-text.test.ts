import { expect, test } from 'vitest'
import { nameSpeakers } from './note-text'

test.each([
  { who: 'only the user speaks', speakers: [0], names: ['Yes.'] },
  { who: 'only the others in a call speak', speakers: [1], names: ['Speaker 2: Yes.'] },
  { who: 'both speak', speakers: [1, 0], names: ['Speaker 2: Yes.', 'Speaker 1: Yes.'] },
])('who says what, where $who', ({ speakers, names }) => {
  const sentences = speakers.map((speaker, start) => ({ start, end: start + 1, text: 'Yes.', speaker }))
  expect(nameSpeakers({ state: 2, sentences }, new Map())).toEqual(names)
})
