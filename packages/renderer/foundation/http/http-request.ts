import { getDesktopBridge } from '../platform/desktop-bridge'
import { handleSessionExpired } from '../session/session'
import { reportHttpFailure, reportSchemaFailure } from '../telemetry/http-failure-report'
import { startPerformanceSpan } from '../telemetry/performance-span'
import { addRendererBreadcrumb, isReportedError } from '../telemetry/renderer-reporter'
import { createHttpRequest } from './create-http-request'

/** The core deletes cached replies when somebody signs out; a browser would keep them for the next user. */
const cache: RequestCache = getDesktopBridge() === null ? 'no-store' : 'default'

/** The page's HTTP client for the backend. */
export const httpRequest = createHttpRequest({
  fetch: (input, init) => fetch(input, { ...init, cache: init?.cache ?? cache }),
  startSpan: startPerformanceSpan,
  reporter: { isReportedError, addRendererBreadcrumb, reportHttpFailure, reportSchemaFailure },
  onSessionExpired: (token) => void handleSessionExpired(token),
})
