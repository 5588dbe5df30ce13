import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { API_CODE } from '#shared/backend-api/codes'
import { ApiBusinessError, HttpError, MaybeSavedError } from '../http/request-errors'
import { getPageQueryClient } from '../page-query-client'
import { systemConfigQuery } from '../system-config'
import { createOnce, type SentSlot, sendDeletion, sendEdit, sendOnce } from './send-once'

const token = ''
const lost = () => new TypeError('Failed to fetch')
const refused = () => new ApiBusinessError({ code: 3 }, '')
const status = (code: number) =>
  new HttpError({ method: 'POST', path: '/', response: new Response(null, { status: code }), body: null })

function offerKeys(isOffered: boolean): void {
  const appConfigs = isOffered ? [{ id: 1, name: 'change_keys', value: '1' }] : []
  const config = { appConfigs, actionCards: [], capDualChannel: false }
  getPageQueryClient().setQueryData(systemConfigQuery(token).queryKey, config)
}

beforeEach(() => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
})

test.each([
  { answers: [lost(), status(502), lost(), lost(), 'made'], outcome: 'made', requests: 5 },
  { answers: [lost(), refused()], outcome: ApiBusinessError, requests: 2 },
  { answers: [status(500)], outcome: HttpError, requests: 1 },
  { tries: 3, answers: [lost(), lost(), lost()], outcome: TypeError, requests: 3 },
  { isOffered: false, answers: [lost()], outcome: MaybeSavedError, requests: 1 },
  { isOffered: false, answers: [refused()], outcome: ApiBusinessError, requests: 1 },
  { isOffered: false, isRepeated: true, answers: [], outcome: MaybeSavedError, requests: 0 },
])('$answers end in $outcome', async ({ answers, outcome, requests, isOffered = true, ...options }) => {
  offerKeys(isOffered)
  const keys = new Set<string | undefined>()
  const send = vi.fn(async (key: string | undefined) => {
    keys.add(key)
    const answer = answers.shift()
    if (typeof answer === 'string') return answer
    throw answer
  })
  const sent = sendOnce(token, { key: 'k', ...options }, send).catch((error: Error) => error.constructor)
  await vi.runAllTimersAsync()
  expect([await sent, send.mock.calls.length]).toEqual([outcome, requests])
  expect([...keys]).toEqual(requests === 0 ? [] : [isOffered ? 'k' : undefined])
})

test('edits and deletions without an answer are sent again, and what is gone needs no deletion', async () => {
  const gone = () => new ApiBusinessError({ code: API_CODE.notFound }, '')
  async function run(how: typeof sendEdit | typeof sendDeletion, ...answers: (Error | string)[]) {
    const keys: unknown[] = []
    async function send(key?: string) {
      keys.push(key)
      const answer = answers.shift()
      if (typeof answer === 'string') return answer
      throw answer
    }
    const outcome = how(send).catch((error: Error) => error.constructor)
    await vi.runAllTimersAsync()
    expect(new Set(keys).size).toBe(1)
    return [await outcome, keys.length]
  }
  offerKeys(true)
  expect(await run(sendEdit, lost(), status(502), 'made')).toEqual(['made', 3])
  expect(await run(sendEdit, lost(), lost(), lost(), 'late')).toEqual([TypeError, 3])
  expect(await run(sendEdit, gone())).toEqual([ApiBusinessError, 1])
  expect(await run(sendDeletion, lost(), gone())).toEqual([undefined, 2])
  expect(await run(sendDeletion, status(500))).toEqual([HttpError, 1])
})

test('a form creates one item with its last words, whatever became of the answers to the earlier ones', async () => {
  offerKeys(true)
  const made = new Map<string | undefined, { words: string }>()
  const slot: SentSlot<string> = { current: undefined }
  let answer: Error | undefined
  async function save(input: string, next?: Error): Promise<unknown> {
    answer = next
    const saved = createOnce({
      token,
      input,
      slot,
      async create(words, key) {
        if (answer instanceof ApiBusinessError) throw answer
        const item = made.get(key) ?? { words }
        made.set(key, item)
        if (answer) throw answer
        return item
      },
      edit: async (item) => Object.assign(item, { words: input }),
    }).catch((error: unknown) => error)
    await vi.runAllTimersAsync()
    return saved
  }
  const words = () => [...made.values()].map((item) => item.words)
  expect(await save('Pilot', lost())).toBeInstanceOf(TypeError)
  expect(await save('Crew', lost())).toBeInstanceOf(TypeError)
  expect(words()).toEqual(['Pilot'])
  await save('Crew')
  expect(words()).toEqual(['Crew'])

  slot.current = undefined
  made.clear()
  expect(await save('', refused())).toBeInstanceOf(ApiBusinessError)
  await save('Oars')
  expect(words()).toEqual(['Oars'])
})
