import { ServerAskAiError } from '#main/backend-client/backend-errors'
import { type BackendRequestIdentity, buildBackendRequestHeaders } from '#main/backend-client/request-headers'
import { systemFetch } from '#main/lib/system-network'
import { createTimeoutSignal } from '#shared/async/timeout-signal'
import { type CallBody, callUrl, type StreamCallOptions } from '#shared/backend-api/call'
import {
  isComposeSelectionTooLongPayload,
  parseServerPayload,
  readBusinessCode,
  readErrorCode,
  sanitizeRunId,
} from './server-payload'

/** What every request for an event stream says about its sender. */
export interface StreamRequestOptions extends BackendRequestIdentity {
  readonly apiBaseUrl: string
  readonly signal?: AbortSignal
}

export interface StreamEndpoint<Call extends StreamCallOptions> {
  readonly call: Call
  /** The prefix of its error messages. */
  readonly label: 'AskAI' | 'Compose'
  /** From the start of the request to the end of the stream. */
  readonly timeoutMs: number
}

/** Undefined where the system does not provide it. */
export function readTimeZone(): string | undefined {
  // Node looks up the system's time zone anew, which changes when the user travels.
  if (process.env.TZ === undefined) delete process.env.TZ
  return Intl.DateTimeFormat().resolvedOptions().timeZone || undefined
}

function buildStreamHeaders(identity: BackendRequestIdentity): Record<string, string> {
  const timeZone = readTimeZone()
  return {
    ...buildBackendRequestHeaders(identity),
    Accept: 'text/event-stream',
    'Content-Type': 'application/json',
    'x-client-schema': '2',
    'x-bundle-id': 'com.orlemant.tessaloom',
    ...(timeZone !== undefined && { 'x-timezone': timeZone }),
  }
}

/** A refusal comes as an HTTP status, or as JSON where the events should be. */
async function ensureEventStreamResponse(response: Response, label: StreamEndpoint<never>['label']): Promise<void> {
  const { ok, status } = response
  const contentType = response.headers.get('content-type')?.toLowerCase() ?? ''
  if (ok && (contentType === '' || contentType.includes('text/event-stream'))) return

  const payload = parseServerPayload(await response.text().catch(() => ''))
  const businessCode = readBusinessCode(payload)
  const details = { httpStatus: status, businessCode, runId: sanitizeRunId(payload?.run_id) }
  if (ok) {
    const fallback = businessCode === undefined ? 'unexpected_content_type' : `business_${businessCode}`
    const errorCode = readErrorCode(payload) ?? fallback
    throw new ServerAskAiError(`${label} unexpected content-type (${status})`, { ...details, errorCode })
  }
  const isTooLong = label === 'Compose' && status === 400 && isComposeSelectionTooLongPayload(payload)
  const errorCode = isTooLong ? 'selection_too_long' : (readErrorCode(payload) ?? `http_${status}`)
  throw new ServerAskAiError(`${label} request failed (${status})`, { ...details, errorCode })
}

/** Sends the request and lets `consume` read the events. What fails after the time is up has timed out. */
export async function requestEventStream<const Call extends StreamCallOptions, Result>(
  { call, label, timeoutMs }: StreamEndpoint<Call>,
  { apiBaseUrl, signal: callerSignal, ...identity }: StreamRequestOptions,
  body: CallBody<Call>,
  consume: (response: Response, signal: AbortSignal) => Promise<Result>,
  onResponseReceived?: () => void,
): Promise<Result> {
  const message = `${label} request timed out`
  const { signal, dispose } = createTimeoutSignal(callerSignal, timeoutMs, message)
  try {
    const response = await systemFetch(callUrl(apiBaseUrl, call as StreamCallOptions), {
      method: call.method,
      headers: buildStreamHeaders(identity),
      body: JSON.stringify(body),
      signal,
    })
    onResponseReceived?.()
    await ensureEventStreamResponse(response, label)
    return await consume(response, signal)
  } catch (error) {
    if (!signal.aborted || callerSignal?.aborted) throw error
    throw new ServerAskAiError(message, { errorCode: 'timeout' })
  } finally {
    dispose()
  }
}
