import { expect, test } from 'vitest'
import { toServerLanguageTag } from './default-api-headers'

test.each([
  ['zh-CN', 'zh-Hans'],
  ['zh-TW', 'zh-Hant'],
  ['zh-Hans-TW', 'zh-Hans'],
  ['en-US', 'en-US'],
  ['not a tag', 'not a tag'],
])('the backend knows %s as %s', (tag, expected) => {
  expect(toServerLanguageTag(tag)).toBe(expected)
})
