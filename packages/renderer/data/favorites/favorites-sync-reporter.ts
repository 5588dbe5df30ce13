/*
 * Sorts failed favorites syncs into passing and other failures and reports them under one scope.
 * `recordFailure` classifies the error; network and server errors go to the background reporter,
 * which calls back with the fields of its streak, and the rest are reported as failed actions.
 * Both paths ask the same gate before they report.
 */
import { classifyRequestError } from '#renderer/foundation/errors/classify-request-error'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import {
  createBackgroundSyncReporter,
  type TransientFailureFields,
} from '#renderer/foundation/telemetry/background-sync-reporter'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { createReportGate } from '#renderer/foundation/telemetry/report-gate'
import type { FavoritesSyncReporter } from './create-favorites-store'

const SCOPE = 'fav-sync'
const REPORT_INTERVAL_MS = 30 * 60_000

const mayReport = createReportGate(REPORT_INTERVAL_MS)

function reportFavoritesTransientFailure(error: unknown, fields: TransientFailureFields): void {
  const { kind, status, consecutiveFailures: failures, pendingCount } = fields
  // Failures are told apart by kind and status: a server error 503 gives "transient:server:503",
  // and a network error without a status gives "transient:network:network".
  const fingerprint = ['transient', kind, String(status ?? kind)]
  if (!mayReport(fingerprint.join(':'))) return
  const extra = { kind, ...(status !== undefined && { status }), failures, pendingCount }
  reportRendererError(error, 'http', { level: 'warning', scope: SCOPE, fingerprint, extra })
}

export function createFavoritesSyncReporter(): FavoritesSyncReporter {
  const streak = createBackgroundSyncReporter({ scope: SCOPE, onReport: reportFavoritesTransientFailure })
  return {
    ...streak,
    recordFailure(error, pendingCount) {
      const { type: kind, statusCode: status } = classifyRequestError(error)
      // Other errors are told apart by their text, so two different messages do not hold each
      // other back.
      if (kind === 'network' || kind === 'server') streak.recordTransientFailure(error, { kind, status, pendingCount })
      else if (mayReport(String(error))) reportActionFailure(error, SCOPE, { pendingCount })
    },
  }
}
