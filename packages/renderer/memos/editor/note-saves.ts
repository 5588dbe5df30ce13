import { createNoteDraftStore } from '#renderer/data/drafts/note-draft-store'
import { draftContextOf } from '#renderer/data/drafts/page-drafts'
import { listNoteDrafts } from '#renderer/data/drafts/stored-drafts'
import type { Note } from '#renderer/data/notes/model/note'
import { noteKeys } from '#renderer/data/notes/note-keys'
import { createMemoSaveController } from './memo-save-controller'
import { createMemoSaves, type MemoSaves } from './memo-saves'
import { createNotePersistence, NOTE_TITLE_ID, type NoteWriteContext, readNoteText } from './note-persistence'

/** The saves of one note's title, content and memos, through their drafts to the backend. */
export function createNoteSaves(context: NoteWriteContext, note: Note): MemoSaves {
  const { token, noteId } = context
  const saves: MemoSaves = createMemoSaves(
    {
      createController(memoId, memo) {
        const persistence = createNotePersistence(context, memoId)
        // Better a newer text now than a conflict once something has been typed.
        if (memoId !== NOTE_TITLE_ID && !memo.isNew && !persistence.isCopyCurrent())
          void context.client.invalidateQueries({ queryKey: noteKeys.detail(noteId, token) })
        return createMemoSaveController({
          drafts: createNoteDraftStore(draftContextOf(token), { noteId, memoId, ...memo }),
          isTitle: memoId === NOTE_TITLE_ID,
          persistence: {
            ...persistence,
            async inTurn(isNew, save) {
              if (isNew) await saves.flushNewBefore(memoId)
              await persistence.inTurn(isNew, save)
            },
          },
        })
      },
    },
    (id) => readNoteText(note, id),
  )
  return saves
}

/** Opens the stored drafts. Those that have no place in the note are listed as leftovers instead. */
export function resumeDrafts(saves: MemoSaves, token: string, noteId: string, note: Note): void {
  saves.open(NOTE_TITLE_ID)
  for (const { memoId, isNew, blocked } of listNoteDrafts(draftContextOf(token), noteId)) {
    if ((isNew && !blocked) || note.timeline.some(({ id }) => id === memoId)) saves.open(memoId)
  }
}
