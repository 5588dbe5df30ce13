import { useQueryClient } from '@tanstack/react-query'
import { useCallback, useState } from 'react'
import type { DraftGate } from '../drafts/draft-note-controller'
import { createNoteDraftStore } from '../drafts/note-draft-store'
import { draftContextOf } from '../drafts/page-drafts'
import { listNoteDrafts } from '../drafts/stored-drafts'
import { NOTE_CONTENT_ENTRY_ID, type Note } from '../repository/model/note'
import { createMemoSaveController } from './memo-save-controller'
import { createMemoSaves, type MemoSaves } from './memo-saves'
import { createNotePersistence, NOTE_TITLE_ID, readNoteText } from './note-persistence'
import { useRunningSaves } from './use-memo-saves'

interface NoteSavesOptions {
  readonly token: string
  readonly noteId: string
  readonly note: Note
  readonly gate: DraftGate
  readonly isEditable: boolean
}

/** The saves of one note, with its stored drafts resumed. Only `note` may change while the caller is mounted. */
export function useNoteSaves({ token, noteId, note, gate, isEditable }: NoteSavesOptions): MemoSaves {
  const client = useQueryClient()
  const readServerValue = useCallback((id: string) => readNoteText(note, id), [note])

  const [saves] = useState(() => {
    const context = draftContextOf(token)
    const created = createMemoSaves(
      {
        createController: (memoId, memo) =>
          createMemoSaveController({
            drafts: createNoteDraftStore(context, { noteId, memoId, ...memo }),
            persistence: createNotePersistence({ client, token, noteId, gate }, memoId),
          }),
      },
      readServerValue,
    )
    if (!isEditable) return created

    created.open(NOTE_TITLE_ID)
    const isShown = (id: string) => note.timeline.some((entry) => entry.id === id)
    for (const { memoId, isNew, blocked } of listNoteDrafts(context, noteId)) {
      // The others are listed as leftovers.
      if (isShown(memoId) || (isNew && !blocked && memoId !== NOTE_CONTENT_ENTRY_ID)) created.open(memoId)
    }
    return created
  })

  useRunningSaves(saves, readServerValue)
  return saves
}
