/*
 * Pins down how dictated text is fitted to its surroundings, in two tables. The first varies what
 * stands before the caret, with nothing after it; the second keeps a fixed beginning and varies
 * what follows.
 */
import { expect, test } from 'vitest'
import { joinDictation } from './join-dictation'

// “The shop.” loses its capital within a sentence, because a small letter follows the article.
// “The Hague.” keeps it, since the next word has a capital too.
test.each([
  ['', 'The shop.', 'The shop.'],
  ['He left.', 'The shop.', ' The shop.'],
  ['He left. ', 'The shop.', 'The shop.'],
  ['He said "yes"', 'Then he left.', ' Then he left.'],
  ['He said "', 'Yes.', 'Yes.'],
  ['Er sagte „ja“', 'Dann ging er.', ' Dann ging er.'],
  ['你好', '你好', '你好'],
  ['I went to', 'The shop.', ' the shop.'],
  ['I went to ', 'The shop.', 'the shop.'],
  ['I went to ', 'The Hague.', 'The Hague.'],
  ['I live ', 'In Berlin.', 'in Berlin.'],
  ['My notes\n', 'The shop.', 'The shop.'],
  ['She said that ', "I'm late.", "I'm late."],
  ['It belongs to ', 'IT.', 'IT.'],
  ['We saw ', 'Anna there.', 'Anna there.'],
  ['Je crois que ', "L'ascenseur est en panne.", "l'ascenseur est en panne."],
  ['Le rapport de ', "L'Oréal.", "L'Oréal."],
  ['On se voit ', 'Demain à 9 h.', 'demain à 9 h.'],
  ['Ich gehe ', 'Mit dem Hund.', 'mit dem Hund.'],
  ['Ich sehe, ', 'Sie kommen.', 'Sie kommen.'],
  ['Ich kaufe ', 'Äpfel.', 'Äpfel.'],
])('after “%s”, “%s” is written as “%s”', (textBefore, text, written) => {
  expect(joinDictation(text, { textBefore, textAfter: '' })).toBe(written)
})

// In the first row the full stop goes because “and” continues the sentence, then the trailing
// space goes because the following text brings its own.
test.each([
  ['after lunch. ', ' and closes.', 'after lunch'],
  ['after lunch. ', 'and closes.', 'after lunch '],
  ['After lunch.', 'Then', 'after lunch. '],
  ['after lunch. ', '.', 'after lunch'],
  ['after lunch. ', ' The end.', 'after lunch.'],
  ['after lunch. ', '\nthe end', 'after lunch. '],
  ['At 9. ', ' today', 'at 9'],
  ['At 9 a.m. ', ' today', 'at 9 a.m.'],
])('“%s” before “%s” is written as “%s”', (text, textAfter, written) => {
  expect(joinDictation(text, { textBefore: 'It opens ', textAfter })).toBe(written)
})
