import { ApiBusinessError, HttpError } from '#renderer/foundation/http/request-errors'
import { callUrl } from '#shared/backend-api/call'
import { API_CODE } from '#shared/backend-api/codes'
import { type ApiEnvelope, readApiEnvelope } from '#shared/backend-api/envelope'
import { completeMemo, type MemoCompletion } from '#shared/backend-api/memo-completion'
import { createSseParser, type SseEvent } from '#shared/backend-api/sse-parser'

const RESPONSE_TIMEOUT_MS = 30_000
/** Three of the backend's heartbeats. */
const IDLE_TIMEOUT_MS = 45_000

export type MemoCompletionOutcome =
  | { readonly status: 'completed'; readonly completion: MemoCompletion }
  | { readonly status: 'not-ready' | 'aborted' }
  | { readonly status: 'failed'; readonly cause: unknown }

export interface MemoCompletionTransport {
  readonly apiBaseUrl: string
  readonly headers: Readonly<Record<string, string>>
  fetch(url: string, init: RequestInit): Promise<Response>
  onSessionExpired(token: string): void
}

interface MemoCompletionRequest {
  readonly token: string
  readonly noteId: string
  readonly memoId: string
  readonly signal?: AbortSignal
}

const failed = (cause: unknown): MemoCompletionOutcome => ({ status: 'failed', cause })

function outcomeOfRefusal(envelope: ApiEnvelope): MemoCompletionOutcome {
  return envelope.code === API_CODE.memoNotReady ? { status: 'not-ready' } : failed(new ApiBusinessError(envelope, ''))
}

/** Undefined for an event that does not end the run. Throws for a terminal event that is damaged. */
function outcomeOfEvent({ event, data }: SseEvent): MemoCompletionOutcome | undefined {
  const { completed, error } = completeMemo.events
  if (event === 'completed') return { status: 'completed', completion: completed.parse(JSON.parse(data)) }
  return event === 'error' ? outcomeOfRefusal(error.parse(JSON.parse(data))) : undefined
}

async function readRefusal(response: Response): Promise<MemoCompletionOutcome> {
  const body: unknown = await response.json().catch(() => undefined)
  const envelope = response.status === 401 ? null : readApiEnvelope(body)
  if (envelope?.code === API_CODE.memoNotReady || (response.ok && envelope?.code)) return outcomeOfRefusal(envelope)
  const error = new HttpError({ method: completeMemo.method, path: completeMemo.path, response, body })
  error.message = 'memo complete HTTP failure'
  return failed(error)
}

async function readStream(body: ReadableStream<Uint8Array>, onChunk: () => void): Promise<MemoCompletionOutcome> {
  let outcome: MemoCompletionOutcome | undefined
  const parser = createSseParser({
    onEvent(event) {
      outcome ??= outcomeOfEvent(event)
    },
  })
  const decoder = new TextDecoder()
  const reader = body.getReader()
  try {
    while (outcome === undefined) {
      const { done, value } = await reader.read()
      if (done) return failed(new Error('memo complete stream ended without a terminal event'))
      onChunk()
      parser.feed(decoder.decode(value, { stream: true }))
    }
    return outcome
  } finally {
    // The outcome is settled by now.
    reader.cancel().catch(() => {})
  }
}

/** Has the backend complete a memo. Never rejects. */
export async function streamMemoAiComplete(
  { token, noteId, memoId, signal }: MemoCompletionRequest,
  transport: MemoCompletionTransport,
): Promise<MemoCompletionOutcome> {
  if (signal?.aborted) return { status: 'aborted' }
  const timeout = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  function arm(delayMs: number): void {
    clearTimeout(timer)
    timer = setTimeout(() => timeout.abort(), delayMs)
  }

  try {
    arm(RESPONSE_TIMEOUT_MS)
    const response = await transport.fetch(callUrl(transport.apiBaseUrl, completeMemo), {
      method: completeMemo.method,
      headers: {
        ...transport.headers,
        'x-access-token': token,
        'Content-Type': 'application/json',
        Accept: 'text/event-stream',
      },
      body: JSON.stringify({ noteId, memoId }),
      signal: signal === undefined ? timeout.signal : AbortSignal.any([signal, timeout.signal]),
    })
    if (response.status === 401) transport.onSessionExpired(token)
    const isStream = response.headers.get('content-type')?.toLowerCase().startsWith('text/event-stream')
    if (!response.ok || !isStream) return await readRefusal(response)
    if (response.body === null) return failed(new Error('memo complete missing body'))
    arm(IDLE_TIMEOUT_MS)
    return await readStream(response.body, () => arm(IDLE_TIMEOUT_MS))
  } catch (cause) {
    if (timeout.signal.aborted) return failed(new Error('memo complete timed out'))
    return signal?.aborted ? { status: 'aborted' } : failed(cause)
  } finally {
    clearTimeout(timer)
  }
}
