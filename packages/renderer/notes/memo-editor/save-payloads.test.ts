import { expect, test } from 'vitest'
import { deriveMemoTags, memoContentFields } from './save-payloads'

test.each([
  { memo: { contentSource: 'originalContent', state: 2 }, content: 'a', fields: { originalContent: 'a' } },
  { memo: { state: 0 }, content: ' ', fields: { content: ' ', originalContent: ' ' } },
  { memo: { state: 0 }, content: 'a', fields: { content: 'a' } },
  { memo: undefined, content: '', fields: { content: '' } },
] as const)('writes “$content” of $memo to its field', ({ memo, content, fields }) => {
  expect(memoContentFields(memo, content)).toEqual(fields)
})

test('takes tags from the text but not from code', () => {
  expect(deriveMemoTags('#mill and #Mill, `#fff`\n```c\n#include\n```\n#to-check')).toEqual(['mill', 'to-check'])
})
