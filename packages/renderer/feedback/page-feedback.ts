import { getPlatform } from '#renderer/foundation/platform/platform'
import { readSessionAccount } from '#renderer/foundation/session/session'
import { getRecentRendererFaults } from '#renderer/foundation/telemetry/renderer-reporter'
import { submitDiagnosticFeedback } from '#renderer/foundation/telemetry/submit-diagnostic-feedback'
import { feedbackSent, feedbackSubmitFailed } from '#renderer/messages/feedback'
import { saveBlob } from '#renderer/notes/repository/download-url-to-file'
import { toastApi } from '#renderer/ui/toast-api'
import { sanitizeDiagnosticNavigationUrl } from '#shared/diagnostic-feedback/navigation-url'
import { collectDiagnosticProbes } from '#shared/diagnostic-feedback/probe-registry'
import { createFeedbackSessions, type PageMoment } from './feedback-sessions'
import { createModuleLoader } from './load-compiler'

const COMPILER_TIMEOUT_MS = 5000

function readMoment(): PageMoment {
  const { target, os, osVersion, version, releaseChannel, backendCell } = getPlatform().env
  return {
    uid: readSessionAccount().accountId?.replace(/^uid-/, '') ?? null,
    route: sanitizeDiagnosticNavigationUrl(location.pathname),
    faults: getRecentRendererFaults(),
    runtimeMeta: {
      platform: target,
      appVersion: version,
      channel: releaseChannel,
      backendEnv: backendCell?.backendEnv,
      environment: location.protocol === 'http:' ? 'development' : 'production',
      os: osVersion === undefined ? os : `${os} ${osVersion}`,
    },
  }
}

/** The problem reports of this page. */
export const pageFeedback = createFeedbackSessions({
  nowMs: Date.now,
  readMoment,
  collectProbes: collectDiagnosticProbes,
  collectDesktopDiagnostics: () => getPlatform().diagnostics.collectDesktopDiagnostics(),
  loadCompiler: createModuleLoader(() => import('./payload-compiler'), COMPILER_TIMEOUT_MS),
  submit: submitDiagnosticFeedback,
  saveFile: (archive, fileName) => saveBlob(new Blob([archive], { type: 'application/zip' }), fileName),
  onOutcome: (isSent) => (isSent ? toastApi.success(feedbackSent()) : toastApi.error(feedbackSubmitFailed())),
})
