import type { NoteAudio } from '#renderer/data/notes/model/note'
import { currentAccessToken } from '#renderer/foundation/session/session'
import { resolveAccountFileUrl } from '#renderer/markdown/file-urls/account-file-urls'

/** A newly signed URL. The audio's own is returned when none can be had: it may still be valid. */
export function renewAudioUrl({ id, deleteHandle, fileUrl }: NoteAudio): Promise<string> {
  return resolveAccountFileUrl(currentAccessToken(), deleteHandle?.fileId ?? id, undefined, true).catch(() => fileUrl)
}
