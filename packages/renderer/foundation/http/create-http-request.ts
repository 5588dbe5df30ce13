import type { z } from 'zod'
import { readApiEnvelope } from '#shared/backend-api/envelope'
import { createRandomId } from '../platform/client-id'
import type { startPerformanceSpan } from '../telemetry/performance-span'
import { endpointPath } from './endpoint-path'
import { type FetchErrorReporting, type RequestReporter, reportRequestFailure } from './report-request-failure'
import { ApiBusinessError, ApiSchemaError, HttpError } from './request-errors'

const DEFAULT_TIMEOUT_MS = 12_000

const JSON_HEADERS = { accept: 'application/json', 'content-type': 'application/json' }

export interface HttpRequestOptions {
  readonly method?: string
  /** The area of the API, carried into every failure report. */
  readonly domain?: string
  /** For the whole exchange, the body included. */
  readonly timeoutMs?: number
  readonly signal?: AbortSignal
  readonly headers?: Readonly<Record<string, string>>
  readonly body?: FormData | object
  /** "no-store" keeps a reply with a secret out of the browser's cache on disk. It costs a preflight each time. */
  readonly cache?: RequestCache
  readonly reportErrors?: boolean | ((error: unknown) => boolean)
  /** Holds a report back until the query that asked has settled. */
  readonly fetchErrorReporting?: FetchErrorReporting
  /** Who reports a code other than 0: this request ("transport") or the repository that sent it. */
  readonly businessErrorOwnership?: 'transport' | 'domain'
}

interface HttpResult<Data> {
  /** The whole envelope, as its schema has it. */
  readonly data: Data
  readonly requestId: string
}

export type HttpRequest = <Data>(
  url: string,
  schema: z.ZodType<Data>,
  options?: HttpRequestOptions,
) => Promise<HttpResult<Data>>

/**
 * Creates the function through which pages call the backend. It rejects with `HttpError`, `ApiBusinessError`,
 * `ApiSchemaError` or the platform's own error (no network, timeout, abort), which it has already reported.
 */
export function createHttpRequest({
  fetch,
  startSpan,
  reporter,
  onSessionExpired,
}: {
  fetch: typeof globalThis.fetch
  startSpan: typeof startPerformanceSpan
  reporter: RequestReporter
  /** Called with the token of a request that got a 401. */
  onSessionExpired: (token: string) => void
}): HttpRequest {
  async function exchange<Data>(
    url: string,
    schema: z.ZodType<Data>,
    options: HttpRequestOptions,
    method: string,
  ): Promise<HttpResult<Data>> {
    const requestId = createRandomId()
    const response = await fetch(url, {
      method,
      headers: options.body instanceof FormData ? options.headers : { ...JSON_HEADERS, ...options.headers },
      body: encodeBody(options.body),
      cache: options.cache,
      signal: withTimeout(options.signal, options.timeoutMs ?? DEFAULT_TIMEOUT_MS),
    })
    const body = parseBody(await response.clone().text())
    if (!response.ok) {
      if (response.status === 401) onSessionExpired(options.headers?.['x-access-token'] ?? '')
      throw new HttpError({ method, path: endpointPath(url), response, body })
    }
    const envelope = readApiEnvelope(body)
    if (envelope !== null && envelope.code !== 0) throw new ApiBusinessError(envelope, requestId)
    const result = schema.safeParse(body)
    if (!result.success) throw new ApiSchemaError(result.error.issues, body)
    return { data: result.data, requestId }
  }

  return async (url, schema, options = {}) => {
    options.signal?.throwIfAborted()
    const method = options.method ?? 'GET'
    const span = startSpan({ op: 'http.client', name: `${method} ${endpointPath(url)}` })
    try {
      return await exchange(url, schema, options, method)
    } catch (error) {
      reportRequestFailure(reporter, error, { url, method, options })
      throw error
    } finally {
      span.end()
    }
  }
}

function withTimeout(signal: AbortSignal | undefined, timeoutMs: number): AbortSignal {
  const timeout = AbortSignal.timeout(timeoutMs)
  return signal === undefined ? timeout : AbortSignal.any([signal, timeout])
}

function encodeBody(body: FormData | object | undefined): FormData | string | undefined {
  return body === undefined || body instanceof FormData ? body : JSON.stringify(body)
}

/** A proxy's error page stays text, so that its status and not its form decides. */
function parseBody(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
