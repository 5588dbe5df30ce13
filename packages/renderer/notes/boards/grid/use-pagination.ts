import { type QueryKey, type UseInfiniteQueryResult, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useMemo, useRef } from 'react'
import { createPaginationBackoff } from './pagination-backoff'

export interface Pagination {
  /** Whether there is a next page and now is the time to ask for it. */
  canFetchNextPage(): boolean
  /** Rejects when the page fails. */
  fetchNextPage(): Promise<unknown>
}

/** The pagination of an infinite query. It is a new record whenever its answer may have changed. */
export function useQueryPagination(queryKey: QueryKey, query: UseInfiniteQueryResult): Pagination {
  const client = useQueryClient()
  const { data, hasNextPage, isFetching, isRefetchError, fetchNextPage } = query
  // A next page would not fit onto a list that could not be refreshed.
  const isReady = hasNextPage && !isFetching && !isRefetchError
  return useMemo(
    () => ({
      canFetchNextPage() {
        // Asked right after a page has arrived, before React has rendered it.
        const state = client.getQueryState(queryKey)
        return isReady && state?.fetchStatus === 'idle' && state.data === data
      },
      fetchNextPage: () => fetchNextPage({ cancelRefetch: false, throwOnError: true }),
    }),
    [client, queryKey, data, isReady, fetchNextPage],
  )
}

/** Loads pages while the end of the list is near. */
export function usePagination(pagination: Pagination, isNearEnd: boolean): void {
  const runner = useRef<ReturnType<typeof createPaginationBackoff>>(null)
  const shouldFetch = useEffectEvent(() => isNearEnd && pagination.canFetchNextPage())
  const fetchNextPage = useEffectEvent(() => pagination.fetchNextPage())

  useEffect(() => {
    runner.current = createPaginationBackoff({ shouldFetch: () => shouldFetch(), fetchNextPage: () => fetchNextPage() })
    return runner.current.dispose
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the runner reads both through `shouldFetch`
  useEffect(() => runner.current?.notify(), [pagination, isNearEnd])
}
