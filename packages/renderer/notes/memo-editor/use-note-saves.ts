import { useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import { subscribeAccount } from '#renderer/foundation/session/session'
import type { DraftGate } from '../drafts/draft-note-controller'
import { createNoteDraftStore } from '../drafts/note-draft-store'
import { draftContextOf } from '../drafts/page-drafts'
import { listNoteDrafts } from '../drafts/stored-drafts'
import type { Note } from '../repository/model/note'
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
    if (isEditable) resumeDrafts(created, token, noteId, note)
    return created
  })

  // After a sign-in the account, and with it the key of its drafts, can arrive later than the note.
  const onAccountChange = useEffectEvent(() => isEditable && resumeDrafts(saves, token, noteId, note))
  useEffect(() => subscribeAccount(onAccountChange), [])

  useRunningSaves(saves, readServerValue)
  return saves
}

/** Drafts that have no place on the page are listed as leftovers instead. */
function resumeDrafts(saves: MemoSaves, token: string, noteId: string, note: Note): void {
  saves.open(NOTE_TITLE_ID)
  for (const { memoId, isNew, blocked } of listNoteDrafts(draftContextOf(token), noteId)) {
    if ((isNew && !blocked) || note.timeline.some(({ id }) => id === memoId)) saves.open(memoId)
  }
}
