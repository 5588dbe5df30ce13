import { type UseInfiniteQueryResult, useInfiniteQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { NOTE_SORT_MODE, type NoteRecord, type NoteSortMode } from '#shared/backend-api/notes'
import type { NoteListPage } from '../repository/note-list-cache'
import { noteListInfiniteQuery } from '../repository/note-queries'
import { boardsSortMode } from './boards-preferences'
import type { NoteListSearch } from './boards-search'
import { type Pagination, useQueryPagination } from './grid/use-pagination'

export interface BoardsListData {
  readonly query: UseInfiniteQueryResult
  readonly records: readonly NoteRecord[]
  readonly sortMode: NoteSortMode
  readonly pagination: Pagination
  /** Names the list and its account, by the token's digest. */
  readonly listScopeKey: string
}

export function useBoardsListData(search: NoteListSearch, token: string): BoardsListData {
  const storedSortMode = useStore(boardsSortMode)
  const sortMode = Object.values(NOTE_SORT_MODE).find((mode) => mode === storedSortMode) ?? NOTE_SORT_MODE.edited
  const options = useMemo(() => noteListInfiniteQuery({ ...search, sortMode }, token), [search, sortMode, token])
  const query = useInfiniteQuery(options)
  const pages = query.data?.pages
  const records = useMemo(() => joinPages(pages ?? [], !search.deleted), [pages, search.deleted])
  const pagination = useQueryPagination(options.queryKey, query)
  return { query, records, sortMode, pagination, listScopeKey: JSON.stringify(options.queryKey) }
}

/** A note that moved while the pages were read can be on two of them. A new pin shows before the refresh has ended. */
function joinPages(pages: readonly NoteListPage[], pinnedFirst: boolean): NoteRecord[] {
  const seen = new Set<string>()
  const pinned: NoteRecord[] = []
  const others: NoteRecord[] = []
  for (const { records } of pages) {
    for (const record of records) {
      if (seen.has(record.id)) continue
      seen.add(record.id)
      const group = pinnedFirst && record.isPinned ? pinned : others
      group.push(record)
    }
  }
  return pinned.concat(others)
}
