import { expect, test } from 'vitest'
import { applyVocabulary } from './apply-vocabulary'

const VOCABULARY = 'Okonkwo Lindqvist Velomax Brightwater Petrova Kestrel eBay Clarke Checkout'.split(' ')
/** What the recogniser writes of its own accord. Others it puts together from syllables. */
const KNOWN = 'the form is for mrs mr and a bright water order clerk castle clark check out checkout'.split(' ')

test.each([
  ['The form is for Mrs. Okonguo.', 'The form is for Mrs. Okonkwo.'],
  ['a Lindvist order, and Okonguo’s order', 'a Lindqvist order, and Okonkwo’s order'],
  ['the VLO Max and the Velom X', 'the Velomax and the Velomax'],
  ['bright water and kestrel and ebay', 'Brightwater and Kestrel and eBay'],
  // Other words stay as they are.
  ['the clerk, the castle, Mr Clark and Mr Clare', 'the clerk, the castle, Mr Clark and Mr Clare'],
  ['the Kestrels and Mr Petrov', 'the Kestrels and Mr Petrov'],
  ['the bright, water, check out', 'the bright, water, check out'],
])('"%s" is written "%s"', (heard, written) => {
  expect(applyVocabulary(heard, VOCABULARY, (word) => KNOWN.includes(word.toLowerCase()))).toBe(written)
})
