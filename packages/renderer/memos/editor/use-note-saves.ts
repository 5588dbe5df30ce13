import { useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import type { DraftGate } from '#renderer/data/drafts/draft-note-controller'
import { withOpenNote } from '#renderer/data/drafts/note-lock'
import type { Note } from '#renderer/data/notes/model/note'
import { subscribeAccount } from '#renderer/foundation/session/session'
import { createDeferred } from '#shared/async/deferred'
import type { MemoSaves } from './memo-saves'
import { readNoteText } from './note-persistence'
import { createNoteSaves, resumeDrafts } from './note-saves'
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
    const write: DraftGate['write'] = (save) => gate.write(() => withOpenNote(noteId, save))
    const created = createNoteSaves({ client, token, noteId, gate: { ...gate, write } }, note)
    if (isEditable) resumeDrafts(created, token, noteId, note)
    return created
  })

  // After a sign-in the account, and with it the key of its drafts, can arrive later than the note.
  const onAccountChange = useEffectEvent(() => isEditable && resumeDrafts(saves, token, noteId, note))
  useEffect(() => subscribeAccount(onAccountChange), [])

  useEffect(() => {
    const closed = createDeferred<void>()
    void withOpenNote(noteId, () => closed.promise)
    return () => closed.resolve()
  }, [noteId])

  useRunningSaves(saves, readServerValue)
  return saves
}
