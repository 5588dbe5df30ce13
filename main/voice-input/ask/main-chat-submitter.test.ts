/*
 * Checks how the submission manager settles a question, with a local HTTP server as the backend.
 * The tests follow two promises: `settled` tells whether the server took the question, `completed`
 * how the stream ended. A table runs through the server's answers; the other tests cover refusals
 * before sending, cancelling, and a server that stays silent.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import type { MainChatSubmissionInput } from '../ports/ask-ai-services'
import { createMainChatSubmissionManager } from './main-chat-submitter'
import { events, json, type ScriptedBackend, startScriptedBackend } from './scripted-backend.fixture'

const ACCEPTED = ['session', { session_id: 'chat-1', message_id: 'm' }] as const

let backend: ScriptedBackend
beforeAll(async () => {
  backend = await startScriptedBackend()
})
afterEach(() => {
  vi.useRealTimers()
})
afterAll(() => backend.close())

/**
 * Each call gets a new manager unless the test passes one, as it must in order to destroy it
 * later.
 */
function submit(input: Partial<MainChatSubmissionInput> = {}, manager = createMainChatSubmissionManager()) {
  const { apiBaseUrl } = backend
  return manager.submit({ source: 'ring', apiBaseUrl, authToken: 't', clientId: 'c', query: ' Why? ', ...input })
}

/**
 * Sends the frames and then breaks the connection without ending the response. The break waits for
 * `setImmediate`, so that it comes after the write.
 */
const cut = (frames: Parameters<typeof events>[0]) => (response: Parameters<ReturnType<typeof events>>[0]) => {
  events(frames, { keepOpen: true })(response)
  setImmediate(() => response.destroy())
}

// What separates the rows is whether the server may have the question. A 429 or a business code of
// 114 is a clear refusal; a 503 or a broken stream leaves it open.
test.each([
  { name: 'answered', answer: events([ACCEPTED, ['done', { reply: 'So.' }]]), status: 'accepted', end: 'done' },
  { name: 'done with code 0', answer: events([ACCEPTED, ['done', { code: 0 }]]), status: 'accepted', end: 'done' },
  { name: 'cut after it was accepted', answer: cut([ACCEPTED]), status: 'accepted', end: 'error' },
  { name: 'cut before', answer: cut([]), status: 'unconfirmed', failureKind: 'network' },
  { name: 'ended before', answer: events([['delta', {}]]), status: 'unconfirmed', failureKind: 'generic' },
  { name: 'HTTP 503', answer: json(503, { code: 503 }), status: 'unconfirmed' },
  { name: 'HTTP 429', answer: json(429, {}), status: 'failed', code: 'SERVER_ASKAI_FAILED' },
  { name: 'no credits', answer: json(200, { code: 114 }), status: 'failed', businessCode: 114 },
  { name: 'refused in the stream', answer: events([['error', { error_code: 114 }]]), status: 'failed' },
  {
    name: 'a chat id that cannot be opened',
    answer: events([['session', { session_id: 'x'.repeat(129) }]]),
    status: 'unconfirmed',
  },
])('a question is $status when the backend says: $name', async ({ name: _, answer, end = 'error', ...settlement }) => {
  backend.answerWith(answer)
  // The backend keeps the requests of all tests, so only those added from here on are compared.
  // The list must match in length, which also shows that nothing was sent twice.
  const sent = backend.requests.length
  const { settled, completed } = submit()
  expect(await settled).toMatchObject(settlement)
  if (settlement.status === 'accepted') expect(await completed).toBe(end)
  expect(backend.requests.slice(sent)).toMatchObject([{ body: { query: 'Why?', entry: 'ring', type: 'agent' } }])
})

test('without a connection, a question or a sign-in nothing is sent', async () => {
  // Starting a backend and closing it gives an address where nothing listens any more.
  const gone = await startScriptedBackend()
  gone.close()
  expect(await submit({ apiBaseUrl: gone.apiBaseUrl }).settled).toMatchObject({
    status: 'failed',
    failureKind: 'network',
  })
  expect(await submit({ query: ' ' }).settled).toMatchObject({ code: 'ASK_AI_QUERY_EMPTY' })
  expect(await submit({ authToken: null }).settled).toMatchObject({ code: 'SERVER_ASKAI_AUTH_MISSING' })
})

test('an accepted question can be cancelled only by the manager', async () => {
  const manager = createMainChatSubmissionManager()
  const asker = new AbortController()
  backend.answerWith(events([ACCEPTED], { keepOpen: true }))
  // Must come before the submission, because it resolves only for a request that arrives later.
  const request = backend.nextRequest()
  const { settled, completed } = submit({ signal: asker.signal, source: 'desktop_handoff' }, manager)
  // Only questions from the `ring` source carry an entry.
  expect((await request).body).not.toHaveProperty('entry')
  expect(await settled).toEqual({ status: 'accepted', sessionId: 'chat-1' })
  // The manager stopped listening to this signal on acceptance, so the abort must change nothing.
  asker.abort()
  const ended = vi.fn()
  void completed.then(ended)
  // Gives a wrongly forwarded abort one turn of the event loop to show itself.
  await new Promise(setImmediate)
  expect(ended).not.toHaveBeenCalled()
  await manager.destroy()
  expect(await completed).toBe('aborted')
  expect(await submit({}, manager).settled).toMatchObject({ code: 'SERVER_ASKAI_DESTROYED' })
})

test('a silent backend leaves the question unconfirmed, a cancelled one is failed', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Not even headers are sent, so the request hangs until the timeout or the abort.
  backend.answerWith(() => {})
  const late = submit()
  // The clock may jump only after the request has reached the server.
  await backend.nextRequest()
  vi.advanceTimersByTime(60_000)
  expect(await late.settled).toMatchObject({ status: 'unconfirmed', code: 'SERVER_ASKAI_TIMEOUT' })

  const asker = new AbortController()
  const cancelled = submit({ signal: asker.signal })
  await backend.nextRequest()
  asker.abort()
  // Cancelling before acceptance counts as failed, although the server has received the request.
  expect(await cancelled.settled).toMatchObject({ status: 'failed', code: 'SERVER_ASKAI_ABORTED' })
  expect(await cancelled.completed).toBe('aborted')
})
