import type { QueryClient } from '@tanstack/react-query'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import type { Note } from '../notes/model/note'
import { noteKeys } from '../notes/note-keys'
import { applyNotesTrashed, refreshNoteLists } from '../notes/note-list-cache'
import { noteWriteSource } from '../notes/note-writes'
import { buildDraftNote } from './build-draft-note'
import { createDraftNote, trashDraftNote } from './draft-note-backend'
import { createDraftNoteController } from './draft-note-controller'
import { draftContextOf } from './page-drafts'
import { listNoteDrafts } from './stored-drafts'
import { unmarkNoteUnsent } from './unsent-notes'

const createdIds = new Set<string>()

/** The history may still hold the draft address of a note that was created while its page was being left. */
export function wasCreatedHere(noteId: string): boolean {
  return createdIds.has(noteId)
}

export function openDraftNote(client: QueryClient, token: string, noteId: string, onCreated?: () => void) {
  const context = draftContextOf(token)
  const fields = { source: noteWriteSource(), createdAt: new Date().toISOString() }
  // Drafts from an earlier visit mean that a create may have been sent then.
  let mayExist = listNoteDrafts(context, noteId).length > 0

  const controller = createDraftNoteController({
    draftId: noteId,
    createNote(_, seed) {
      const isRepeat = mayExist
      mayExist = true
      return createDraftNote(token, { noteId, title: seed?.title, isRepeat })
    },
    onPersisted(seed) {
      createdIds.add(noteId)
      const created = buildDraftNote({ ...fields, title: seed?.title ?? '' })
      client.setQueryData<Note>(noteKeys.detail(noteId, token), (cached) => cached ?? created)
    },
    onCreated() {
      refreshNoteLists(client, token)
      unmarkNoteUnsent(context, noteId)
      onCreated?.()
    },
    onMismatch: (ids) =>
      reportRendererError(new Error('Draft note id mismatch'), 'unknown', { scope: 'draft-note', extra: ids }),
  })

  async function remove(): Promise<void> {
    await controller.remove(async (persistence) => {
      const known = persistence === 'local' && mayExist ? 'unconfirmed' : persistence
      if (await trashDraftNote(token, noteId, known)) applyNotesTrashed(client, token, [noteId], true)
    })
    unmarkNoteUnsent(context, noteId)
    void client.invalidateQueries({ queryKey: noteKeys.detail(noteId, token), refetchType: 'none' })
  }

  return { controller, remove, blankNote: buildDraftNote({ ...fields, title: '' }) }
}
