/*
 * Sends a JSON request that asks for an event stream and tells the caller whether one came back.
 * It does not read the body, so the caller can consume the stream or parse the refusal. Everything
 * that depends on the surroundings comes in through the transport, and `pageTransport` builds one
 * for the page.
 */
import { buildDefaultApiHeaders } from '#renderer/foundation/http/default-api-headers'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { handleSessionExpired } from '#renderer/foundation/session/session'
import { type CallBody, callUrl, type StreamCallOptions } from '#shared/backend-api/call'

export interface EventStreamTransport {
  readonly apiBaseUrl: string
  readonly headers: Readonly<Record<string, string>>
  fetch(url: string, init: RequestInit): Promise<Response>
  onSessionExpired(token: string): void
}

/**
 * The headers are built at this moment, so a transport that is kept goes on sending the same ones.
 */
export function pageTransport(): EventStreamTransport {
  return {
    apiBaseUrl: getPlatform().env.apiBaseUrl ?? '',
    headers: buildDefaultApiHeaders(),
    // The arrow matters: the browser's `fetch` throws when it is called as a method of another
    // object.
    fetch: (url, init) => fetch(url, init),
    onSessionExpired: handleSessionExpired,
  }
}

/** An answer that is no event stream is a refusal. */
export async function requestEventStream<const Call extends StreamCallOptions>(
  call: Call,
  { token, body, signal }: { readonly token: string; readonly body: CallBody<Call>; readonly signal: AbortSignal },
  { apiBaseUrl, headers, fetch, onSessionExpired }: EventStreamTransport,
): Promise<{ readonly response: Response; readonly isStream: boolean }> {
  const response = await fetch(callUrl(apiBaseUrl, call as StreamCallOptions), {
    method: call.method,
    headers: {
      ...headers,
      'x-access-token': token,
      'Content-Type': 'application/json',
      Accept: 'text/event-stream',
    },
    body: JSON.stringify(body),
    signal,
  })
  // The response is still returned, with `isStream` false because a 401 is not ok.
  if (response.status === 401) onSessionExpired(token)
  const contentType = response.headers.get('content-type')?.toLowerCase() ?? ''
  // Compares only the start, since a charset may follow the type.
  return { response, isStream: response.ok && contentType.startsWith('text/event-stream') }
}
