import { expect, test } from 'vitest'
import type { Account } from '../account/account-store'
import type { LanguageModel } from '../model/language-model'
import { makeSkill, readSkillRequest } from './make-skill'

test.each([
  ['Create a skill that shortens texts', 'Shortens texts'],
  ['And the tides?\n\nCreate a skill that', ''],
  ['次のことをするスキルを作って：文章を短くする', '文章を短くする'],
  ['How do I create a skill that shortens texts?', null],
  ['Create a skill for texts', null],
])('makes a skill only of what the skills page has begun: %s', (question, purpose) => {
  expect(readSkillRequest(question)).toBe(purpose)
})

test('a request that is answered again makes no second skill, and leaves what its user has changed', async () => {
  const account = { data: { skills: [], user: {} } } as unknown as Account
  const { signal } = new AbortController()
  const question = { id: '', content: '', files: [], noteIds: [], topicIds: [], skillIds: [] }
  async function ask(instruction: string): Promise<void> {
    const steps = makeSkill({ account, question, model: {} as LanguageModel, signal }, instruction)
    for await (const { event } of steps) expect(event).toBe('delta')
  }
  await ask('Shortens texts')
  const changed = { name: 'Short', description: 'For letters' }
  Object.assign(account.data.skills[0] ?? {}, changed, { isEnabled: false })
  await ask('Shortens texts')
  expect(account.data.skills).toMatchObject([{ ...changed, instruction: 'Shortens texts', isEnabled: true }])
})
