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

test('writes a memo as it is read, and code and formulas as they are', () => {
  const content =
    'R\\$ 12 or `\\$x`, \\`C:\\\\a\\_\\*.log\\`  \n&#32;&#32;at \\<b> &amp;lt; $\\{50\\%\\}$\n\n$$\na \\\\ b\n$$\n\n```\n\\$y &#32;\n```'
  const note = { title: '\\\\nas\\', content: '', memos: [{ content }], links: [], locations: [] }
  expect(writeOut(note as unknown as StoredNote).map(({ text }) => text)).toEqual([
    '\\\\nas\\',
    'R$ 12 or `\\$x`, `C:\\a_*.log`  \n  at <b> &lt; $\\{50\\%\\}$\n\n$$\na \\\\ b\n$$\n\n```\n\\$y &#32;\n```',
  ])
})
