import { expect, test } from 'vitest'
import { normalizeAppLocale, resolveLocaleDisplayName } from './locale-names'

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

test('keeps the flavor suffix after the Chinese name', () => {
  const names = ['fr', 'zh-CN', 'zh-TW'].map((locale) => resolveLocaleDisplayName(locale, 'tessaLoom Canary'))
  expect(names).toEqual(['tessaLoom Canary', '织言 Canary', '織言 Canary'])
})
