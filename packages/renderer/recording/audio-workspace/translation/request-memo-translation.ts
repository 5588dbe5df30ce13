/*
 * Asks the backend to translate one transcript and turns whatever comes back into a single
 * outcome: aborted, completed or failed with a reason. A reply that is not an event stream goes to
 * readRefusal; a stream goes to readStream, which classifies the frames one by one, passes
 * `started` and `batch` to the caller and stops at the first final or invalid one. Exceptions from
 * the request or from reading the stream end in one catch, where the caller's own signal separates
 * an abort from a lost connection. The reason matters downstream, since it decides what the user
 * is told and whether the stored result is read again.
 */
import type { z } from 'zod'
import type { TranscriptionSource } from '#renderer/data/notes/note-audio'
import { type EventStreamTransport, requestEventStream } from '#renderer/data/notes/request-event-stream'
import { ApiBusinessError, HttpError } from '#renderer/foundation/http/request-errors'
import { API_CODE } from '#shared/backend-api/codes'
import { readApiEnvelope } from '#shared/backend-api/envelope'
import { translateMemo } from '#shared/backend-api/memo-translation'
import { readSseEvents, type SseEvent } from '#shared/backend-api/sse-parser'
import { parseJson } from '#shared/recording-domain/storage/parse-json'

/**
 * Ten minutes for the whole run, reading the stream included, because the timer is cleared only
 * once the outcome is known.
 */
const TIME_LIMIT_MS = 600_000
const ERROR_TAG = 'memo-translate'
/** The run was stopped by a limit, and what it had translated is stored. */
const INCOMPLETE_CODES: readonly number[] = [API_CODE.noCredits, API_CODE.tooManyRequests]

type EventData<Name extends keyof typeof translateMemo.events> = z.infer<(typeof translateMemo.events)[Name]>

export type MemoTranslationEvent =
  | { readonly type: 'started'; readonly data: EventData<'started'> }
  | { readonly type: 'batch'; readonly data: EventData<'batch'> }

export type TranslationFailureReason = 'http' | 'transport' | 'incomplete' | 'rejected'

export type MemoTranslationOutcome =
  | { readonly status: 'aborted' }
  | { readonly status: 'completed'; readonly data: EventData<'completed'> }
  | { readonly status: 'failed'; readonly reason: TranslationFailureReason; readonly error: Error }

/**
 * `ignore` lets reading go on, while `invalid` ends the run as a transport failure.
 */
type Classification =
  | { readonly kind: 'ignore' | 'invalid' }
  | { readonly kind: 'event'; readonly event: MemoTranslationEvent }
  | { readonly kind: 'done'; readonly outcome: MemoTranslationOutcome }

interface ExpectedRun {
  readonly source: TranscriptionSource
  readonly language: string
}

interface MemoTranslationRequest extends ExpectedRun {
  readonly token: string
  readonly noteId: string
  readonly signal: AbortSignal
  onEvent(event: MemoTranslationEvent): void
}

export interface MemoTranslationTransport extends EventStreamTransport {
  log(message: string, data: Record<string, unknown>, level?: 'warning'): void
}

const INVALID: Classification = { kind: 'invalid' }

function failed(reason: TranslationFailureReason, error: Error | string): MemoTranslationOutcome {
  return { status: 'failed', reason, error: typeof error === 'string' ? new Error(error) : error }
}

/**
 * Ignores case but nothing else: 'DE' equals 'de', while 'de-AT' does not. Null equals no
 * language, since undefined is never equal to a string.
 */
export function isSameLanguage(one: string | null, other: string): boolean {
  return one?.toLowerCase() === other.toLowerCase()
}

/**
 * An error event always ends the run. Without a readable envelope it counts as rejected; with one,
 * the code decides whether the run was merely cut short by a limit.
 */
function outcomeOfErrorEvent(data: unknown): MemoTranslationOutcome {
  const envelope = readApiEnvelope(data)
  if (envelope === null) return failed('rejected', 'memo translation rejected by server')
  return failed(
    INCOMPLETE_CODES.includes(envelope.code) ? 'incomplete' : 'rejected',
    new ApiBusinessError(envelope, ERROR_TAG),
  )
}

export function classifyMemoTranslationEvent(
  { event, data: text }: SseEvent,
  { source, language }: ExpectedRun,
): Classification {
  const json = parseJson(text)
  // `started` and `completed` name their source, so a reply about another transcript is refused
  // instead of being shown under this one.
  const isOfSource = (data: EventData<'completed'>) => data.sourceId === source.id && data.sourceType === source.type
  switch (event) {
    case 'started': {
      const { data } = translateMemo.events.started.safeParse(json)
      const isExpected = data && isOfSource(data) && isSameLanguage(data.language, language)
      return isExpected ? { kind: 'event', event: { type: 'started', data } } : INVALID
    }
    // A batch is checked for its shape alone; the run it belongs to is established by `started`
    // and `completed`.
    case 'batch': {
      const { data } = translateMemo.events.batch.safeParse(json)
      return data ? { kind: 'event', event: { type: 'batch', data } } : INVALID
    }
    case 'completed': {
      const { data } = translateMemo.events.completed.safeParse(json)
      return data && isOfSource(data) ? { kind: 'done', outcome: { status: 'completed', data } } : INVALID
    }
    case 'error':
      // An empty object is still an error from the server and gives 'rejected'. Only a text that
      // yields no value at all is invalid.
      return json === undefined ? INVALID : { kind: 'done', outcome: outcomeOfErrorEvent(json) }
    default:
      // Unknown names, such as a heartbeat, must not break a run.
      return { kind: 'ignore' }
  }
}

async function readRefusal(response: Response): Promise<MemoTranslationOutcome> {
  // A body that is not JSON becomes undefined here. Otherwise the parse error would reach the
  // caller's catch and hide the HTTP status behind a connection failure.
  const body: unknown = await response.json().catch(() => undefined)
  const envelope = readApiEnvelope(body)
  // A successful status can still carry a refusal: 200 with { code: 3 } becomes a business error.
  // A code of 0 or no envelope falls through to the HTTP error below.
  if (response.ok && envelope?.code) return failed('http', new ApiBusinessError(envelope, ERROR_TAG))
  const error = new HttpError({ method: translateMemo.method, path: translateMemo.path, response, body })
  error.message = 'memo translation HTTP failure'
  // 503 gives 'transport' and 401 gives 'http'. The difference shows later: a transport failure is
  // offered for retry without an error toast.
  return failed(response.status >= 500 ? 'transport' : 'http', error)
}

async function readStream(
  body: ReadableStream<Uint8Array>,
  request: MemoTranslationRequest,
  { log }: MemoTranslationTransport,
): Promise<MemoTranslationOutcome> {
  const reader = body.getReader()
  // One read can yield several events, or none when a frame is still incomplete, hence the two
  // loops.
  for await (const events of readSseEvents(() => reader.read())) {
    for (const frame of events) {
      const verdict = classifyMemoTranslationEvent(frame, request)
      if (verdict.kind === 'event') request.onEvent(verdict.event)
      if (verdict.kind === 'done') return verdict.outcome
      if (verdict.kind === 'invalid') {
        log('event rejected', { event: frame.event }, 'warning')
        return failed('transport', 'invalid memo translation event')
      }
    }
  }
  // The stream closed without `completed` or `error`. That is a failure even if batches arrived,
  // because nothing confirmed the result.
  return failed('transport', 'memo translation stream interrupted')
}

/** Has the backend translate a transcript. Never rejects. */
export async function requestMemoTranslation(
  request: MemoTranslationRequest,
  transport: MemoTranslationTransport,
): Promise<MemoTranslationOutcome> {
  const { token, noteId, source, language, signal } = request
  // An aborted signal would not fire again, so a request that is already cancelled is not sent at
  // all.
  if (signal.aborted) return { status: 'aborted' }
  // The time limit has its own controller so that the catch below can tell it from the caller's
  // abort. Both look the same to the request.
  const own = new AbortController()
  const timer = setTimeout(() => own.abort(), TIME_LIMIT_MS)
  try {
    transport.log('request', { noteId, source, language })
    const { response, isStream } = await requestEventStream(
      translateMemo,
      {
        token,
        body: { noteId, sourceId: source.id, sourceType: source.type, language },
        signal: AbortSignal.any([signal, own.signal]),
      },
      transport,
    )
    transport.log('response', { status: response.status, contentType: response.headers.get('content-type') })
    if (!isStream) return await readRefusal(response)
    if (response.body === null) return failed('transport', 'memo translation missing body')
    // The await is needed: without it a failed read would bypass the catch, and the finally block
    // would abort the stream while it is being read.
    return await readStream(response.body, request, transport)
  } catch (cause) {
    // Asks the caller's signal and not the combined one, so running out of time is reported as a
    // failure.
    if (signal.aborted) return { status: 'aborted' }
    transport.log('connection failed', { noteId }, 'warning')
    return failed('transport', new Error('memo translation connection failed', { cause }))
  } finally {
    clearTimeout(timer)
    // Ends a request that is still open, for instance when an invalid event made readStream return
    // early.
    own.abort()
  }
}
