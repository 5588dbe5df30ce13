import { queryOptions, useQuery } from '@tanstack/react-query'
import { createAgentApiClient } from '#renderer/data/agent/agent-api-client'
import { agentQueryKeys } from '#renderer/data/agent/agent-query-keys'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { mapSessionDetail } from '../engine/map-session-detail'

export function sessionDetailQuery(token: string, sessionId: string) {
  return queryOptions({
    queryKey: agentQueryKeys.sessionDetail({ sessionId }),
    queryFn: async (context) =>
      mapSessionDetail(
        await createAgentApiClient(token).getSessionDetail({ sessionId }, withQueryFetchReporting(context)),
      ),
  })
}

export function useSessionDetailQuery(options: { token: string; sessionId: string | undefined; enabled?: boolean }) {
  const token = options.token.trim()
  const sessionId = options.sessionId?.trim() ?? ''
  return useQuery({
    ...sessionDetailQuery(token, sessionId),
    enabled: options.enabled !== false && token !== '' && sessionId !== '',
  })
}
