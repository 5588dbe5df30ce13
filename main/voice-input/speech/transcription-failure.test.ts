import { expect, test } from 'vitest'
import { BackendTranscriptionHttpError } from '#main/backend-client/backend-errors'
import { DictationServerError, DictationTransportError } from './dictation-errors'
import {
  classifyHistoryTranscriptionFailure,
  classifyTranscriptionFailure,
  isNonFallbackDictationError,
  toWorkflowFailureEvent,
  wasNothingSaid,
} from './transcription-failure'

const refused = Object.assign(new TypeError('fetch failed'), { cause: { code: 'ECONNREFUSED' } })

test.each([
  [new DictationTransportError('dictation start timed out after 15000ms', 'connect'), 'ws_start_timeout', 'timeout'],
  [new DictationTransportError('dictation socket closed', 'connect'), 'ws_closed', 'network'],
  [refused, 'network_error', 'network'],
  [new TypeError('fetch failed'), 'network_error', 'network'],
  [new Error('dictation cancel timed out after 5000ms'), 'unknown', 'timeout'],
  [new Error('Dictation audio queue exceeded 512 KiB'), 'ws_queue_overflow', 'generic'],
  [new Error('Backend polish failed immediately'), 'polish_failed', 'generic'],
  [new Error('Qwen ASR request failed (401)'), 'qwen_http_error', 'auth'],
  [new BackendTranscriptionHttpError('upload', 429), 'upload_http_error', 'generic'],
  [new BackendTranscriptionHttpError('polish_status', 401), 'polish_status_http_error', 'auth'],
  [new DictationServerError(null), 'server_business_error', 'generic'],
])('%s is %s in the log and %s in the history', (error, reason, historyReason) => {
  expect(classifyTranscriptionFailure(error).reason).toBe(reason)
  const history = classifyHistoryTranscriptionFailure('TRANSCRIPTION_FAILED', error.message, undefined, error, true)
  expect(history.reason).toBe(historyReason)
})

test('the cause of a failed request wins over the request itself', () => {
  expect(classifyTranscriptionFailure(refused).networkCode).toBe('ECONNREFUSED')
  expect(classifyTranscriptionFailure(new TypeError('fetch failed')).networkCode).toBe('network_disconnect')
})

test('missing credentials are an "auth" failure without a business code', () => {
  const message = 'STT credentials unavailable'
  const failure = classifyHistoryTranscriptionFailure('MISSING_API_KEY', message, undefined, undefined, true)
  expect(failure).toEqual({ reason: 'auth', code: 'MISSING_API_KEY' })
})

test.each([
  { code: 'TRANSCRIPTION_FAILED', cause: new DictationServerError(12401), isKept: false },
  { code: 'TRANSCRIPTION_FAILED', cause: new DictationServerError(12504), isKept: true },
  { code: 'TRANSCRIPTION_FAILED', cause: new DictationServerError(107), isKept: true },
  { code: 'RING_DISCONNECTED', cause: undefined, isKept: true },
])('$code caused by $cause: the audio is kept = $isKept', ({ code, cause, isKept }) => {
  expect(wasNothingSaid(code, undefined, cause)).toBe(!isKept)
})

test('a refused account ends the take, an unknown refusal may still go by upload', () => {
  expect([103, 11411, 12401, null].map((code) => isNonFallbackDictationError(new DictationServerError(code)))).toEqual([
    true,
    true,
    false,
    false,
  ])
})

test('the session gets a code, the kind of failure, or an empty ring take', () => {
  const context = { atMs: 1, isOnline: true, isTranscribing: true, sessionId: 's' }
  const eventOf = (code: string, error: unknown, isOnline = true) =>
    toWorkflowFailureEvent(code, 'message', error, { ...context, isOnline })
  expect(eventOf('TRANSCRIPTION_FAILED', new BackendTranscriptionHttpError('upload', 429))).toMatchObject({
    businessCode: 6,
  })
  expect(eventOf('TRANSCRIPTION_FAILED', new Error('x'), false)).toMatchObject({ failureKind: 'network' })
  expect(eventOf('RING_AUDIO_EMPTY', undefined)).toMatchObject({ type: 'TRANSCRIBE_DONE', text: '' })
})
