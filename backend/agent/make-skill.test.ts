import { expect, test } from 'vitest'
import { readSkillRequest } from './make-skill'

test.each([
  ['Create a skill that shortens texts', 'Shortens texts'],
  ['And the tides?\n\nCreate a skill that', ''],
  ['次のことをするスキルを作って：文章を短くする', '文章を短くする'],
  ['How do I create a skill that shortens texts?', null],
  ['Create a skill for texts', null],
])('makes a skill only of what the skills page has begun: %s', (question, purpose) => {
  expect(readSkillRequest(question)).toBe(purpose)
})
