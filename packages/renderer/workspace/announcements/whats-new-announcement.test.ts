import { expect, test } from 'vitest'
import { parseWhatsNewAnnouncement } from './whats-new-announcement'

const texts = (title: string) => ({ title, content: '' })
const announce = (locales: Record<string, unknown>, image_url?: string) =>
  JSON.stringify({ announcement: { id: 'a1', image_url, locales } })

test.each([
  ['zh-TW', { 'zh-CN': texts('中文'), en: texts('English') }, '中文'],
  ['pt-BR', { en: texts('English'), pt: texts('Português') }, 'Português'],
  ['de', { de: { title: 7 }, en: texts('English') }, 'English'],
  ['fr', { 'zh-CN': texts('中文') }, '中文'],
  ['fr', { ja: texts('日本語') }, undefined],
])('a reader of %s gets the closest language', (locale, locales, title) => {
  expect(parseWhatsNewAnnouncement(announce(locales), locale)?.title).toBe(title)
})

test('a document that is damaged or too long shows nothing', () => {
  const document = announce({ en: texts('English') })
  const padded = document.padEnd(200_000)
  const results = [padded, `${padded} `, '{', '', undefined].map((text) => parseWhatsNewAnnouncement(text, 'en')?.id)
  expect(results).toEqual(['a1', undefined, undefined, undefined, undefined])
})

test('a picture comes over an encrypted connection', () => {
  const addresses = ['https://a.example/x.png', 'http://a.example/x.png', 'javascript:alert(1)']
  const read = (url: string) => parseWhatsNewAnnouncement(announce({ en: texts('') }, url), 'en')?.imageUrl
  expect(addresses.map(read)).toEqual([addresses[0], undefined, undefined])
})
