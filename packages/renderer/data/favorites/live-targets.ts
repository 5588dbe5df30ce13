/*
 * Collects from the query cache what is already known about notes and chats, without fetching.
 * Both searches walk the cached answers from oldest to newest and fill a map by id, so a later
 * answer replaces an earlier one. For notes the fields are merged across lists and details; for
 * chats the latest entry is taken whole.
 */
import type { InfiniteData, QueryClient } from '@tanstack/react-query'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import type { SessionPage } from '#shared/backend-api/agent-sessions'
import { agentQueryKeys } from '../agent/agent-query-keys'
import type { Note } from '../notes/model/note'
import { recordingLengthOf } from '../notes/note-display-title'
import { noteKeys } from '../notes/note-keys'
import type { NoteListPage } from '../notes/note-list-cache'
import type { LiveChat, LiveNote } from './favorite-entries'

/** Oldest first, so that the latest answer has the last word. */
function findCached(client: QueryClient, queryKey: readonly unknown[]) {
  const queries = client.getQueryCache().findAll({ queryKey })
  // The maps below rely on this ascending order, since a later write wins.
  return queries.sort((a, b) => a.state.dataUpdatedAt - b.state.dataUpdatedAt)
}

/** What the account's cached lists and details say about the notes with these ids. */
export function findLiveNotes(client: QueryClient, token: string, ids: ReadonlySet<string>): Map<string, LiveNote> {
  const digest = accessTokenDigest(token)
  const notes = new Map<string, LiveNote>()

  for (const { queryKey, state } of findCached(client, noteKeys.all)) {
    const [, kind, noteId, account] = queryKey
    // The cache can hold answers of another account, whose key carries a different digest.
    if (account !== digest) continue
    // An outdated answer still has a usable title, but the note may have gone to the trash since.
    const add = (id: string, { isArchived, isTrashed, ...texts }: LiveNote) =>
      notes.set(id, { ...notes.get(id), ...texts, ...(!state.isInvalidated && { isArchived, isTrashed }) })

    if (kind === 'list') {
      // A query that has no data yet counts as one without pages.
      const pages = client.getQueryData<InfiniteData<NoteListPage>>(queryKey)?.pages ?? []
      for (const { records } of pages) for (const record of records) if (ids.has(record.id)) add(record.id, record)
    } else if (kind === 'detail' && typeof noteId === 'string' && ids.has(noteId)) {
      const note = client.getQueryData<Note>(queryKey)
      if (note === undefined) continue
      const { title, summary, type, isTrashed } = note.meta
      const earlier = notes.get(noteId)
      // Empty text falls through to the first memo and then to what an older answer had, so a
      // detail without content does not wipe out the preview from a list.
      const content = note.content || note.memos[0]?.content || earlier?.content
      const audioDuration = recordingLengthOf(note) ?? earlier?.audioDuration
      // A detail does not say whether the note is archived, so the earlier value is passed on;
      // otherwise undefined would overwrite it.
      add(noteId, { title, summary, type, content, audioDuration, isTrashed, isArchived: earlier?.isArchived })
    }
  }
  return notes
}

/** Every chat of the cached lists. */
export function findLiveChats(client: QueryClient): Map<string, LiveChat> {
  const chats = new Map<string, LiveChat>()
  for (const { queryKey } of findCached(client, agentQueryKeys.sessionsRoot())) {
    const pages = client.getQueryData<InfiniteData<SessionPage>>(queryKey)?.pages ?? []
    // The pinned chats may be absent from a page, which then counts as having none.
    for (const { id, title, isDeleted, noteId } of pages.flatMap(({ pinned = [], items }) => [...pinned, ...items])) {
      // A chat belongs to a note if it names one or if it came from a list whose key has "note" in
      // third place.
      chats.set(id, { title, isDeleted, belongsToNote: Boolean(noteId) || queryKey[2] === 'note' })
    }
  }
  return chats
}
