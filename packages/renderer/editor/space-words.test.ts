import { expect, test } from 'vitest'
import { spaceWords } from './space-words'

test.each([
  ['', 'The shop. ', '', 'The shop. '],
  ['I went to', 'The shop. ', '', ' The shop. '],
  ['He left.', 'The shop.', '', ' The shop.'],
  ['He left. ', 'The shop.', '', 'The shop.'],
  ['My notes\n', 'The shop.', '', 'The shop.'],
  ['It is 5%', 'Off.', '', ' Off.'],
  ['He said "yes"', 'Then he left.', '', ' Then he left.'],
  ['He said "', 'Yes.', '"', 'Yes.'],
  ['Er sagte „ja“', 'Dann ging er.', '', ' Dann ging er.'],
  ['It opens (', 'After lunch. ', ') today', 'After lunch.'],
  ['It opens ', 'After lunch. ', ' today', 'After lunch.'],
  ['It opens ', 'After lunch.', 'and closes', 'After lunch. '],
  ['你好。', '你好', '你好', '你好'],
  ['สวัสดี', 'ครับ', '', 'ครับ'],
  ['안녕', '친구', '', ' 친구'],
])('between “%s” and what follows, “%s” fits', (before, words, after, written) => {
  expect(spaceWords(words, before, after)).toBe(written)
})
