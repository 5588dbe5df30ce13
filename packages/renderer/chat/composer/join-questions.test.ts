import { expect, test } from 'vitest'
import { joinQuestions } from './join-questions'

const notes = (...ids: string[]) => ids.map((id) => ({ id }))

test('a question that comes back goes below what was begun, and brings its notes once', () => {
  const failed = { query: 'Why?', notes: notes('a', 'b') }
  expect(joinQuestions({ query: '' }, failed)).toMatchObject(failed)
  expect(joinQuestions({ query: 'And ', notes: notes('b') }, failed)).toMatchObject({
    query: 'And \n\nWhy?',
    notes: notes('b', 'a'),
  })
  expect(joinQuestions({ query: 'Why? And when?' }, failed).query).toBe('Why? And when?')
})
