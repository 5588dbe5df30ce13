/*
 * Runs the workflow against a scripted local backend and compares the callbacks it makes, in
 * order. `setUp` records each callback as a small array and offers a promise for the next ending.
 * The tests cover how requests replace each other, the limits on the selected text and the code
 * given for each kind of failure. The backend is shared by the whole file, so each test scripts
 * its answer before starting a request.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { AiQueryRequest } from '../ports/ask-ai-services'
import { createAiQueryWorkflow } from './ai-query-workflow'
import { events, json, type ScriptedBackend, startScriptedBackend } from './scripted-backend.fixture'

let backend: ScriptedBackend
beforeAll(async () => {
  backend = await startScriptedBackend()
})
afterAll(() => backend.close())

/**
 * Read when the workflow asks for the session, so a test can change it after `setUp`.
 */
let isSignedIn: boolean
beforeEach(() => {
  isSignedIn = true
})

/** Collects the workflow's callbacks; `next` waits for the next request to end. */
function setUp() {
  const told: unknown[][] = []
  let onEnd = () => {}
  // Records first and wakes the waiting test second, so that the entry is there when the test
  // looks.
  const end = (...what: unknown[]) => {
    told.push(what)
    onEnd()
  }
  const workflow = createAiQueryWorkflow({
    onThinkingStarted: (sessionId) => told.push(['thinking', sessionId]),
    onToolStage: (stage) => told.push(['stage', stage]),
    onDone: ({ body }, sessionId) => end('done', body, sessionId),
    onFailure: (code, _cause, telemetry, sessionId) => end('failure', code, telemetry?.hasSelection, sessionId),
    onSelectionTooLong: (sessionId) => end('too long', sessionId),
    resolveSession: async () =>
      isSignedIn ? { apiBaseUrl: backend.apiBaseUrl, authToken: 't', clientId: null } : null,
  })
  // Ask for this promise before starting the request: an ending that comes earlier is recorded but
  // does not resolve it.
  const nextEnd = () =>
    new Promise<void>((resolve) => {
      onEnd = resolve
    })
  return { told, workflow, nextEnd }
}

const question: AiQueryRequest = { intent: 'question', query: 'Why?', sessionId: 's1' }

test('a request that cannot be sent leaves the running one alone, a newer one replaces it', async () => {
  const { told, workflow, nextEnd } = setUp()
  // The stream is kept open so that the first request is still running when the others come in.
  backend.answerWith(events([['status', { tool: 'web_search' }]], { keepOpen: true }))
  workflow.start(question)
  const { closed } = await backend.nextRequest()
  // None of these three can be sent. The blank query is dropped without a word, the empty
  // selection is reported as a failure, and 10,001 characters are one too many.
  workflow.start({ ...question, query: ' ' })
  workflow.start({ intent: 'selection', query: 'shorten', selectedText: '', sessionId: 's2' })
  workflow.start({ ...question, selectedText: 'x'.repeat(10_001), sessionId: 's3' })

  backend.answerWith(events([['done', { result_type: 'answer', reply: 'So.' }]]))
  const ended = nextEnd()
  // Exactly 10,000 characters are still accepted, so this request cancels the first one.
  workflow.start({ ...question, selectedText: 'x'.repeat(10_000), sessionId: 's4' })
  await Promise.all([ended, closed])
  // Stages are left out, since the first request's stage may or may not arrive before it is
  // cancelled. No ending is recorded for 's1', because a replaced request stays silent.
  expect(told.filter(([what]) => what !== 'stage')).toEqual([
    ['thinking', 's1'],
    ['failure', 'ASK_AI_EMPTY_SELECTION', undefined, 's2'],
    ['too long', 's3'],
    ['thinking', 's4'],
    ['done', 'So.', 's4'],
  ])
})

// In the signed-out row the scripted answer goes unused, as the workflow stops before it opens a
// stream.
test.each([
  { why: 'signed out', signedIn: false, answer: json(500, {}), code: 'ASK_AI_AUTH' },
  { why: 'an empty reply', answer: events([['done', { result_type: 'answer', reply: '' }]]), code: 'ASK_AI_EMPTY' },
  { why: 'a refusal', answer: json(500, {}), code: 'ASK_AI_FAILED' },
])('$why is reported as $code', async ({ signedIn = true, answer, code }) => {
  const { told, workflow, nextEnd } = setUp()
  isSignedIn = signedIn
  backend.answerWith(answer)
  const ended = nextEnd()
  workflow.start({ intent: 'selection', query: 'shorten', selectedText: 'tea', sessionId: 's1' })
  await ended
  // The `true` is `hasSelection`, which follows from the selected text "tea".
  expect(told.at(-1)).toEqual(['failure', code, true, 's1'])
})
