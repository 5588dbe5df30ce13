/*
 * Checks which words of a text count as tags, and how lists of tags are merged.
 */
import { expect, test } from 'vitest'
import { createTagPattern, mergeTagLists } from './hashtags'

test.each([
  ['#one, (#two/sub) and #to-check.', ['one', 'two/sub', 'to-check']],
  ['今天#工作，明天 #2026plan', ['工作', '2026plan']],
  ['会議＃重要、＃２０２７年計画 ＃１', ['重要', '２０２７年計画']],
  ['# Title, C#, #1, https://a.example/#b, [c](#d), &#x20;', []],
  ['#E0B040, #fff8e7/#FFF and #facade, #b2b, #FA2026, #ab2024x', ['facade', 'b2b', 'FA2026', 'ab2024x']],
])('finds the tags of %j', (text, tags) => {
  expect([...text.matchAll(createTagPattern())].map((match) => match[2])).toEqual(tags)
})

test('merged tags keep their first spelling', () => {
  // The blank entry has no name and drops out; "#mill" compares equal to "Mill", which came first.
  expect(mergeTagLists(['Mill', ' '], null, ['#mill', 'tide '])).toEqual(['Mill', 'tide'])
})
