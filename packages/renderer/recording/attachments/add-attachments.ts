import { uploadRules } from '#renderer/data/notes/upload-rules'
import { recordingAttachmentLimit, recordingAttachmentUnreadable } from '#renderer/messages/recording-finish'
import { uploadTypeNotAccepted } from '#renderer/messages/uploads'
import { toastApi } from '#renderer/ui/toast-api'
import { MAX_ATTACHMENTS } from '#shared/note-domain/limits'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import type { LocalRecordingSnapshot } from '../engine/custody/snapshot'

export function isAtAttachmentLimit({ content }: LocalRecordingSnapshot): boolean {
  return content.assets.length >= MAX_ATTACHMENTS
}

/**
 * A file that the backend is known to refuse is turned away now, before it can hold up the note.
 * So is one that cannot be read: it would stop the recording while it is being stored.
 */
export async function addAttachments(recording: LocalRecordingHandle, files: readonly File[]): Promise<void> {
  for (const file of files) {
    if (isAtAttachmentLimit(recording.getSnapshot())) {
      toastApi.error(recordingAttachmentLimit({ count: MAX_ATTACHMENTS }))
      return
    }
    const refusal = uploadRules.validate(file, uploadRules.cached())
    if (refusal !== null) toastApi.error(refusal)
    else if (!(await isReadable(file))) toastApi.error(recordingAttachmentUnreadable({ name: file.name }))
    else if (recording.addAsset(file, { kind: 'attachment' }) === null) {
      toastApi.error(uploadTypeNotAccepted({ name: file.name }))
    }
  }
}

async function isReadable(file: File): Promise<boolean> {
  const reader = file.stream().getReader()
  try {
    await reader.read()
    await reader.cancel()
    return true
  } catch {
    return false
  }
}
