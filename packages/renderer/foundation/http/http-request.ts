import { handleSessionExpired } from '../session/session'
import { reportHttpFailure, reportSchemaFailure } from '../telemetry/http-failure-report'
import { startPerformanceSpan } from '../telemetry/performance-span'
import { addRendererBreadcrumb, isReportedError } from '../telemetry/renderer-reporter'
import { createHttpRequest } from './create-http-request'

/** The page's HTTP client for the backend. */
export const httpRequest = createHttpRequest({
  fetch: (...args) => fetch(...args),
  startSpan: startPerformanceSpan,
  reporter: { isReportedError, addRendererBreadcrumb, reportHttpFailure, reportSchemaFailure },
  onSessionExpired: (token) => void handleSessionExpired(token),
})
