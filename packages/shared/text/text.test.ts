import { expect, test } from 'vitest'
import { durationLabel } from '../note-domain/recording-name'
import { cutText, firstCharacterOf } from './cut-text'
import { matchesQuery } from './fold-text'

test.each([
  ['Müller', 'muller', true],
  ['Mu\u0308ller', 'MÜL', true],
  ['Anna Müller, Köln', 'anna mueller KOELN', true],
  ['Anna Müller, Köln', 'koelna', false],
  ['U\u0308bergabe.pdf', 'uebergabe', true],
  ['Große Straße', 'strasse gross', true],
  ['Cœur et Ørsted', 'coeur orsted', true],
  ['L’été au rendez\u2011vous', "l'ete rendez-vous", true],
  ['Gezeiten\u00admühle', 'gezeitenmuehle', true],
  ['会議 2024', '２０２４　会', true],
  ['データ', 'ﾃﾞｰﾀ', true],
  ['臺北車站', '台北', true],
  ['ビル', 'ビール', false],
  ['ハス', 'バス', false],
  // As somebody says it who dictates the query.
  ['A mill and its gate', 'Gate, mill. ', true],
  ['会議の資料', '会議。', true],
  ['Who? Anna', '?', true],
  ['Anna', '?', false],
])('“%s” is found by “%s”: %s', (text, query, isFound) => {
  expect(matchesQuery(text, query)).toBe(isFound)
})

test('a text is cut between characters, not within an emoji or an accented letter', () => {
  const texts = ['ab👨‍👩‍👧c', 'ab🇧🇷c', 'abe\u0301c', '日本語版']
  expect(texts.map((text) => cutText(text, 3))).toEqual(['ab', 'ab', 'ab', '日本語'])
  expect(texts.map((text) => cutText(text, 20))).toEqual(texts)
  expect(['👨‍👩‍👧 Silva', '🇧🇷', ''].map(firstCharacterOf)).toEqual(['👨‍👩‍👧', '🇧🇷', undefined])
})

test('a duration is spaced as its language writes it', () => {
  const texts = (['ja', 'zh-CN', 'zh-TW', 'de'] as const).map((locale) => durationLabel(3900, locale))
  expect(texts).toEqual(['1時間5分', '1 小时 5 分钟', '1 小時 5 分鐘', '1 Std. 5 Min.'])
})
