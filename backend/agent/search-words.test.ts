import { expect, test } from 'vitest'
import { searchWordsOf } from './search-words'

test('finds the words of a question that holds a whole report', () => {
  expect(searchWordsOf('The wheel turns at ebb.\n'.repeat(5000))).toEqual(['wheel', 'turns', 'ebb'])
})
