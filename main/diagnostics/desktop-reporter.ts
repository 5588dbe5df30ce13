import type * as Sentry from '@sentry/node'
import type { DesktopBreadcrumb, DesktopReporter, DesktopReportOptions } from '#main/lib/reporter'
import { createLateClient, type LateClient } from '#shared/diagnostic-feedback/late-client'
import { createRecentFaultRing, type FaultLevel } from '#shared/diagnostic-feedback/recent-fault-ring'

const DEDUP_KEY_LIMIT = 1000

/** What the core uses of its crash-reporting client, which is loaded only when there is an address to report to. */
export type CoreCrashClient = Pick<typeof Sentry, 'addBreadcrumb' | 'withScope'>

function toScope(options: DesktopReportOptions, extra: Record<string, unknown>) {
  const { kind, key = [], tags, attachment } = options
  return (scope: Sentry.Scope) => {
    scope.setFingerprint(['desktop', kind, ...key])
    scope.setTags({ ...tags, error_category: kind, ...(key.length > 0 && { error_scope: key.join(':') }) })
    scope.setExtras({ ...options.extra, ...extra })
    if (attachment !== undefined) scope.addAttachment({ ...attachment, contentType: 'application/json' })
  }
}

/** Where the report was made, for an error without a useful stack. */
function describeCaptureSite(error: unknown): Record<string, unknown> {
  return error instanceof Error && !error.stack ? { captureSiteStack: new Error('capture-site').stack } : {}
}

/** Reports the core's own errors, each once per run. Its operations never throw or block. */
export function createDesktopReporter(crashClient: LateClient<CoreCrashClient>): DesktopReporter {
  const seenKeys = new Set<string>()
  const faults = createRecentFaultRing()

  function isRepeated({ kind, key = [], dedupKey = [kind, ...key].join(':') }: DesktopReportOptions): boolean {
    if (!seenKeys.has(dedupKey)) {
      if (seenKeys.size < DEDUP_KEY_LIMIT) seenKeys.add(dedupKey)
      return false
    }
    addDesktopBreadcrumb({
      category: 'desktop.dedup',
      message: 'Suppressed duplicate desktop report',
      level: 'warning',
      data: { dedupKey },
    })
    return true
  }

  function report(
    options: DesktopReportOptions,
    fault: { level: FaultLevel; errorName?: string; cause?: unknown },
    extra: Record<string, unknown>,
    capture: (scope: Sentry.Scope) => string,
  ): void {
    const { kind, key = [] } = options
    const recorded = faults.record({ process: 'main', category: kind, scope: key.join(':'), ...fault })
    const describe = toScope(options, extra)
    crashClient.use(({ withScope }) =>
      withScope((scope) => {
        describe(scope)
        recorded.updateEventId(capture(scope))
      }),
    )
  }

  function addDesktopBreadcrumb(breadcrumb: DesktopBreadcrumb): void {
    const timestamp = Date.now() / 1000
    crashClient.use(({ addBreadcrumb }) => addBreadcrumb({ ...breadcrumb, timestamp } as Sentry.Breadcrumb))
  }

  /** A failed report must not fail the work that it is about. */
  function attempt(options: DesktopReportOptions, send: () => void): void {
    try {
      if (!isRepeated(options)) send()
    } catch {
      // The caller has logged the error anyway.
    }
  }

  return {
    reportDesktopError(error, options) {
      attempt(options, () => {
        const extra = describeCaptureSite(error)
        report(options, { level: 'error', cause: error }, extra, (scope) => scope.captureException(error))
      })
    },
    reportDesktopWarning(message, options) {
      attempt(options, () => {
        const fault = { level: 'warning', errorName: 'DesktopWarning' } as const
        report(options, fault, {}, (scope) => scope.captureMessage(message, 'warning'))
      })
    },
    addDesktopBreadcrumb,
    getRecentMainFaults: faults.getEntries,
  }
}

export const coreCrashClient = createLateClient<CoreCrashClient>()

/** The core's one reporter. Services take it as an option. */
export const desktopReporter = createDesktopReporter(coreCrashClient)

export const { reportDesktopError, reportDesktopWarning, addDesktopBreadcrumb, getRecentMainFaults } = desktopReporter
