import type { FilePreviewActions } from '#renderer/attachments/preview/use-file-preview'
import type { Note } from '#renderer/data/notes/model/note'

/** What the pieces that other features add to a note's page are given. */
export interface NoteSlotProps {
  readonly token: string
  readonly noteId: string
  readonly note: Note
  readonly readOnly: boolean
  readonly preview: FilePreviewActions
}
