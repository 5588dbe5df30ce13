import { type UseInfiniteQueryResult, useInfiniteQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback, useMemo } from 'react'
import type { NoteListPage } from '#renderer/data/notes/note-list-cache'
import { setShownPages } from '#renderer/data/notes/note-list-window'
import { noteListInfiniteQuery } from '#renderer/data/notes/note-queries'
import { useStore } from '#renderer/foundation/browser/use-store'
import { NOTE_SORT_MODE, type NoteRecord, type NoteSortMode } from '#shared/backend-api/notes'
import { boardsSortMode } from './boards-preferences'
import type { NoteListSearch } from './boards-search'
import { type Pagination, useQueryPagination } from './grid/use-pagination'

export interface BoardsListData {
  readonly query: UseInfiniteQueryResult
  readonly records: readonly NoteRecord[]
  readonly sortMode: NoteSortMode
  readonly pagination: Pagination
  /** Takes the ids of the rendered notes, so that these are kept up to date. */
  readonly onShow: (noteIds: readonly string[]) => void
  /** Names the list and its account, by the token's digest. */
  readonly listScopeKey: string
}

export function useBoardsListData(search: NoteListSearch, token: string): BoardsListData {
  const storedSortMode = useStore(boardsSortMode)
  const sortMode = Object.values(NOTE_SORT_MODE).find((mode) => mode === storedSortMode) ?? NOTE_SORT_MODE.edited
  const options = useMemo(() => noteListInfiniteQuery({ ...search, sortMode }, token), [search, sortMode, token])
  const query = useInfiniteQuery(options)
  const pages = query.data?.pages
  const { records, pageOfNote } = useMemo(() => joinPages(pages ?? [], !search.deleted), [pages, search.deleted])
  const pagination = useQueryPagination(options.queryKey, query)

  const client = useQueryClient()
  const { isFetching, isRefetchError, refetch } = query
  const onShow = useCallback(
    (noteIds: readonly string[]) => {
      const shown = [...new Set(noteIds.flatMap((id) => pageOfNote.get(id) ?? []))]
      if (shown.length === 0) return
      const numbers = shown.map(({ current }) => current)
      setShownPages(client, options.queryKey, numbers)
      if (!isFetching && !isRefetchError && shown.some((page) => page.isOutdated))
        void refetch({ cancelRefetch: false })
    },
    [client, options, pageOfNote, isFetching, isRefetchError, refetch],
  )
  return { query, records, sortMode, pagination, onShow, listScopeKey: JSON.stringify(options.queryKey) }
}

/** A note that moved while the pages were read can be on two of them. A new pin shows before the refresh has ended. */
function joinPages(pages: readonly NoteListPage[], pinnedFirst: boolean) {
  const pageOfNote = new Map<string, NoteListPage>()
  const pinned: NoteRecord[] = []
  const others: NoteRecord[] = []
  for (const page of pages) {
    for (const record of page.records) {
      if (pageOfNote.has(record.id)) continue
      pageOfNote.set(record.id, page)
      const group = pinnedFirst && record.isPinned ? pinned : others
      group.push(record)
    }
  }
  return { records: pinned.concat(others), pageOfNote }
}
