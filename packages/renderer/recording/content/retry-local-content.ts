import { recordingContentRetryFailed } from '#renderer/messages/recording-finish'
import { toastApi } from '#renderer/ui/toast-api'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { getRecordingFaultReporter } from '../engine/faults/fault-reporter'

/** Writes the recording's content again after a failed write. Never rejects. */
export async function retryLocalContent(
  recording: LocalRecordingHandle,
  { notifyOnError = false } = {},
): Promise<void> {
  const reporter = getRecordingFaultReporter()
  const origin = reporter?.captureOrigin({ recordingId: recording.id }, recording.owner)
  try {
    await recording.flushContent()
  } catch (error) {
    const reported = recording.getSnapshot().failureFault
    if (reported) reporter?.breadcrumb('local-content-retry-blocked', { traceId: reported.traceId })
    else reporter?.report(error, { origin, scope: 'local:content-retry', fingerprint: ['storage', 'content-retry'] })
    if (notifyOnError) toastApi.error(recordingContentRetryFailed())
  }
}
