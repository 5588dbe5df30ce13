import { callUrl, type DataCallOptions } from '#shared/backend-api/call'
import type { RingClock } from '../ports'

const RING_HTTP_TIMEOUT_MS = 15_000

export interface RingHostCredentials {
  readonly apiBaseUrl: string
  readonly authToken: string
  readonly clientId: string
}

export interface RingHttp {
  readonly fetch: typeof fetch
  readonly clock: RingClock
}

export interface RingApiRequest {
  readonly credentials: RingHostCredentials
  readonly call: DataCallOptions
  readonly query?: Record<string, string>
  readonly body?: object
  readonly signal?: AbortSignal
}

export type RingApiReply =
  | { readonly kind: 'http_error'; readonly status: number }
  | { readonly kind: 'invalid_json'; readonly status: number; readonly invalidJsonByteLength: number }
  | { readonly kind: 'json'; readonly status: number; readonly json: unknown }

/** The operation must honour its signal, which aborts with the outside signal or when the time is up. */
export async function runWithClockTimeout<Value>(
  clock: RingClock,
  externalSignal: AbortSignal | undefined,
  operation: (signal: AbortSignal) => Promise<Value>,
): Promise<Value> {
  externalSignal?.throwIfAborted()
  const timeout = new AbortController()
  const expire = () => timeout.abort(new DOMException('Firmware HTTP request timed out.', 'TimeoutError'))
  const timer = clock.setTimeout(expire, RING_HTTP_TIMEOUT_MS)
  try {
    return await operation(externalSignal ? AbortSignal.any([externalSignal, timeout.signal]) : timeout.signal)
  } finally {
    timer.cancel()
  }
}

export function discardBody(response: Response): void {
  // A body that cannot be cancelled has ended already.
  response.body?.cancel().catch(() => {})
}

/** One exchange with the backend, under one time limit. It rejects only when no whole reply arrives. */
export function requestRingApi({ fetch, clock }: RingHttp, request: RingApiRequest): Promise<RingApiReply> {
  const { credentials, call, query, body } = request
  return runWithClockTimeout(clock, request.signal, async (signal): Promise<RingApiReply> => {
    const search = query === undefined ? '' : `?${new URLSearchParams(query)}`
    const response = await fetch(callUrl(credentials.apiBaseUrl, call) + search, {
      method: call.method,
      headers: {
        'x-access-token': credentials.authToken,
        'x-client-id': credentials.clientId,
        'x-platform': 'desktop',
        ...(body && { 'content-type': 'application/json' }),
      },
      body: body && JSON.stringify(body),
      signal,
    })
    const { status } = response
    if (!response.ok) {
      discardBody(response)
      return { kind: 'http_error', status }
    }
    const text = await response.text()
    try {
      return { kind: 'json', status, json: JSON.parse(text) }
    } catch {
      return { kind: 'invalid_json', status, invalidJsonByteLength: text.length }
    }
  })
}
