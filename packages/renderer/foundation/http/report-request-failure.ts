import { businessCodeDisposition } from '#shared/backend-api/codes'
import { isAbortError, isTimeoutError } from '../errors/classify-request-error'
import type { HttpRequestOptions } from './create-http-request'
import { endpointPath } from './endpoint-path'
import { ApiBusinessError, ApiSchemaError, HttpError } from './request-errors'
import { summarizeSchemaIssues } from './schema-issues'

interface FailureReportOptions {
  readonly level?: 'warning' | 'error'
  readonly scope?: string
  readonly fingerprint?: readonly string[]
  readonly tags?: Readonly<Record<string, string>>
}

/** The part of the page's fault reporter that requests speak to. */
export interface RequestReporter {
  isReportedError(error: unknown): boolean
  reportHttpFailure(error: unknown, url: string, domain: string, options: FailureReportOptions): void
  reportSchemaFailure(error: unknown, url: string, extra: object, options: FailureReportOptions): void
  addRendererBreadcrumb(category: string, message: string, data: Record<string, unknown>): void
}

/** Takes the report of a failed attempt until it is known whether a later attempt succeeds. */
export interface FetchErrorReporting {
  readonly defer: (error: unknown, report: () => void) => void
  /** Holds reports of requests other than GET back, too. */
  readonly allowNonGet?: boolean
}

interface FailedRequest {
  readonly url: string
  readonly method: string
  readonly options: HttpRequestOptions
}

/** Known states of the product leave a breadcrumb or nothing; a fault is reported, once for each error. */
export function reportRequestFailure(reporter: RequestReporter, error: unknown, request: FailedRequest): void {
  const { url, method, options } = request
  const { reportErrors = true, domain = 'default' } = options
  if (reporter.isReportedError(error)) return
  if (typeof reportErrors === 'function' ? !reportErrors(error) : !reportErrors) return

  const path = endpointPath(url)
  const report = (reportOptions: FailureReportOptions) => reporter.reportHttpFailure(error, path, domain, reportOptions)

  if (error instanceof ApiSchemaError) {
    const extra = { domain, schemaDiff: summarizeSchemaIssues(error) }
    reporter.reportSchemaFailure(error, path, extra, { fingerprint: ['schema', method, path] })
  } else if (error instanceof HttpError) {
    // An expired session is expected, and handled by the session itself.
    if (error.status === 401) return
    const send = () => report({ fingerprint: ['http', method, path, String(error.status)] })
    if (error.status >= 500) deferOrSend(request, error, send)
    else send()
  } else if (error instanceof ApiBusinessError) {
    if (options.businessErrorOwnership !== 'domain') reportBusinessError(reporter, error, { domain, path, method })
  } else if (!options.signal?.aborted && !isAbortError(error) && navigator.onLine) {
    const kind = isTimeoutError(error) ? 'timeout' : 'fetch-failure'
    deferOrSend(request, error, () =>
      report({
        level: 'warning',
        scope: kind === 'timeout' ? 'fetch-timeout' : 'fetch-failure',
        fingerprint: ['http', kind, method, path],
      }),
    )
  }
}

function reportBusinessError(
  reporter: RequestReporter,
  error: ApiBusinessError,
  request: { domain: string; path: string; method: string },
): void {
  const { code, requestId } = error
  const { disposition, reason } = businessCodeDisposition(code)
  if (disposition === 'breadcrumb') {
    reporter.addRendererBreadcrumb('http', 'expected business state', { ...request, code, reason, requestId })
  } else if (disposition === 'report') {
    reporter.reportHttpFailure(error, request.path, request.domain, {
      level: 'warning',
      scope: 'business-code',
      tags: { 'http.method': request.method },
      fingerprint: ['business', request.path, String(code)],
    })
  }
}

function deferOrSend({ method, options }: FailedRequest, error: unknown, send: () => void): void {
  const deferral = options.fetchErrorReporting
  if (deferral !== undefined && (method === 'GET' || deferral.allowNonGet)) deferral.defer(error, send)
  else send()
}
