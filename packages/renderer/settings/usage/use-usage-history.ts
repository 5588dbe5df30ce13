import { keepPreviousData, queryOptions, useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import { useAccessToken } from '#renderer/foundation/session/session'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import type { CallBody } from '#shared/backend-api/call'
import { getUsageDetail, type UsageRecord } from '#shared/backend-api/usage'
import { paginate, type UsageListing } from './usage-listing'
import { boundsOf } from './usage-range'

const STALE_MS = 30_000
const NO_ROWS: readonly UsageRecord[] = []

function usageDetailQuery(token: string, body: CallBody<typeof getUsageDetail>) {
  return queryOptions({
    queryKey: ['usage', 'detail', accessTokenDigest(token), body],
    queryFn: (context) =>
      callBackend(getUsageDetail, {
        token,
        body,
        domain: 'usage',
        ...withQueryFetchReporting(context, { allowNonGet: true }),
      }).then((page) => page ?? {}),
    staleTime: STALE_MS,
  })
}

/** One page of the account's usage. The previous page stays while another one loads. */
export function useUsageHistory({ range, category, page, pageSize }: UsageListing) {
  const token = useAccessToken()
  const query = useQuery({
    ...usageDetailQuery(token, { bounds: boundsOf(range, new Date()), category, page, size: pageSize }),
    enabled: token !== '' && pageSize > 0,
    placeholderData: keepPreviousData,
  })
  // After a failed read the page buttons still lead to the other pages.
  const [total, setTotal] = useState(0)
  const readTotal = query.data && (query.data.total ?? 0)
  if (readTotal !== undefined && readTotal !== total) setTotal(readTotal)

  return {
    rows: query.data?.records ?? NO_ROWS,
    pagination: paginate(page, pageSize, total),
    isLedgerLoading: query.isPending,
    isLedgerFetching: query.isFetching,
    isLedgerError: query.isError,
    retryLedger: () => void query.refetch(),
  }
}
