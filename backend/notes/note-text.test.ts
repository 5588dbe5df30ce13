import { expect, test } from 'vitest'
import { nameSpeakers, writeOut } from './note-text'
import type { StoredNote } from './stored-note'

test.each([
  { who: 'only the user speaks', speakers: [0], names: ['Yes.'] },
  { who: 'only the others in a call speak', speakers: [1], names: ['Speaker 2: Yes.'] },
  { who: 'both speak', speakers: [1, 0], names: ['Speaker 2: Yes.', 'Speaker 1: Yes.'] },
])('who says what, where $who', ({ speakers, names }) => {
  const sentences = speakers.map((speaker, start) => ({ start, end: start + 1, text: 'Yes.', speaker }))
  expect(nameSpeakers({ state: 2, sentences }, new Map())).toEqual(names)
})

test('writes prices as they are read, and code as it is', () => {
  const memos = [{ content: 'R\\$ 12 or `\\$x`, then US\\$ 3\n\n```\n\\$y\n```' }]
  const note = { title: '', content: '', memos, links: [], locations: [] } as unknown as StoredNote
  expect(writeOut(note)).toBe('R$ 12 or `\\$x`, then US$ 3\n\n```\n\\$y\n```')
})
