import type { InfiniteData, Query, QueryClient, QueryKey } from '@tanstack/react-query'
import type { NoteListPage } from './note-list-cache'

/** How many pages before and after those on screen a refresh reads. */
const MARGIN = 2

const shownPages = new WeakMap<Query, readonly number[]>()

/** Tells the list's next refresh which pages the user is looking at. */
export function setShownPages(client: QueryClient, queryKey: QueryKey, pages: readonly number[]): void {
  const query = client.getQueryCache().find({ queryKey, exact: true })
  if (query !== undefined) shownPages.set(query, pages)
}

/**
 * The query library refreshes a list by asking for every loaded page in turn, which may be hundreds. This reader goes
 * to the backend for the first page and for those around the screen. The others keep their records and are marked
 * outdated, and the list refreshes again when one of them comes into view.
 */
export function createPageReader(queryKey: QueryKey) {
  let pageCount = 0

  return async function readPage(client: QueryClient, page: number, fetchPage: () => Promise<NoteListPage>) {
    const query = client.getQueryCache().find({ queryKey, exact: true })
    const loaded = client.getQueryData<InfiniteData<NoteListPage>>(queryKey)?.pages ?? []
    const shown = (query && shownPages.get(query)) ?? [1]
    const isSkipped = (number: number) =>
      number > 1 && number <= loaded.length && shown.every((other) => Math.abs(other - number) > MARGIN)

    const old = loaded[page - 1]
    if (old !== undefined && isSkipped(page)) return { ...old, pages: pageCount, isOutdated: true }
    const fresh = await fetchPage()
    pageCount = fresh.pages
    if (old === undefined) return fresh

    // Notes that have slipped over to a page that is not read would otherwise be on neither.
    const ids = new Set(fresh.records.map(({ id }) => id))
    const first = old.records.findIndex(({ id }) => ids.has(id))
    const last = old.records.findLastIndex(({ id }) => ids.has(id))
    if (first === -1) return fresh
    const before = isSkipped(page - 1) ? old.records.slice(0, first) : []
    const after = isSkipped(page + 1) && page < pageCount ? old.records.slice(last + 1) : []
    return { ...fresh, records: [...before, ...fresh.records, ...after] }
  }
}
