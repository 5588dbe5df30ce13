import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { createChatChangeApplier } from '#renderer/chat/sessions/apply-chat-change'
import { noteKeys } from '#renderer/data/notes/note-keys'
import { refreshNoteLists } from '#renderer/data/notes/note-list-cache'
import { type ContentChangeListener, subscribeContentChanges } from '#renderer/data/sync/content-changes'

/** Applies changes that other windows made to notes and chats to this window's queries. Mount it once per signed-in window. */
export function ContentWindowChangeSync({ token }: { token: string }) {
  const client = useQueryClient()
  useEffect(() => subscribeContentChanges(createNoteChangeApplier(client, token)), [client, token])
  useEffect(() => subscribeContentChanges(createChatChangeApplier(client)), [client])
  return null
}

function createNoteChangeApplier(client: QueryClient, token: string): ContentChangeListener {
  return ({ target, type }, local) => {
    const confirmedNote = type === 'updated' ? local?.confirmedNote : undefined
    // After any other local change this window has already updated its cache.
    if (target.kind !== 'note' || (local !== null && confirmedNote === undefined && !local.invalidateLocal)) return

    const queryKey = noteKeys.detail(target.id, local?.token ?? token)
    if (confirmedNote !== undefined || type === 'deleted') void client.cancelQueries({ queryKey })
    else void client.invalidateQueries({ queryKey })
    if (confirmedNote !== undefined) client.setQueryData(queryKey, confirmedNote)

    if (local === null) refreshNoteLists(client, token)
    else void client.invalidateQueries({ queryKey: noteKeys.lists, refetchType: 'none' })
  }
}
