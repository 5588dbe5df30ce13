/*
 * Pages through an account's active shares and decides what a click on one of them may open. The
 * list's parameters are parsed once and serve both as part of the cache key and as the request
 * body, in which only the page number changes from fetch to fetch.
 */
import { infiniteQueryOptions } from '@tanstack/react-query'
import { LIST_CACHE_TIMES, toPageNumber } from '#renderer/data/notes/paging'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import { listShares, type Share } from '#shared/backend-api/shares'
import { toHttpUrl } from '#shared/diagnostic-feedback/http-url'

export type ShareOpenAction =
  | { readonly type: 'note'; readonly noteId: string }
  | { readonly type: 'external'; readonly url: string }
  | { readonly type: 'disabled' }

export function shareListInfiniteQuery(token: string, pageSize = 20) {
  const params = listShares.body.parse({ page: 1, pageSize, activeOnly: true })
  return infiniteQueryOptions({
    queryKey: ['share', 'list', params, accessTokenDigest(token)],
    queryFn: (context) =>
      callBackend(listShares, {
        token,
        domain: 'share',
        body: { ...params, page: toPageNumber(context.pageParam) },
        ...withQueryFetchReporting(context, { allowNonGet: true }),
      }),
    initialPageParam: params.page,
    // With hasMore true, page 2 of 3 is followed by 3. At page 3 of 3 the result is undefined,
    // which ends the list even if hasMore is still true.
    getNextPageParam: ({ hasMore, current, pages }) => (hasMore && current < pages ? current + 1 : undefined),
    ...LIST_CACHE_TIMES,
  })
}

/** Only web addresses go to the system browser. */
export function shareOpenAction({ available, sourceType, sourceId, url }: Share): ShareOpenAction {
  if (!available) return { type: 'disabled' }
  // A note without an id is disabled here and does not fall back to its url.
  if (sourceType === 'note') return sourceId === '' ? { type: 'disabled' } : { type: 'note', noteId: sourceId }
  const webUrl = toHttpUrl(url ?? '')
  return webUrl ? { type: 'external', url: webUrl } : { type: 'disabled' }
}
