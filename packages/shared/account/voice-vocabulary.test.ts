/*
 * Checks that absent, malformed or non-list values give no words, and that duplicates are matched
 * case-sensitively.
 */
import { expect, test } from 'vitest'
import { parseVoiceVocabulary } from './voice-vocabulary'

test.each([
  [undefined, []],
  ['["Ida"', []],
  ['{"0":"Ida"}', []],
  ['["Ida","ida",7,"Ida"]', ['Ida', 'ida']],
])('the vocabulary stored as %s holds %j', (stored, words) => {
  expect(parseVoiceVocabulary(stored)).toEqual(words)
})
