import type { InfiniteData, Query, QueryClient, QueryFilters } from '@tanstack/react-query'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import type { CallReply } from '#shared/backend-api/call'
import type { listNotes, NoteRecord } from '#shared/backend-api/notes'
import { type NoteListRequest, noteKeys } from './note-keys'

export interface NoteListPage extends CallReply<typeof listNotes> {
  /** The last refresh passed over this page, because it was far from the screen. */
  readonly isOutdated?: boolean
}

type CachedList = NoteListPage | InfiniteData<NoteListPage>

/** The lists whose refresh is running; `isDirty` asks for one more round. */
const refreshes = new WeakMap<Query, { isDirty: boolean }>()

function listsOf(token: string): QueryFilters {
  const digest = accessTokenDigest(token)
  return { queryKey: noteKeys.lists, predicate: ({ queryKey }) => queryKey[3] === digest }
}

/** Marks the account's lists stale and refetches those on screen. A burst of calls costs one more refetch at most. */
export function refreshNoteLists(client: QueryClient, token: string): void {
  void client.invalidateQueries({ ...listsOf(token), refetchType: 'none' })
  for (const query of client.getQueryCache().findAll({ ...listsOf(token), type: 'active' })) {
    const running = refreshes.get(query)
    if (running === undefined) void refreshWhileDirty(client, query)
    else running.isDirty = true
  }
}

async function refreshWhileDirty(client: QueryClient, query: Query): Promise<void> {
  const refresh = { isDirty: true }
  refreshes.set(query, refresh)
  try {
    while (refresh.isDirty) {
      // The query reports its own failures.
      if (query.state.fetchStatus !== 'idle') await query.promise?.catch(() => {})
      if (client.getQueryCache().get(query.queryHash) !== query) return
      if (!query.isActive()) return query.invalidate()
      // Somebody else started a fetch meanwhile, such as that of the next page; joining it would refresh nothing.
      if (query.state.fetchStatus === 'fetching') continue
      refresh.isDirty = false
      await client.refetchQueries({ queryKey: query.queryKey, exact: true, type: 'active' }, { cancelRefetch: false })
    }
  } finally {
    refreshes.delete(query)
  }
}

/** Every cached record of a note, one for each list that shows it. */
export function findListRecords(client: QueryClient, token: string, noteId: string): NoteRecord[] {
  return client
    .getQueriesData<CachedList>(listsOf(token))
    .flatMap(([, list]) => (list === undefined ? [] : pagesOf(list)))
    .flatMap(({ records }) => records.filter(({ id }) => id === noteId))
}

/** Shows an edit in every cached list at once. */
export function applyNoteEdit(client: QueryClient, token: string, noteIds: string[], edit: Partial<NoteRecord>): void {
  updateLists(client, token, noteIds, (record, { unfiled }) => {
    const edited = { ...record, ...edit }
    return unfiled && edited.parentId !== null ? [] : [edited]
  })
}

/** The notes leave the lists that they no longer belong to; the refresh brings them into the others. */
export function applyNotesTrashed(client: QueryClient, token: string, noteIds: string[], isTrashed: boolean): void {
  updateLists(client, token, noteIds, (record, { deleted = false }) => (deleted === isTrashed ? [record] : []))
}

export function applyNotesDeleted(client: QueryClient, token: string, noteIds: string[]): void {
  updateLists(client, token, noteIds, () => [])
}

/** Refreshes what shows the note's attachments. Resolves once the note itself has been read again. */
export function refreshAfterAttachmentChange(client: QueryClient, token: string, noteId: string): Promise<void> {
  refreshNoteLists(client, token)
  return client.invalidateQueries({ queryKey: noteKeys.detail(noteId, token) })
}

function updateLists(
  client: QueryClient,
  token: string,
  noteIds: string[],
  replace: (record: NoteRecord, request: NoteListRequest) => NoteRecord[],
): void {
  const ids = new Set(noteIds)
  for (const [queryKey, list] of client.getQueriesData<CachedList>(listsOf(token))) {
    if (list === undefined) continue
    const request = queryKey[2] as NoteListRequest
    const updatePage = (page: NoteListPage) =>
      page.records.some(({ id }) => ids.has(id))
        ? {
            ...page,
            records: page.records.flatMap((record) => (ids.has(record.id) ? replace(record, request) : record)),
          }
        : page
    // A fetch that began before the change would bring the old records back when it ends.
    void client.cancelQueries({ queryKey, exact: true })
    client.setQueryData(
      queryKey,
      'pageParams' in list ? { ...list, pages: list.pages.map(updatePage) } : updatePage(list),
    )
  }
  // Page borders have moved: without a refresh the next page would skip or repeat notes.
  refreshNoteLists(client, token)
}

function pagesOf(list: CachedList): NoteListPage[] {
  return 'pageParams' in list ? list.pages : [list]
}
