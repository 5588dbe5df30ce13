/*
 * Builds the query options through which screens read one note, the paged note list, the paged
 * keyword search and the tags. The token goes into each key as well as into each request. Reads
 * are mostly one-way, but a detail read also compares itself with the cached lists and has them
 * refreshed when they disagree. The list query goes through a page reader that may answer from the
 * cache instead of the backend, and it persists a reduced copy of itself.
 */
import { type InfiniteData, infiniteQueryOptions, type Query, queryOptions } from '@tanstack/react-query'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { NOTE_SORT_MODE } from '#shared/backend-api/notes'
import type { Note } from './model/note'
import { fetchNoteDetail, fetchNoteKeywordSearch, fetchNoteList, fetchNoteTags } from './note-fetches'
import { type NoteKeywordRequest, type NoteListRequest, noteKeys } from './note-keys'
import { findListRecords, type NoteListPage, refreshNoteLists } from './note-list-cache'
import { createPageReader } from './note-list-window'
import { noteRefetchInterval } from './note-polling'
import { LIST_CACHE_TIMES, toPageNumber } from './paging'

export type NoteListParams = Partial<NoteListRequest>

export function noteDetailQuery(noteId: string, token: string) {
  const queryKey = noteKeys.detail(noteId, token)
  const options = queryOptions({
    queryKey,
    async queryFn(context) {
      const note = await fetchNoteDetail(noteId, token, withQueryFetchReporting(context))
      const { title, state } = note.meta
      // With no cached record of this note the check is false and no list is refreshed. A null
      // state in the detail is not compared, so only a changed title counts then.
      const isListOutdated = findListRecords(context.client, token, noteId).some(
        (record) => record.title !== title || (state !== null && record.state !== state),
      )
      // This is not awaited, so the note does not wait for the lists.
      if (isListOutdated) refreshNoteLists(context.client, token)
      return note
    },
    staleTime: 15_000,
  })
  return Object.assign(options, {
    // Always a function, so that a caller with a schedule of its own can fall back to it.
    refetchInterval: (query: Query<Note, Error, Note, typeof queryKey>) =>
      noteRefetchInterval(query.state.data, Date.now()),
  })
}

export function noteListInfiniteQuery(params: NoteListParams, token: string) {
  // The sort mode is filled in before the key is built, so leaving it out and asking for `edited`
  // share one cache entry. The page is fixed at 1 here because all pages live under one key; the
  // real number replaces it for each fetch.
  const request = { ...params, page: 1, sortMode: params.sortMode ?? NOTE_SORT_MODE.edited }
  const queryKey = noteKeys.list(request, token)
  // The reader remembers the page count of its last fetch and stamps it on the pages it skips.
  // Page 1 is never skipped, so a refresh sets the count before it is used.
  const readPage = createPageReader(queryKey)
  return infiniteQueryOptions({
    queryKey,
    queryFn(context): Promise<NoteListPage> {
      const page = toPageNumber(context.pageParam)
      return readPage(context.client, page, () =>
        fetchNoteList({ ...request, page }, token, withQueryFetchReporting(context, { allowNonGet: true })),
      )
    },
    initialPageParam: 1,
    // The library also follows this during a refresh. If the count falls from 10 to 4, page 4
    // yields undefined and the refresh ends there, dropping the later pages.
    getNextPageParam: ({ current, pages }) => (current < pages ? current + 1 : undefined),
    ...LIST_CACHE_TIMES,
    meta: { persist: toPersistedList },
  })
}

export function noteKeywordSearchInfiniteQuery(params: Omit<NoteKeywordRequest, 'page'>, token: string) {
  const request = { ...params, page: 1 }
  return infiniteQueryOptions({
    queryKey: noteKeys.keyword(request, token),
    queryFn: (context) =>
      fetchNoteKeywordSearch(
        { ...request, page: toPageNumber(context.pageParam) },
        token,
        withQueryFetchReporting(context, { allowNonGet: true }),
      ),
    initialPageParam: 1,
    // Computed from the total, as this reads no page count: with size 20 and total 45, page 2
    // covers 40 and asks for page 3, which covers 60 and ends the list.
    getNextPageParam: ({ current, size, total }) => (current * size < total ? current + 1 : undefined),
    enabled: token !== '' && params.keyword.trim() !== '',
    staleTime: 30_000,
  })
}

export function noteTagsQuery(token: string) {
  return queryOptions({
    queryKey: noteKeys.tags(token),
    queryFn: (context) => fetchNoteTags(token, withQueryFetchReporting(context)),
    enabled: token !== '',
    ...LIST_CACHE_TIMES,
    meta: { persist: true },
  })
}

/** The first page only. Signed URLs are blanked, not dropped, so that cards keep their height until the refresh. */
function toPersistedList({ pages, pageParams }: InfiniteData<NoteListPage>): InfiniteData<NoteListPage> {
  // Both arrays are cut to the same length because the library pairs them by index. The records
  // are copied, so the list in memory keeps its content and URLs.
  return {
    pageParams: pageParams.slice(0, 1),
    pages: pages.slice(0, 1).map((page) => ({
      ...page,
      records: page.records.map((record) => ({ ...record, content: '', coverUrls: record.coverUrls.map(() => '') })),
    })),
  }
}
