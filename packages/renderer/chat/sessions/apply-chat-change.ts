import type { QueryClient } from '@tanstack/react-query'
import type { ContentChangeListener } from '#renderer/shell/content-windows/content-changes'
import { agentQueryKeys } from '../engine/agent-query-keys'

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
