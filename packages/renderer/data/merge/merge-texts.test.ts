import fc from 'fast-check'
import { expect, test } from 'vitest'
import { bothTexts, joinTexts, mergeTexts } from './merge-texts'

test.each([
  ['a\n\nb', 'a here\n\nb', 'a\n\nb there', 'a here\n\nb there'],
  ['a', 'a here', 'a\n\nthere', 'a here\n\nthere'],
  ['a\n\nb', 'a here\n\nb', 'a\n\nthere\n\nb', 'a here\n\nthere\n\nb'],
  ['a\n\nb', 'a\n\nhere b', 'a\n\nthere\n\nb', 'a\n\nthere\n\nhere b'],
  ['a\n\nb\n\nc', 'b\n\nc', 'a\n\nb\n\nc there', 'b\n\nc there'],
  ['a\n\nb\n\nc', 'a here\n\nb\n\nc here', 'a\n\nb there\n\nc', 'a here\n\nb there\n\nc here'],
  ['a\nb\nc', 'a here\nb\nmilk\nc', 'a\nb\nmilk\nc', 'a here\nb\nmilk\nc'],
  ['a', 'a here', 'a there', null],
  ['a', 'a\n\nhere', 'a\n\nthere', null],
  ['from the phone', 'mine', 'from the phone again', null],
])('%j, changed to %j and to %j, becomes %j', (base, one, other, merged) => {
  expect(mergeTexts(base, one, other)).toBe(merged)
  expect(mergeTexts(base, other, one)).toBe(merged)
})

test.each([
  ['a\n\nb', 'a\n\nb here', 'a there\n\nb here', 'a there\n\nb here'],
  ['a', 'a here now', 'a here', 'a here now'],
  ['a b', 'a', 'a b there', null],
  ['a', 'a here', 'a there', null],
  ['', 'an apple', 'an angry apple', 'an angry apple'],
  ['', '我去学校', '我明天去学校', '我明天去学校'],
  ['a b', 'a', 'a', 'a'],
])('%j, written as %j while %j is stored, becomes %j', (base, written, stored, joined) => {
  expect(joinTexts(base, written, stored)).toBe(joined)
  expect(joinTexts(base, stored, written)).toBe(joined)
})

test('what was changed here outlives a deletion elsewhere, and what was deleted here is shown as it is elsewhere', () => {
  expect(joinTexts('a', 'a here', '')).toBe('a here')
  expect(joinTexts('a', 'a', '')).toBe('')
  expect(joinTexts('a', '', 'a there')).toBeNull()
  expect(bothTexts('', 'a there')).toBe('a there')
})

test('whatever is merged has every line that either side has added', () => {
  const text = fc.array(fc.constantFrom('a', 'b', 'c', ''), { maxLength: 5 }).map((lines) => lines.join('\n'))
  const added = fc.constantFrom('one', '\none', 'one\n', '\none\n')
  fc.assert(
    fc.property(text, added, added, fc.nat(9), fc.nat(9), (base, one, other, at, otherAt) => {
      const insert = (what: string, place: number) => base.slice(0, place) + what + base.slice(place)
      const merged = mergeTexts(base, insert(one, at), insert(other.replace('one', 'other'), otherAt))
      if (merged !== null) expect(merged.match(/one|other/g)).toHaveLength(2)
    }),
  )
})
