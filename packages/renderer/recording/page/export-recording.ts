import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { recordingExported, recordingExportFailed } from '#renderer/messages/recording'
import { recordingTitle } from '#renderer/messages/recording-status'
import { toastApi } from '#renderer/ui/toast-api'
import { toSafeFileName } from '#shared/files/safe-file-name'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { recordingNameOf } from './recording-name'

const exporting = new WeakSet<LocalRecordingHandle>()

/** Asks where to save the audio, and says how it went. */
export async function exportRecording(recording: LocalRecordingHandle): Promise<void> {
  if (exporting.has(recording)) return
  exporting.add(recording)
  try {
    const name = toSafeFileName(recordingNameOf(recording.getSnapshot()), recordingTitle())
    const { status } = await recording.exportAudioToDisk(`${name}.wav`)
    if (status === 'exported') toastApi.success(recordingExported())
  } catch (error) {
    reportActionFailure(error, 'recording-export')
    toastApi.error(recordingExportFailed())
  } finally {
    exporting.delete(recording)
  }
}
