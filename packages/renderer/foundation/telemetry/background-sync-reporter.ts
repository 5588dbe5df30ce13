import { addRendererBreadcrumb, reportRendererError } from './renderer-reporter'

export interface TransientFailure {
  readonly kind: string
  readonly status?: number
  readonly pendingCount: number
}

export interface TransientFailureFields extends TransientFailure {
  readonly scope: string
  readonly consecutiveFailures: number
}

export interface BackgroundSyncReporterOptions {
  readonly scope: string
  readonly category?: string
  readonly breadcrumbCategory?: string
  readonly reportThreshold?: number
  /** The network needs a moment after the machine wakes; failures within it do not count. */
  readonly wakeGraceMs?: number
  now?(): number
  isOnline?(): boolean
  onBreadcrumb?(message: string, fields: TransientFailureFields): void
  onReport?(error: unknown, fields: TransientFailureFields): void
}

export type BackgroundSyncReporter = ReturnType<typeof createBackgroundSyncReporter>

/** Turns a run of transient failures of a background sync into one warning. A success starts a new run. */
export function createBackgroundSyncReporter({
  scope,
  category = 'http',
  breadcrumbCategory = 'http',
  reportThreshold = 3,
  wakeGraceMs = 10_000,
  now = Date.now,
  isOnline = () => navigator.onLine,
  onBreadcrumb = (message, fields) => addRendererBreadcrumb(breadcrumbCategory, message, { ...fields }, 'warning'),
  onReport = (error, { scope: _, ...extra }) =>
    reportRendererError(error, category, {
      level: 'warning',
      scope,
      fingerprint: ['background-sync', scope, extra.kind],
      extra,
    }),
}: BackgroundSyncReporterOptions) {
  let consecutiveFailures = 0
  let isStreakReported = false
  let wokeAtMs = Number.NEGATIVE_INFINITY

  function recordSuccess(): void {
    consecutiveFailures = 0
    isStreakReported = false
  }

  return {
    recordSuccess,

    markWake(): void {
      wokeAtMs = now()
    },

    recordTransientFailure(error: unknown, failure: TransientFailure) {
      const isSuppressed = !isOnline() || now() - wokeAtMs < wakeGraceMs
      if (!isSuppressed) consecutiveFailures += 1
      const fields = { scope, ...failure, consecutiveFailures }
      onBreadcrumb(`${scope} ${isSuppressed ? 'transient failure suppressed' : 'transient retry'}`, fields)
      const reported = !isSuppressed && !isStreakReported && consecutiveFailures >= reportThreshold
      if (reported) {
        isStreakReported = true
        onReport(error, fields)
      }
      return { consecutiveFailures, reported }
    },

    reset(): void {
      recordSuccess()
      wokeAtMs = Number.NEGATIVE_INFINITY
    },
  }
}
