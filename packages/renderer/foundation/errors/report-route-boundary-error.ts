import { getBusinessCode } from '../http/request-errors'
import { isReportedError, type RendererReportOptions, reportRendererError } from '../telemetry/renderer-reporter'
import { classifyRequestError, isAbortError, isTimeoutError } from './classify-request-error'

/** Reports an error that ended a route's screen, grouped by the route and by what went wrong. */
export function reportRouteBoundaryError(
  error: unknown,
  routeId: string,
  options: Pick<RendererReportOptions, 'fingerprint' | 'extra'> = {},
): void {
  if (isReportedError(error) || isAbortError(error)) return
  const { type, statusCode, reportCategory } = classifyRequestError(error)
  if (statusCode === 401) return
  const kind = describeKind(error, type, statusCode)
  reportRendererError(error, reportCategory, {
    level: type === 'network' ? 'warning' : 'error',
    scope: 'route-boundary',
    fingerprint: kind ? ['route-boundary', routeId, ...kind] : options.fingerprint,
    extra: options.extra,
  })
}

function describeKind(error: unknown, type: string, statusCode: number | undefined): string[] | undefined {
  if (type === 'network') return [isTimeoutError(error) ? 'timeout' : 'network']
  if (statusCode !== undefined) return ['http', String(statusCode)]
  const code = getBusinessCode(error)
  return code === undefined ? undefined : ['business', String(code)]
}
