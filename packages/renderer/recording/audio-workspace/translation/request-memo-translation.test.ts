/*
 * Feeds requestMemoTranslation canned replies and compares what its caller sees, in order. `run`
 * flattens event types, the session-expiry callback and the final outcome into one list of
 * strings, so an expectation reads as a timeline. The table covers replies that arrive, and the
 * last test covers a request that never answers, under fake timers that are put back afterwards.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { type MemoTranslationTransport, requestMemoTranslation } from './request-memo-translation'

const SOURCE = { total: 2, translated: 0, sourceId: 'memo', sourceType: 'memo' }
const frame = (event: string, data: unknown) => `event: ${event}\ndata: ${JSON.stringify(data)}\n\n`
const started = (fields = {}) => frame('started', { ...SOURCE, language: 'de', ...fields })
const batch = frame('batch', { total: 2, translated: 1, sentences: [{ start: 0, end: 1, text: 'Eins.' }] })
/**
 * The frames are joined into one body, so several events can come out of a single read.
 */
const stream = (...frames: string[]) =>
  new Response(frames.join(''), { headers: { 'content-type': 'Text/Event-Stream' } })

async function run(fetch: MemoTranslationTransport['fetch'], signal = new AbortController().signal) {
  const seen: string[] = []
  const outcome = await requestMemoTranslation(
    {
      token: 'token',
      noteId: 'note',
      source: { id: 'memo', type: 'memo' },
      language: 'de',
      signal,
      onEvent: ({ type }) => seen.push(type),
    },
    { apiBaseUrl: '', headers: {}, fetch, onSessionExpired: () => seen.push('expired'), log() {} },
  )
  return [...seen, outcome.status === 'failed' ? `${outcome.reason}: ${outcome.error.message}` : outcome.status]
}

afterEach(() => vi.useRealTimers())

// In the first case the batch after `completed` must not be reported, because reading ends at the
// outcome, and the heartbeat leaves no trace. A batch ahead of `started` is accepted.
test.each([
  [
    stream(batch, frame('heartbeat', {}), started(), frame('completed', SOURCE), batch),
    ['batch', 'started', 'completed'],
  ],
  [stream(started(), batch), ['started', 'batch', 'transport: memo translation stream interrupted']],
  [stream(started({ language: 'fr' })), ['transport: invalid memo translation event']],
  [stream(frame('completed', { ...SOURCE, sourceId: 'other' })), ['transport: invalid memo translation event']],
  [stream(frame('error', {})), ['rejected: memo translation rejected by server']],
  [stream(frame('error', { code: 114 })), ['incomplete: Business code 114']],
  [Response.json({ code: 3 }), ['http: Business code 3']],
  [new Response('', { status: 401 }), ['expired', 'http: memo translation HTTP failure']],
  [new Response('', { status: 503 }), ['transport: memo translation HTTP failure']],
])('reads reply %#', async (response, expected) => {
  expect(await run(async () => response)).toEqual(expected)
})

test('the time limit is a failure, and only the caller aborts', async () => {
  vi.useFakeTimers()
  // Settles only when its signal aborts, so the test decides what ends the request.
  const hang: MemoTranslationTransport['fetch'] = (_, { signal }) =>
    new Promise((_resolve, reject) => signal?.addEventListener('abort', reject))
  const caller = new AbortController()
  const outcomes = Promise.all([run(hang), run(hang, caller.signal)])
  // Both runs are past the check for an aborted signal by now, so this 'aborted' comes from the
  // catch branch. The first run has a signal that nobody aborts, and waits for the full 600,000
  // ms.
  caller.abort()
  await vi.advanceTimersByTimeAsync(600_000)
  expect(await outcomes).toEqual([['transport: memo translation connection failed'], ['aborted']])
})
