import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BackendSttConfig } from '../ports/recording-services'
import { createPolishSignals } from './polish-signals'
import { createSentencePolish } from './sentence-polish'

const config: BackendSttConfig = {
  provider: 'backend',
  authToken: 't',
  apiBaseUrl: 'https://host.test/api',
  clientId: 'c',
  language: 'eng',
  maxDurationSeconds: 60,
}
const silent = { info() {}, warn() {}, error() {} }
const state = (status: string, polishedText?: string) => ({ code: 0, data: { sessionId: 's', status, polishedText } })

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/** Each answer serves one request: a body, an HTTP status, or null for an answer that never comes. */
function setUp(...answers: (object | number | null)[]) {
  const signals = createPolishSignals()
  const requests: string[] = []
  const polish = createSentencePolish({
    signals,
    log: silent,
    fetch: (async (url: string) => {
      requests.push(new URL(url).pathname)
      const answer = answers.shift()
      if (answer === null || answer === undefined) return new Promise(() => {})
      return typeof answer === 'number' ? new Response('', { status: answer }) : Response.json(answer)
    }) as typeof fetch,
  })
  const triggers: string[] = []
  const wait = (signal?: AbortSignal, sessionId = 's') =>
    polish.pollSentencePolishStatus(sessionId, config, signal, {
      onStatusRequest: (trigger) => triggers.push(trigger),
    })
  return { signals, requests, polish, triggers, wait }
}

test('an upload is followed until its text is there', async () => {
  const { polish, requests } = setUp(state('pending'), state('polishing'), state('complete', ' Hello. '))
  const result = polish.transcribeM4a(new Uint8Array(3), config)
  await vi.advanceTimersByTimeAsync(100)
  expect(await result).toEqual({ kind: 'text', text: ' Hello. ' })
  expect(requests).toEqual([
    '/api/ai/sentence/polish',
    '/api/ai/sentence/polish/status',
    '/api/ai/sentence/polish/status',
  ])
})

test.each([
  { answer: { code: 12401 }, result: { kind: 'empty' } },
  { answer: state('complete', ''), result: { kind: 'empty' } },
  { answer: state('complete'), message: 'Backend polish completed without a text field' },
  { answer: state('failed'), message: 'Backend polish failed immediately' },
  { answer: { data: {} }, message: 'Invalid backend polish response' },
  { answer: { code: 0, data: { status: 'odd' } }, message: 'Invalid backend polish response data' },
  { answer: 413, message: 'Backend polish upload failed (413)' },
  { answer: { code: 2 }, durationMs: 30_000, message: 'Dictation server error 2' },
  { answer: { code: 2 }, durationMs: 58_600, message: 'Dictation server error 11411' },
])('an upload answered with $answer', async ({ answer, durationMs, result, message }) => {
  const outcome = await setUp(answer).polish.transcribeM4a(new Uint8Array(3), config, undefined, durationMs)
  if (message === undefined) expect(outcome).toEqual(result)
  else expect(outcome).toMatchObject({ kind: 'failed', error: { message } })
})

test('a push that came before anybody waited is enough, and the first decisive one counts', async () => {
  const { signals, requests, wait } = setUp()
  signals.notifySentencePolishStatus(' s ', {})
  signals.notifySentencePolishStatus('s', { status: 3, polishedText: 'Hello.' })
  signals.notifySentencePolishStatus('s', { status: -1 })
  expect(await wait()).toBe('Hello.')
  expect(requests).toEqual([])
})

test('a push without text triggers the next poll early, even during a poll', async () => {
  const { signals, triggers, wait } = setUp(state('pending'), state('pending'), state('complete', 'Hello.'))
  const text = wait()
  await vi.advanceTimersByTimeAsync(0)
  signals.notifySentencePolishStatus('s', { status: 3 })
  signals.notifySentencePolishStatus('s', { status: 3 })
  await vi.advanceTimersByTimeAsync(0)
  signals.notifySentencePolishStatus('s', { status: 2 })
  await vi.advanceTimersByTimeAsync(0)
  expect(await text).toBe('Hello.')
  expect(triggers).toEqual(['poll', 'push', 'push'])
})

test('a failure that is pushed ends the wait at once', async () => {
  const { signals, wait } = setUp(null)
  const text = expect(wait()).rejects.toThrow('Backend polish failed')
  await vi.advanceTimersByTimeAsync(0)
  signals.notifySentencePolishStatus('s', { status: -1 })
  await text
  expect(vi.getTimerCount()).toBe(0)
})

test('the wait ends after five minutes, on abort, and on a failed poll', async () => {
  const endless = expect(setUp(null).wait()).rejects.toThrow('Backend polish timeout')
  await vi.advanceTimersByTimeAsync(300_000)
  await endless
  // A whole take that is uploaded has its own length more.
  const upload = setUp(state('pending')).polish.transcribeM4a(new Uint8Array(3), config, undefined, 600_000)
  await vi.advanceTimersByTimeAsync(899_999)
  expect(await Promise.race([upload, 'waits'])).toBe('waits')
  await vi.advanceTimersByTimeAsync(1)
  expect(await upload).toMatchObject({ kind: 'failed', error: { message: 'Backend polish timeout' } })
  await expect(setUp(null).wait(AbortSignal.abort(new Error('gone')))).rejects.toThrow('gone')
  const refused = expect(setUp(500).wait()).rejects.toThrow('Polish status request failed (500)')
  await vi.advanceTimersByTimeAsync(0)
  await refused
})

test('pushes are kept for 128 sessions, the latest ones', async () => {
  const { signals, wait } = setUp(state('complete', 'asked'))
  for (let index = 0; index < 129; index += 1) {
    signals.notifySentencePolishStatus(`s${index}`, { status: 3, polishedText: 'pushed' })
  }
  expect(await wait(undefined, 's1')).toBe('pushed')
  const dropped = wait(undefined, 's0')
  await vi.advanceTimersByTimeAsync(0)
  expect(await dropped).toBe('asked')
  expect(signals.notifySentencePolishStatus('x'.repeat(129), {})).toBe(false)
})
