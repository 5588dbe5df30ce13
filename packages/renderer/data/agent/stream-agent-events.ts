import { HttpError } from '#renderer/foundation/http/request-errors'
import { withinBudget } from '#shared/async/within-budget'
import { readApiEnvelope } from '#shared/backend-api/envelope'
import { readSseEvents } from '#shared/backend-api/sse-parser'
import { parseJson } from '#shared/recording-domain/storage/parse-json'
import { AgentClientError, toAgentClientError } from './agent-client-error'
import { type AgentStreamEvent, decodeAgentStreamEvent } from './agent-stream-events'

export const CONNECT_TIMEOUT_MS = 30_000
/** Three missed heartbeats. */
export const IDLE_TIMEOUT_MS = 45_000

export interface StreamClientConfig {
  readonly fetch: (url: string, init: RequestInit) => Promise<Response>
  readonly headers: Readonly<Record<string, string>>
  readonly onUnauthorized: () => void
}

export interface AgentStreamRequest {
  readonly url: string
  /** Sent as JSON with POST. Without a body the request is a GET. */
  readonly body?: object
  readonly signal: AbortSignal
}

/** One request and one pass over its body. Every failure is an `AgentClientError`. */
export async function* streamAgentEvents(
  config: StreamClientConfig,
  { url, body, signal }: AgentStreamRequest,
): AsyncGenerator<AgentStreamEvent> {
  if (signal.aborted) throw new AgentClientError('aborted')
  const controller = new AbortController()
  const abort = () => controller.abort()
  signal.addEventListener('abort', abort, { once: true })

  async function within<Value>(timeoutMs: number, label: string, work: Promise<Value>): Promise<Value> {
    const outcome = await withinBudget(work, timeoutMs)
    if (outcome.kind === 'completed') return outcome.value
    if (outcome.kind === 'failed') throw outcome.error
    throw new AgentClientError('network', { details: `${label} timeout (${timeoutMs}ms)` })
  }

  try {
    const method = body === undefined ? 'GET' : 'POST'
    const request = config.fetch(url, {
      method,
      headers: { ...config.headers, accept: 'text/event-stream', ...(body && { 'content-type': 'application/json' }) },
      body: body && JSON.stringify(body),
      signal: controller.signal,
    })
    const response = await within(CONNECT_TIMEOUT_MS, 'Connection', request)
    if (response.status === 401) config.onUnauthorized()
    if (!response.ok || !response.headers.get('content-type')?.includes('text/event-stream')) {
      const text = await within(IDLE_TIMEOUT_MS, 'Idle', response.text())
      throw toRefusal(response, text, { method, path: new URL(url, 'app:/').pathname })
    }
    if (response.body === null) throw new AgentClientError('sse', { details: 'Readable stream not available' })
    const reader = response.body.getReader()
    yield* decodeEvents(readSseEvents(() => within(IDLE_TIMEOUT_MS, 'Idle', reader.read())))
  } catch (error) {
    throw signal.aborted ? new AgentClientError('aborted') : toAgentClientError(error)
  } finally {
    signal.removeEventListener('abort', abort)
    // Closes the connection however the sequence ended, also when the consumer stopped early.
    controller.abort()
  }
}

function toRefusal(response: Response, body: string, call: { method: string; path: string }): AgentClientError {
  const json = parseJson(body)
  if (!response.ok) return toAgentClientError(new HttpError({ ...call, response, body: json ?? body }))
  const details = { contentType: response.headers.get('content-type'), body }
  return new AgentClientError('payload', { details, businessCode: readApiEnvelope(json)?.code || undefined })
}

/** The good events of a chunk are delivered before the failure of a bad one. */
async function* decodeEvents(chunks: ReturnType<typeof readSseEvents>): AsyncGenerator<AgentStreamEvent> {
  for await (const events of chunks) {
    let failure: AgentClientError | undefined
    for (const { event, data, id } of events) {
      try {
        yield { ...decodeAgentStreamEvent(event, data), ...(id !== undefined && { eventId: id }) }
      } catch (cause) {
        failure = new AgentClientError('payload', { details: { event, dataBytes: data.length }, cause })
      }
    }
    if (failure !== undefined) throw failure
  }
}
