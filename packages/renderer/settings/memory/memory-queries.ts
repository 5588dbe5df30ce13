import { keepPreviousData, queryOptions } from '@tanstack/react-query'
import { agentQueryKeys } from '#renderer/data/agent/agent-query-keys'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import { type AgentMemory, listMemories, searchMemories } from '#shared/backend-api/memory'

const STALE_MS = 30_000

export interface MemoryOwner {
  readonly token: string
  readonly userId: string
}

/** All memories of the user, or those that match a keyword. */
export function memoriesQuery({ token, userId }: MemoryOwner, keyword = '') {
  const queryKey: readonly string[] =
    keyword === '' ? agentQueryKeys.memory(userId) : agentQueryKeys.memorySearch(userId, keyword)
  return queryOptions({
    queryKey,
    async queryFn(context): Promise<AgentMemory[]> {
      const options = {
        token,
        domain: 'agent-memory',
        ...withQueryFetchReporting(context, { allowNonGet: true }),
      }
      const found =
        keyword === ''
          ? await callBackend(listMemories, options)
          : await callBackend(searchMemories, { ...options, body: { keyword } })
      return found ?? []
    },
    staleTime: STALE_MS,
    placeholderData: keepPreviousData,
  })
}
