import { expect, test, vi } from 'vitest'
import { ApiBusinessError, HttpError } from '../http/request-errors'
import { persistAuthToken, recordSessionAccount, signOutSession } from '../session/session'
import { createOnce, noteItemChange } from './create-once'

interface Topic {
  readonly id: string
  readonly name: string
}

const broken = () => new TypeError('Failed to fetch')
const badGateway = () =>
  new HttpError({ method: 'POST', path: '/', response: new Response(null, { status: 502 }), body: null })

/** A backend that stores so many copies for each request, and the answers to the requests. */
function setUp(content: string, copies: number[], answers: (Error | 'ok')[]) {
  const stored: Topic[] = [{ id: `${content}-old`, name: content }]
  let requests = 0
  async function send(): Promise<Topic> {
    const count = copies.shift() ?? 0
    requests += 1
    for (let copy = 0; copy < count; copy += 1) stored.push({ id: `${content}-${requests}-${copy}`, name: content })
    const answer = answers.shift()
    const last = stored.at(-1)
    if (answer !== 'ok' || last === undefined) throw answer
    return last
  }
  const create = (idsKnown = stored.map(({ id }) => id)) =>
    createOnce<Topic>({
      content: ['test', content],
      knownIds: idsKnown,
      send,
      findEqual: async () => stored.filter(({ name }) => name === content),
      remove: async ({ id }) =>
        void stored.splice(
          stored.findIndex((topic) => topic.id === id),
          1,
        ),
      repeatCodes: [10],
      listKey: ['test'],
    })
  return { stored, create, requests: () => requests }
}

const settled = () => new Promise((resolve) => setTimeout(resolve, 5))

test.each([
  { answer: 'lost, but the item was stored', copies: 1, error: badGateway() },
  { answer: 'that of a second sending, which was refused', copies: 1, error: new ApiBusinessError({ code: 10 }, '') },
  { answer: 'lost, and the browser has sent it three times', copies: 3, error: badGateway() },
])('one item is left when the answer is $answer', async ({ answer, copies, error }) => {
  const { stored, create, requests } = setUp(answer, [copies], [error])
  expect((await create()).id).toContain('-1-')
  await settled()
  expect([stored.length, requests()]).toEqual([2, 1])
})

test('one item is left when the browser sends the second attempt twice', async () => {
  const { stored, create } = setUp('again', [0, 2], [badGateway(), 'ok'])
  await expect(create()).rejects.toBeInstanceOf(HttpError)
  const { id } = await create()
  await settled()
  expect(stored.map((topic) => topic.id)).toEqual(['again-old', id])
})

test.each([{ name: 'overtaken' }, { name: 'renamed', later: 'Tea' }])(
  'one item is left when the first attempt arrives after the second: $name',
  async ({ name, later = name }) => {
    vi.useFakeTimers()
    const { stored, create } = setUp(name, [0, 1], [badGateway(), 'ok'])
    await expect(create()).rejects.toBeInstanceOf(HttpError)
    const { id } = await create()
    await vi.advanceTimersByTimeAsync(30_000)
    stored.splice(1, 1, { id, name: later })
    if (later !== name) noteItemChange(id)
    stored.push({ id: `${name}-late`, name })
    await vi.advanceTimersByTimeAsync(30_000)
    vi.useRealTimers()
    expect(stored.map((topic) => topic.id)).toEqual([`${name}-old`, id])
  },
)

test('who deletes one of two keeps the other', async () => {
  vi.useFakeTimers()
  const { stored, create } = setUp('seen', [0, 1], [badGateway(), 'ok'])
  await expect(create()).rejects.toBeInstanceOf(HttpError)
  const { id } = await create()
  await vi.advanceTimersByTimeAsync(30_000)
  stored.splice(1, 1, { id: 'seen-late', name: 'seen' })
  noteItemChange(id)
  await vi.advanceTimersByTimeAsync(30_000)
  vi.useRealTimers()
  expect(stored.map((topic) => topic.id)).toEqual(['seen-old', 'seen-late'])
})

test('one is left when two devices create the same at once, and take each other’s for a double', async () => {
  vi.useFakeTimers()
  const { stored, create } = setUp('shared', [1], ['ok'])
  const { id } = await create()
  const other = { id: `${id}-other`, name: 'shared' }
  stored.push(other)
  await vi.advanceTimersByTimeAsync(1000)
  expect(stored).toContain(other)
  // The other device is quick.
  stored.splice(1, 1)
  await vi.advanceTimersByTimeAsync(30_000)
  vi.useRealTimers()
  expect(stored.slice(1)).toEqual([other])
})

test('two that are alike and wanted both stay, also when they are created at once', async () => {
  const { stored, create } = setUp('alike', [1, 2], ['ok', 'ok'])
  const [first, second] = await Promise.all([create(), create()])
  await settled()
  expect(stored.map(({ id }) => id)).toEqual(['alike-old', first?.id, second?.id])
})

test('an item that turns up after its failure is taken for the next attempt; a refused one is sent again', async () => {
  vi.stubGlobal('navigator', {})
  await persistAuthToken('token')
  const late = setUp('late', [0, 1], [badGateway(), 'ok'])
  await expect(late.create()).rejects.toBeInstanceOf(HttpError)
  // On a bad network, the profile comes as late.
  recordSessionAccount('token', '7')
  late.stored.push({ id: 'late-found', name: 'late' })
  expect([await late.create(), late.requests()]).toMatchObject([{ id: 'late-found' }, 1])
  await signOutSession('manual_logout')

  const refused = setUp('refused', [0, 1], [new ApiBusinessError({ code: 3 }, ''), 'ok'])
  await expect(refused.create()).rejects.toBeInstanceOf(ApiBusinessError)
  await refused.create()
  expect(refused.requests()).toBe(2)
})

test('while the list cannot be read after a lost answer, nothing is sent again, and one item is left later', async () => {
  const stored = ['tunnel-old', 'tunnel-1', 'tunnel-2']
  let isOffline = true
  let requests = 0
  const create = () =>
    createOnce<Topic>({
      content: ['test', 'tunnel'],
      knownIds: ['tunnel-old'],
      async send() {
        requests += 1
        throw badGateway()
      },
      async findEqual() {
        if (isOffline) throw broken()
        return stored.map((id) => ({ id, name: 'tunnel' }))
      },
      remove: async ({ id }) => stored.splice(stored.indexOf(id), 1),
      listKey: ['test'],
    })
  await expect(create()).rejects.toBeInstanceOf(HttpError)
  await expect(create()).rejects.toBeInstanceOf(TypeError)
  isOffline = false
  expect([await create(), requests]).toMatchObject([{ id: 'tunnel-2' }, 1])
  await settled()
  expect(stored).toEqual(['tunnel-old', 'tunnel-2'])
})
