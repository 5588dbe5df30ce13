import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useRouterState } from '@tanstack/react-router'
import { useEffect, useState } from 'react'
import { noteDetailQuery } from '#renderer/data/notes/note-queries'
import { syncTrigger } from '#renderer/data/sync/sync-trigger'
import { createNoteActions } from '../boards/actions/note-actions'
import { RemoveNotesDialog, type RemoveRequest } from '../boards/actions/remove-notes-dialog'
import { canonicalizeNoteTrashSearch } from '../boards/boards-search'
import { SavedNote } from './saved-note'
import { initialFocusOf, type NoteRouteProps, useNoteNavigation } from './use-note-navigation'

export function SavedNotePage({ search, ...props }: NoteRouteProps) {
  const { token, noteId } = props
  const client = useQueryClient()
  const navigation = useNoteNavigation(noteId)
  const [removal, setRemoval] = useState<RemoveRequest | null>(null)
  const { data: isTrashed } = useQuery({ ...noteDetailQuery(noteId, token), select: ({ meta }) => meta.isTrashed })
  const isSettled = useRouterState({ select: ({ status }) => status === 'idle' }) && removal === null

  useEffect(() => {
    const verdict = canonicalizeNoteTrashSearch(search, isTrashed)
    if (isSettled && verdict.kind === 'change') navigation.replaceSearch(verdict.search)
  }, [search, isTrashed, isSettled, navigation])

  function onRemoved(): void {
    syncTrigger.trigger({ forcePull: true })
    navigation.leaveTrashedNote(search)
  }

  return (
    <>
      <SavedNote
        {...props}
        enableAiPanel={!search.deleted}
        initialFocus={initialFocusOf(search)}
        onDelete={(title) => setRemoval({ noteIds: [noteId], title, isForGood: false, onRemoved })}
      />
      <RemoveNotesDialog
        request={removal}
        actions={createNoteActions(client, token)}
        onClose={() => setRemoval(null)}
      />
    </>
  )
}
