import { shouldOfferAppDownload } from '#renderer/foundation/browser/app-download'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { resolveMicrophoneGate } from '#renderer/foundation/browser/microphone'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { recordingAccessFailed } from '#renderer/messages/recording-status'
import { recordingAccess } from '#renderer/permission/permission-client'
import { toastApi } from '#renderer/ui/toast-api'
import { recordingSourceStore } from '../engine/source-store'

/** Whether the permissions are being asked for on behalf of a recording. No recording starts meanwhile. */
export const accessVisible = createExternalStore(false)

export function syncStartGate(): void {
  const gate = resolveMicrophoneGate({ accessVisible: accessVisible.get(), guidanceVisible: shouldOfferAppDownload() })
  recordingSourceStore.getSnapshot()?.host.dispatch({ type: 'set-start-gate', gate })
}

/** Opens the permission window, or brings it to the front. In a browser the access gate shows a dialog instead. */
export function showRecordingAccess(): void {
  // Where another application is recommended, no permission would help.
  if (shouldOfferAppDownload()) return
  accessVisible.set(true)
  syncStartGate()
  recordingAccess.open().catch((error: unknown) => {
    closeRecordingAccess()
    toastApi.error(recordingAccessFailed())
    reportRendererError(error, 'recording', { scope: 'permission-entry:open' })
  })
}

export function closeRecordingAccess(): void {
  accessVisible.set(false)
  syncStartGate()
}
