import { type EventStreamTransport, requestEventStream } from '#renderer/data/notes/request-event-stream'
import { ApiBusinessError, HttpError } from '#renderer/foundation/http/request-errors'
import { API_CODE } from '#shared/backend-api/codes'
import { type ApiEnvelope, readApiEnvelope } from '#shared/backend-api/envelope'
import { completeMemo, type MemoCompletion } from '#shared/backend-api/memo-completion'
import { readSseEvents, type SseEvent } from '#shared/backend-api/sse-parser'

const RESPONSE_TIMEOUT_MS = 30_000
/** Three of the backend's heartbeats. */
const IDLE_TIMEOUT_MS = 45_000

export type MemoCompletionOutcome =
  | { readonly status: 'completed'; readonly completion: MemoCompletion }
  | { readonly status: 'not-ready' | 'aborted' }
  | { readonly status: 'failed'; readonly cause: unknown }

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

/** Has the backend complete a memo. Never rejects. */
export async function streamMemoAiComplete(
  { token, noteId, memoId, signal }: MemoCompletionRequest,
  transport: EventStreamTransport,
): Promise<MemoCompletionOutcome> {
  if (signal?.aborted) return { status: 'aborted' }
  const connection = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  function arm(delayMs: number): void {
    clearTimeout(timer)
    timer = setTimeout(() => connection.abort(), delayMs)
  }

  try {
    arm(RESPONSE_TIMEOUT_MS)
    const request = {
      token,
      body: { noteId, memoId },
      signal: signal === undefined ? connection.signal : AbortSignal.any([signal, connection.signal]),
    }
    const { response, isStream } = await requestEventStream(completeMemo, request, transport)
    if (!isStream) return await readRefusal(response)
    if (response.body === null) return failed(new Error('memo complete missing body'))
    const reader = response.body.getReader()
    arm(IDLE_TIMEOUT_MS)
    for await (const events of readSseEvents(() => reader.read())) {
      arm(IDLE_TIMEOUT_MS)
      for (const event of events) {
        const outcome = outcomeOfEvent(event)
        if (outcome !== undefined) return outcome
      }
    }
    return failed(new Error('memo complete stream ended without a terminal event'))
  } catch (cause) {
    if (connection.signal.aborted) return failed(new Error('memo complete timed out'))
    return signal?.aborted ? { status: 'aborted' } : failed(cause)
  } finally {
    clearTimeout(timer)
    // Closes the connection, also when the outcome came before its end.
    connection.abort()
  }
}
