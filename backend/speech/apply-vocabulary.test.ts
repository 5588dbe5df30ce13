import { expect, test } from 'vitest'
import { applyVocabulary } from './apply-vocabulary'

const VOCABULARY = 'Okonkwo Halloran Velomax Petrova Kestrel Tomlinson eBay Returna Brightwater Sanders'.split(' ')
/** What the recogniser writes of its own accord. Others it puts together from syllables. */
const KNOWN = 'the form is for mrs mr and a bright water order clerk clark return tom'.split(' ')

test.each([
  ['The form is for Mrs. Okonguo.', 'The form is for Mrs. Okonkwo.'],
  ['a Haloran order, and Okonguo’s order', 'a Halloran order, and Okonkwo’s order'],
  ['the VLO Max and the Velom X', 'the Velomax and the Velomax'],
  ['Tom Linson and kestrel and ebay', 'Tomlinson and Kestrel and eBay'],
  // Other words stay as they are.
  ['Mr Clark, the clerk, and Mr Sadler', 'Mr Clark, the clerk, and Mr Sadler'],
  ['the Kestrels, Mr Petrov, and Tom, Linson', 'the Kestrels, Mr Petrov, and Tom, Linson'],
  ['return a form with senders for bright water', 'return a form with senders for bright water'],
])('"%s" is written "%s"', (heard, written) => {
  expect(applyVocabulary(heard, VOCABULARY, (word) => KNOWN.includes(word.toLowerCase()))).toBe(written)
})
