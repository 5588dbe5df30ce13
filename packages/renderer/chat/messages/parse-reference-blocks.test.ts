import { expect, test } from 'vitest'
import { parseReferenceBlocks } from './parse-reference-blocks'

const TODO = '[Todo]\nContent: Buy milk\nId: t1'

test.each([
  ['no header', ' hello \n'],
  ['an indented header', ` ${TODO}`],
  ['a header in code that a shorter fence does not close', `\`\`\`\`\n\`\`\`\n${TODO}`],
  ['a todo without an id', 'Look\n[Todo]\nContent: Buy milk'],
  ['an event whose time is empty', '[Event]\nTitle: Ebb\nTime:\nDate: Monday'],
])('%s stays text', (_, text) => {
  expect(parseReferenceBlocks(text)).toEqual({ text, references: [] })
})

test('reads todos and events, whose fields may go on in the next line', () => {
  const text =
    'Look\r\n[Todo]\r\nContent: Buy\r\nNote: milk\r\nId: t1\r\n\r\n[Event]\nTitle: Ebb\nTime: 10:00\nTime zone: UTC+8'
  expect(parseReferenceBlocks(text)).toMatchObject({
    text: 'Look',
    references: [
      { key: 'todo:1', id: 't1', title: 'Buy\nNote: milk' },
      { key: 'event:6', title: 'Ebb', detail: '10:00 · UTC+8' },
    ],
  })
})
