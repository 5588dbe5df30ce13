import { afterEach, expect, test, vi } from 'vitest'
import { streamMemoAiComplete } from './stream-memo-ai-complete'

const frame = (event: string, data: unknown) => `event: ${event}\ndata: ${JSON.stringify(data)}\n\n`
const DONE = frame('completed', { content: 'Done.' })
const stream = (body: BodyInit) =>
  new Response(body, { headers: { 'content-type': 'Text/Event-Stream; charset=utf-8' } })

afterEach(() => void vi.useRealTimers())

async function run(respond: (signal?: AbortSignal | null) => Response, signal?: AbortSignal) {
  const expired: string[] = []
  const outcome = await streamMemoAiComplete(
    { token: 'token', noteId: 'n', memoId: 'm', signal },
    {
      apiBaseUrl: '',
      headers: {},
      fetch: async (_, init) => respond(init.signal),
      onSessionExpired: (token) => expired.push(token),
    },
  )
  return [outcome.status, ...('cause' in outcome ? [String(outcome.cause)] : []), ...expired].join(' ')
}

test.each([
  [stream(frame('delta', { text: 'D' }) + DONE + frame('error', { code: 1 })), /^completed$/],
  [stream(frame('error', { code: 1, desc: 'Busy' }) + DONE), /^failed .*Busy$/],
  [stream(frame('delta', { text: 'D' })), /without a terminal event$/],
  [stream('event: completed\ndata: {damaged\n\n'), /^failed/],
  [Response.json({ code: 11801 }), /^not-ready$/],
  [Response.json({ code: 11801 }, { status: 401 }), /HTTP failure token$/],
  [new Response('Bad gateway', { status: 502 }), /HTTP failure$/],
])('reply %# ends as %s', async (response, outcome) => {
  expect(await run(() => response)).toMatch(outcome)
})

test.each([
  { pausesMs: [44_000, 44_000, 44_000], abortAtMs: 999_000, outcome: /^completed$/ },
  { pausesMs: [1000, 46_000], abortAtMs: 999_000, outcome: /timed out$/ },
  { pausesMs: [1000, 9000], abortAtMs: 5000, outcome: /^aborted$/ },
])('pauses of $pausesMs end as $outcome', async ({ pausesMs, abortAtMs, outcome }) => {
  vi.useFakeTimers()
  const caller = new AbortController()
  setTimeout(() => caller.abort(), abortAtMs)
  let connection: AbortSignal | null | undefined
  const running = run((signal) => {
    connection = signal
    const pauses = [...pausesMs]
    return stream(
      new ReadableStream({
        start: (body) => signal?.addEventListener('abort', () => body.error(signal.reason)),
        async pull(body) {
          await new Promise((resolve) => setTimeout(resolve, pauses.shift() ?? 999_000))
          if (!signal?.aborted)
            body.enqueue(new TextEncoder().encode(pauses.length > 0 ? frame('heartbeat', {}) : DONE))
        },
      }),
    )
  }, caller.signal)
  await vi.advanceTimersByTimeAsync(200_000)
  expect(await running).toMatch(outcome)
  expect(connection?.aborted).toBe(true)
})
