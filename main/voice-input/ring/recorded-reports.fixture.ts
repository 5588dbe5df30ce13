import type { DesktopBreadcrumb, DesktopReportOptions } from '#main/lib/reporter'
import { createRingReporter } from './telemetry/ring-reporter'

/** The real ring reporter, with everything it would send kept in lists. */
export function createRecordedReports() {
  const faults: ({ level: 'error' | 'warning'; message: string } & DesktopReportOptions)[] = []
  const breadcrumbs: DesktopBreadcrumb[] = []
  const reporter = createRingReporter({
    reportDesktopError: (error, options) => faults.push({ level: 'error', message: String(error), ...options }),
    reportDesktopWarning: (message, options) => faults.push({ level: 'warning', message, ...options }),
    addDesktopBreadcrumb: (breadcrumb) => breadcrumbs.push(breadcrumb),
  })
  return { reporter, faults, breadcrumbs }
}
