import { expect, test, vi } from 'vitest'
import { API_CODE } from '#shared/backend-api/codes'
import { ApiBusinessError, MaybeSavedError } from '../http/request-errors'
import { createOnce, type Sent, sendOnce, unlessRefused } from './send-once'

const lost = () => new TypeError('Failed to fetch')
const refused = () => new ApiBusinessError({ code: 3 }, '')

test.each([
  { key: 'k', answers: [lost(), lost(), 'made'], outcome: 'made', requests: 3 },
  { key: 'k', answers: [lost(), refused()], outcome: ApiBusinessError, requests: 2 },
  { key: 'k', answers: [lost(), lost(), lost()], outcome: TypeError, requests: 3 },
  { key: undefined, answers: [lost()], outcome: MaybeSavedError, requests: 1 },
  { key: undefined, answers: [refused()], outcome: ApiBusinessError, requests: 1 },
])('with the key $key, $answers end in $outcome', async ({ key, answers, outcome, requests }) => {
  vi.useFakeTimers()
  const send = vi.fn(async () => {
    const answer = answers.shift()
    if (typeof answer === 'string') return answer
    throw answer
  })
  const sent = sendOnce(key, send).catch((error: Error) => error.constructor)
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  expect([await sent, send.mock.calls.length]).toEqual([outcome, requests])
})

/** A form, and a service that has its words by the keys that these came with. */
function openForm() {
  const stored = new Map<string, string>()
  const slot: { current: Sent<string> | undefined } = { current: undefined }
  let keys = 0
  let answer: Error | undefined
  async function reply(): Promise<string> {
    if (answer !== undefined) throw answer
    return 'made'
  }
  const save = (input: string) =>
    createOnce({
      input,
      slot,
      createKey: async () => `key ${++keys}`,
      create(words, key = '') {
        if (!(answer instanceof ApiBusinessError)) stored.set(key, words)
        return reply()
      },
      async settle({ key }) {
        if (await unlessRefused(reply())) stored.delete(key)
        return undefined
      },
    })
  const answerWith = (next: Error | undefined) => {
    answer = next
  }
  return { save, answerWith, stored: () => [...stored] }
}

test('the same words keep their key; newer ones replace what was stored without an answer', async () => {
  const { save, answerWith, stored } = openForm()
  answerWith(lost())
  await expect(save('Pilot')).rejects.toThrow()
  await expect(save('Pilot')).rejects.toThrow()
  expect(stored()).toEqual([['key 1', 'Pilot']])
  // Nothing else is sent before it is known what has become of the first.
  await expect(save('Crew')).rejects.toThrow()
  expect(stored()).toEqual([['key 1', 'Pilot']])
  answerWith(undefined)
  await save('Crew')
  expect(stored()).toEqual([['key 2', 'Crew']])
})

test('a refusal of the earlier words does not keep newer ones from being sent', async () => {
  const { save, answerWith, stored } = openForm()
  answerWith(refused())
  await expect(save('Pilot')).rejects.toThrow()
  await expect(save('Crew')).rejects.toThrow()
  answerWith(undefined)
  await save('Crew')
  expect(stored()).toEqual([['key 2', 'Crew']])
})

test('what has been deleted since its answer was lost is made anew at the second attempt', async () => {
  const { save, answerWith, stored } = openForm()
  answerWith(lost())
  await expect(save('Pilot')).rejects.toThrow()
  answerWith(new ApiBusinessError({ code: API_CODE.notFound }, ''))
  await expect(save('Pilot')).rejects.toThrow()
  answerWith(undefined)
  await save('Pilot')
  expect(stored()).toContainEqual(['key 2', 'Pilot'])
})
