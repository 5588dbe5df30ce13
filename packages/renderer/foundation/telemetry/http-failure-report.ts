import { scrubString } from '#shared/diagnostic-feedback/scrub-string'
import { endpointPath } from '../http/endpoint-path'
import { ApiBusinessError, HttpError } from '../http/request-errors'
import { type RendererReportOptions, reportRendererError } from './renderer-reporter'

const HTTP_METHOD = /^(?:GET|POST|PUT|PATCH|DELETE|HEAD|OPTIONS)$/

function describeFailure(error: unknown, scope: string | undefined): Record<string, string> | null {
  if (error instanceof ApiBusinessError) return { 'business.code': String(error.code), 'failure.kind': 'business' }
  if (error instanceof HttpError) {
    return { 'http.status': String(error.status), 'failure.kind': error.status >= 500 ? 'http-5xx' : 'http-4xx' }
  }
  if (scope === 'fetch-timeout') return { 'failure.kind': 'timeout' }
  return scope === 'fetch-failure' ? { 'failure.kind': 'network' } : null
}

/** Reports a failed request with the tags by which such failures are counted. */
export function reportHttpFailure(
  error: unknown,
  url: string,
  domain: string,
  options: RendererReportOptions = {},
): string {
  const failure = describeFailure(error, options.scope)
  const method = options.fingerprint?.find((part) => HTTP_METHOD.test(part))
  const requestTags = {
    'api.domain': domain,
    'http.endpoint': endpointPath(url),
    ...(method && { 'http.method': method }),
  }
  const business = error instanceof ApiBusinessError && {
    businessCode: error.code,
    businessDesc: scrubString(error.desc ?? ''),
    requestId: error.requestId,
  }
  return reportRendererError(error, 'http', {
    ...options,
    tags: failure === null && options.tags === undefined ? undefined : { ...requestTags, ...failure, ...options.tags },
    extra: { url, domain, ...business },
  })
}

/** Reports a backend reply that does not match its schema. */
export function reportSchemaFailure(
  error: unknown,
  url: string,
  extra: object,
  options: RendererReportOptions = {},
): string {
  return reportRendererError(error, 'schema', { ...options, extra: { ...extra, url } })
}
