import { expect, test } from 'vitest'
import { validateVocabularyWords } from './validate-words'

test.each<[string, string[], number, string[]]>([
  ['ALPHA, gamma, delta', ['Alpha', 'beta'], 3, ['duplicate', 'valid', 'over_quota']],
  ['gamma', ['Alpha', 'beta'], 1, ['over_quota']],
  [`${'a'.repeat(30)}; ${'b'.repeat(31)}`, ['b'.repeat(31)], 9, ['valid', 'too_long']],
  [`${'词'.repeat(15)}、${'语'.repeat(16)}`, [], 9, ['valid', 'too_long']],
  ['tide mill,\nTide  Mill, ,', [], 9, ['valid']],
  [' ', [], 9, []],
])('%j', (text, existing, maxWords, statuses) => {
  const { candidates, hasError } = validateVocabularyWords(text, existing, maxWords)
  expect(candidates.map(({ status }) => status)).toEqual(statuses)
  expect(hasError).toBe(statuses.some((status) => status !== 'valid'))
})
