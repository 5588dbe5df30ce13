/*
 * Runs `openComposeStream` against a local HTTP server with scripted answers, so that the request,
 * the transport and the parsing are tested together. Each test sets an answer, asks, and checks
 * the result or the error. All tests share one backend, and an answer stays in force until the
 * next one replaces it.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { openComposeStream } from './compose-stream'
import { events, json, type ScriptedBackend, startScriptedBackend } from './scripted-backend.fixture'

let backend: ScriptedBackend
beforeAll(async () => {
  backend = await startScriptedBackend()
})
// Also runs after a failed test, so fake timers cannot leak into the next one.
afterEach(() => {
  vi.useRealTimers()
})
afterAll(() => backend.close())

const ask = (options: Partial<Parameters<typeof openComposeStream>[0]> = {}) =>
  openComposeStream({ apiBaseUrl: backend.apiBaseUrl, authToken: 't', instruction: ' shorten ', ...options })

test('passes on an answer and its stages unchanged', async () => {
  const stages: string[] = []
  backend.answerWith(
    events([
      ['status', { tool: ' recent_notes ' }],
      ['status', { tool: 'new_tool' }],
      ['delta', { text: 'ignored' }],
      ['done', { result_type: 'answer', reply: ' Tea. ', apply: 'paste', run_id: 'run 1', truncated: true }],
    ]),
  )
  // The blanks must reach the server, unlike those around the instruction.
  const selectedText = ' green tea '
  // `run 1` contains a space, which the run id pattern does not allow. The id becomes null, but
  // the answer still counts.
  expect(await ask({ selectedText, clientId: 'c', onToolStage: (stage) => stages.push(stage) })).toEqual({
    outcome: 'done',
    resultType: 'answer',
    reply: ' Tea. ',
    apply: 'paste',
    runId: null,
    truncated: true,
  })
  // ` recent_notes ` is trimmed and found in the map, `new_tool` is not and becomes `generic`.
  expect(stages).toEqual(['notes', 'generic'])
  expect(backend.requests.at(-1)).toMatchObject({
    path: '/api/agent/compose',
    body: { instruction: 'shorten', selectedText },
    headers: { accept: 'text/event-stream', 'x-access-token': 't', 'x-client-id': 'c', 'x-client-schema': '2' },
  })
})

/**
 * The odd case and the blanks check that the type is normalized before it is compared.
 */
const detail = [{ loc: ['body', 'selectedText'], type: ' String_Too_Long ' }]

test.each([
  { answer: json(400, { code: 400, detail }), error: { errorCode: 'selection_too_long', httpStatus: 400 } },
  { answer: json(400, { code: 'SELECTED_TEXT_too_long' }), error: { errorCode: 'selection_too_long' } },
  { answer: json(500, {}), error: { errorCode: 'http_500' } },
  { answer: json(401, { code: 10002 }), error: { errorCode: 'http_401', businessCode: 10002 } },
  { answer: json(200, { code: 114 }), error: { errorCode: 'business_114', businessCode: 114 } },
  { answer: events([['status', {}]]), error: { errorCode: 'stream_closed_prematurely', httpStatus: 200 } },
  { answer: events([['status', [1]]]), error: { errorCode: 'invalid_sse_payload' } },
  { answer: events([['error', { code: 'busy', run_id: 'r' }]]), error: { errorCode: 'busy', runId: 'r' } },
  { answer: events([['done', { result_type: 'joke' }]]), error: { errorCode: 'invalid_done_payload' } },
  { answer: events([['done', { result_type: 'answer', reply: ' ' }]]), error: { errorCode: 'empty_reply' } },
])('a refusal is named $error.errorCode', async ({ answer, error }) => {
  backend.answerWith(answer)
  await expect(ask()).rejects.toMatchObject({ name: 'ServerAskAiError', ...error })
})

test('a cancelled request is a result, a timed-out one a failure', async () => {
  // Only these two are faked, so the sockets and `setImmediate` keep working.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const controller = new AbortController()
  // The stream never ends by itself, and the second request below gets the same answer.
  backend.answerWith(events([['status', {}]], { keepOpen: true }))
  const cancelled = ask({ signal: controller.signal })
  // Once the request has arrived, the abort hits a running stream and not the check made before
  // sending.
  const { closed } = await backend.nextRequest()
  controller.abort()
  expect(await cancelled).toEqual({ outcome: 'aborted' })
  // Shows that cancelling also ends the connection.
  await closed

  // The expectation is attached before the clock moves, so the rejection finds a handler.
  const late = expect(ask()).rejects.toMatchObject({ errorCode: 'timeout' })
  await backend.nextRequest()
  vi.advanceTimersByTime(95_000)
  await late
})
