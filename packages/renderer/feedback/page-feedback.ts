/*
 * Connects the report sessions to the real page, platform, storage and telemetry. The single
 * pageFeedback instance is shared by the host, the menu item and the preview, so they all see the
 * same open session. The page is read when a form opens, while the compiler is imported only when
 * a report is previewed, exported or sent.
 */
import { z } from 'zod'
import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { readSessionAccount } from '#renderer/foundation/session/session'
import { createStoredSetting } from '#renderer/foundation/stored-setting'
import { getRecentRendererFaults } from '#renderer/foundation/telemetry/renderer-reporter'
import { submitDiagnosticFeedback } from '#renderer/foundation/telemetry/submit-diagnostic-feedback'
import { downloadUrlToFile, saveBlob } from '#renderer/markdown/file-urls/download-url-to-file'
import { feedbackSent, feedbackSubmitFailed } from '#renderer/messages/feedback'
import { toastApi } from '#renderer/ui/toast-api'
import { sanitizeDiagnosticNavigationUrl } from '#shared/diagnostic-feedback/navigation-url'
import { collectDiagnosticProbes } from '#shared/diagnostic-feedback/probe-registry'
import { createFeedbackSessions, NO_UNSENT_NOTE, type PageMoment } from './feedback-sessions'
import { createModuleLoader } from './load-compiler'

/**
 * When this runs out, the load counts as failed: sending goes on with the fallback payload, while
 * export and preview fail.
 */
const COMPILER_TIMEOUT_MS = 5000

function readMoment(): PageMoment {
  const { target, os, osVersion, version, releaseChannel, backendCell } = getPlatform().env
  // An account id such as "uid-42" becomes "42", and without an account the uid is null. Notes are
  // matched to their writer by this value.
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

const unsentNoteSchema = z.object({ uid: z.string().nullable(), note: z.string() })

/** Asks where to save the archive. Where the browser has no such dialog, or refuses it, it goes to the downloads. */
async function saveArchive(archive: Uint8Array<ArrayBuffer>, fileName: string): Promise<boolean> {
  const blob = new Blob([archive], { type: 'application/zip' })
  const url = URL.createObjectURL(blob)
  try {
    await downloadUrlToFile(url, fileName)
  } catch (error) {
    // An abort means the user cancelled, so nothing is saved and the session shows no notice. Any
    // other error leads to the plain download, which counts as saved.
    if (isAbortError(error)) return false
    saveBlob(blob, fileName)
  } finally {
    // Runs on the cancel path too. The fallback is handed the blob itself, so it does not depend
    // on this URL.
    URL.revokeObjectURL(url)
  }
  return true
}

/** The problem reports of this page. */
export const pageFeedback = createFeedbackSessions({
  unsent: createStoredSetting({
    key: 'tessaloom.unsent-report',
    // A stored value of another shape gives undefined here instead of throwing.
    parse: (stored) => unsentNoteSchema.safeParse(stored).data,
    fallback: NO_UNSENT_NOTE,
  }),
  nowMs: Date.now,
  readMoment,
  collectProbes: collectDiagnosticProbes,
  // The platform is looked up at each call, not when this module loads.
  collectDesktopDiagnostics: () => getPlatform().diagnostics.collectDesktopDiagnostics(),
  loadCompiler: createModuleLoader(() => import('./payload-compiler'), COMPILER_TIMEOUT_MS),
  submit: submitDiagnosticFeedback,
  saveFile: saveArchive,
  // Called only for a report whose form is gone and not replaced, so a toast is the one place left
  // to tell the user.
  onOutcome: (isSent) => (isSent ? toastApi.success(feedbackSent()) : toastApi.error(feedbackSubmitFailed())),
})
