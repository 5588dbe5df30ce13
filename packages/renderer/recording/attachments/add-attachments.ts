import { recordingAttachmentLimit } from '#renderer/messages/recording-finish'
import { uploadTypeNotAccepted } from '#renderer/messages/uploads'
import { uploadRules } from '#renderer/notes/repository/upload-rules'
import { toastApi } from '#renderer/ui/toast-api'
import { MAX_ATTACHMENTS } from '#shared/note-domain/limits'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import type { LocalRecordingSnapshot } from '../engine/custody/snapshot'

export function isAtAttachmentLimit({ content }: LocalRecordingSnapshot): boolean {
  return content.assets.length >= MAX_ATTACHMENTS
}

/** A file that the backend is known to refuse is turned away now, before it can hold up the note. */
export function addAttachments(recording: LocalRecordingHandle, files: readonly File[]): void {
  for (const file of files) {
    if (isAtAttachmentLimit(recording.getSnapshot())) {
      toastApi.error(recordingAttachmentLimit({ count: MAX_ATTACHMENTS }))
      return
    }
    const refusal = uploadRules.validate(file, uploadRules.cached())
    if (refusal !== null || recording.addAsset(file, { kind: 'attachment' }) === null) {
      toastApi.error(refusal ?? uploadTypeNotAccepted({ name: file.name }))
    }
  }
}
