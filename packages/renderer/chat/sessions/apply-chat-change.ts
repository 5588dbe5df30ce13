import type { QueryClient } from '@tanstack/react-query'
import { agentQueryKeys } from '#renderer/data/agent/agent-query-keys'
import type { ContentChangeListener } from '#renderer/data/sync/content-changes'

/** Refreshes what this window shows of a chat that another window has changed. */
export function createChatChangeApplier(client: QueryClient): ContentChangeListener {
  return ({ target }, local) => {
    if (target.kind !== 'chat' || local !== null) return
    const keys = [
      agentQueryKeys.sessionsRoot(),
      agentQueryKeys.sessionsSearchRoot(),
      agentQueryKeys.sessionDetail({ sessionId: target.id }),
    ]
    for (const queryKey of keys) void client.invalidateQueries({ queryKey })
  }
}
