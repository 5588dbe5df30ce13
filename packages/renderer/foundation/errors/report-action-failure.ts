import { businessCodeDisposition } from '#shared/backend-api/codes'
import { getBusinessCode } from '../http/request-errors'
import { addRendererBreadcrumb, isReportedError, reportRendererError } from '../telemetry/renderer-reporter'
import { classifyRequestError, isAbortError } from './classify-request-error'

/** Reports a failed user action once per error. Expected failures only leave a breadcrumb. */
export function reportActionFailure(error: unknown, action: string, context: Record<string, unknown> = {}): void {
  if (isReportedError(error) || (error instanceof Error && isReportedError(error.cause))) return
  const code = getBusinessCode(error)
  const { type, statusCode, reportCategory } = classifyRequestError(error)
  const isExpected =
    isAbortError(error) ||
    statusCode === 401 ||
    (type === 'network' && !navigator.onLine) ||
    (code !== undefined && businessCodeDisposition(code).disposition !== 'report')
  if (isExpected) addRendererBreadcrumb('action', 'action failed', { action, code, ...context })
  else reportRendererError(error, reportCategory, { scope: action, extra: context })
}
