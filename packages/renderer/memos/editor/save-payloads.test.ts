import { expect, test } from 'vitest'
import { deriveMemoTags, memoContentFields, tagsAfterEdit } from './save-payloads'

test.each([
  { memo: { contentSource: 'originalContent', state: 2 }, content: 'a', fields: { originalContent: 'a' } },
  { memo: { state: 0 }, content: ' ', fields: { content: ' ', originalContent: ' ' } },
  { memo: { state: 0 }, content: 'a', fields: { content: 'a' } },
  { memo: undefined, content: '', fields: { content: '' } },
] as const)('writes “$content” of $memo to its field', ({ memo, content, fields }) => {
  expect(memoContentFields(memo, content)).toEqual(fields)
})

test('an edit keeps the tags that were no hashtags, and removes those whose hashtag is gone', () => {
  const memo = { content: 'Call #Bob about the #mill', tags: ['house', 'bob', 'mill'] }
  expect(tagsAfterEdit(memo, 'Call about the #mill #today')).toEqual(['house', 'mill', 'today'])
})

test('takes tags from the text but not from code', () => {
  expect(deriveMemoTags('#mill and #Mill, `#fff`\n```c\n#include\n```\n#to-check')).toEqual(['mill', 'to-check'])
})
