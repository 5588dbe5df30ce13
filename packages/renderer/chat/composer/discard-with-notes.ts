import { draftContextOf } from '#renderer/data/drafts/page-drafts'
import { isNoteUnsent } from '#renderer/data/drafts/unsent-notes'
import { isNoteDeleted } from '#renderer/data/notes/note-fetches'
import type { PermanentDeletion } from '#renderer/data/notes/permanent-deletions'
import { currentAccessToken } from '#renderer/foundation/session/session'
import { chatKeyOf } from '../engine/conversation-state'
import { listNotesWithDraft } from './chat-drafts'
import { discardWritten } from './question-outbox'

/** What was written beside a note, but not sent, goes with it when it is deleted for good. */
export async function discardWithNotes(
  deletion: PermanentDeletion,
  token = currentAccessToken(),
  context = draftContextOf(token),
): Promise<void> {
  for (const noteId of listNotesWithDraft(context)) {
    // One that the backend does not have yet is not deleted.
    if (isNoteUnsent(context, noteId) || !(await isNoteDeleted(deletion, noteId, token))) continue
    discardWritten(context, chatKeyOf({ noteId }, undefined))
  }
}
