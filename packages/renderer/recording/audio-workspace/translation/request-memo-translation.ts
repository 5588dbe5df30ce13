import type { z } from 'zod'
import type { TranscriptionSource } from '#renderer/data/notes/note-audio'
import { ApiBusinessError, HttpError } from '#renderer/foundation/http/request-errors'
import { callUrl } from '#shared/backend-api/call'
import { API_CODE } from '#shared/backend-api/codes'
import { readApiEnvelope } from '#shared/backend-api/envelope'
import { translateMemo } from '#shared/backend-api/memo-translation'
import { createSseParser, type SseEvent } from '#shared/backend-api/sse-parser'
import { parseJson } from '#shared/recording-domain/storage/parse-json'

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

export interface MemoTranslationTransport {
  readonly apiBaseUrl: string
  readonly headers: Readonly<Record<string, string>>
  fetch(url: string, init: RequestInit): Promise<Response>
  onSessionExpired(token: string): void
  log(message: string, data: Record<string, unknown>, level?: 'warning'): void
}

const INVALID: Classification = { kind: 'invalid' }

function failed(reason: TranslationFailureReason, error: Error | string): MemoTranslationOutcome {
  return { status: 'failed', reason, error: typeof error === 'string' ? new Error(error) : error }
}

export function isSameLanguage(one: string | null, other: string): boolean {
  return one?.toLowerCase() === other.toLowerCase()
}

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
  const isOfSource = (data: EventData<'completed'>) => data.sourceId === source.id && data.sourceType === source.type
  switch (event) {
    case 'started': {
      const { data } = translateMemo.events.started.safeParse(json)
      const isExpected = data && isOfSource(data) && isSameLanguage(data.language, language)
      return isExpected ? { kind: 'event', event: { type: 'started', data } } : INVALID
    }
    case 'batch': {
      const { data } = translateMemo.events.batch.safeParse(json)
      return data ? { kind: 'event', event: { type: 'batch', data } } : INVALID
    }
    case 'completed': {
      const { data } = translateMemo.events.completed.safeParse(json)
      return data && isOfSource(data) ? { kind: 'done', outcome: { status: 'completed', data } } : INVALID
    }
    case 'error':
      return json === undefined ? INVALID : { kind: 'done', outcome: outcomeOfErrorEvent(json) }
    default:
      return { kind: 'ignore' }
  }
}

async function readRefusal(response: Response): Promise<MemoTranslationOutcome> {
  const body: unknown = await response.json().catch(() => undefined)
  const envelope = readApiEnvelope(body)
  if (response.ok && envelope?.code) return failed('http', new ApiBusinessError(envelope, ERROR_TAG))
  const error = new HttpError({ method: translateMemo.method, path: translateMemo.path, response, body })
  error.message = 'memo translation HTTP failure'
  return failed(response.status >= 500 ? 'transport' : 'http', error)
}

async function readStream(
  body: ReadableStream<Uint8Array>,
  request: MemoTranslationRequest,
  { log }: MemoTranslationTransport,
): Promise<MemoTranslationOutcome> {
  const queue: SseEvent[] = []
  const parser = createSseParser({ onEvent: (event) => queue.push(event) })
  const decoder = new TextDecoder()
  const reader = body.getReader()
  try {
    for (;;) {
      const { done, value } = await reader.read()
      parser.feed(decoder.decode(value, { stream: !done }))
      for (const frame of queue.splice(0)) {
        const verdict = classifyMemoTranslationEvent(frame, request)
        if (verdict.kind === 'event') request.onEvent(verdict.event)
        if (verdict.kind === 'done') return verdict.outcome
        if (verdict.kind === 'invalid') {
          log('event rejected', { event: frame.event }, 'warning')
          return failed('transport', 'invalid memo translation event')
        }
      }
      if (done) return failed('transport', 'memo translation stream interrupted')
    }
  } finally {
    // The outcome is settled by now.
    reader.cancel().catch(() => {})
  }
}

/** Has the backend translate a transcript. Never rejects. */
export async function requestMemoTranslation(
  request: MemoTranslationRequest,
  transport: MemoTranslationTransport,
): Promise<MemoTranslationOutcome> {
  const { token, noteId, source, language, signal } = request
  if (signal.aborted) return { status: 'aborted' }
  const own = new AbortController()
  const timer = setTimeout(() => own.abort(), TIME_LIMIT_MS)
  try {
    transport.log('request', { noteId, source, language })
    const response = await transport.fetch(callUrl(transport.apiBaseUrl, translateMemo), {
      method: translateMemo.method,
      headers: {
        ...transport.headers,
        'x-access-token': token,
        'Content-Type': 'application/json',
        Accept: 'text/event-stream',
      },
      body: JSON.stringify({ noteId, sourceId: source.id, sourceType: source.type, language }),
      signal: AbortSignal.any([signal, own.signal]),
    })
    const contentType = response.headers.get('content-type') ?? ''
    transport.log('response', { status: response.status, contentType })
    if (response.status === 401) transport.onSessionExpired(token)
    if (!response.ok || !contentType.toLowerCase().startsWith('text/event-stream')) return await readRefusal(response)
    if (response.body === null) return failed('transport', 'memo translation missing body')
    return await readStream(response.body, request, transport)
  } catch (cause) {
    if (signal.aborted) return { status: 'aborted' }
    transport.log('connection failed', { noteId }, 'warning')
    return failed('transport', new Error('memo translation connection failed', { cause }))
  } finally {
    clearTimeout(timer)
    own.abort()
  }
}
