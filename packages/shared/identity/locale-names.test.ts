import { expect, test } from 'vitest'
import { normalizeAppLocale, resolveLocaleDisplayName, toServerLanguageTag } from './locale-names'

test.each([
  ['zh_HK', 'zh-TW'],
  ['zh-Hant', 'zh-TW'],
  ['zh-SG', 'zh-CN'],
  ['ZH', 'zh-CN'],
  ['pt_BR', 'pt'],
  ['ko-KR', 'en'],
  [' ', 'en'],
])('the system locale %j gives %s', (tag, locale) => {
  expect(normalizeAppLocale(tag)).toBe(locale)
})

test.each([
  ['zh', 'zh-Hans'],
  ['zh-CN', 'zh-Hans'],
  ['zh-TW', 'zh-Hant'],
  ['zh-MO', 'zh-Hant'],
  ['zh-Hans-TW', 'zh-Hans'],
  ['fr-CA', 'fr-CA'],
  ['not a tag', 'not a tag'],
])('the backend knows %s as %s', (tag, expected) => {
  expect(toServerLanguageTag(tag)).toBe(expected)
})

test('keeps the flavor suffix after the Chinese name', () => {
  const names = ['fr', 'zh-CN', 'zh-TW'].map((locale) => resolveLocaleDisplayName(locale, 'tessaLoom Canary'))
  expect(names).toEqual(['tessaLoom Canary', '织言 Canary', '織言 Canary'])
})
