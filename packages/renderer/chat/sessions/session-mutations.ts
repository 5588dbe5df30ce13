import { useMutation, useQueryClient } from '@tanstack/react-query'
import { createAgentApiClient } from '#renderer/data/agent/agent-api-client'
import { draftContextOf } from '#renderer/data/drafts/page-drafts'
import { announceContentChange } from '#renderer/data/sync/content-changes'
import { forgetContentWindowSession } from '#renderer/shell/content-windows/content-window-store'
import { discardWritten } from '../composer/question-outbox'
import { patchCachedSession, removeCachedSession } from './session-cache'
import { invalidateChatLists } from './session-list-query'

type SessionChange =
  | { readonly kind: 'pin'; readonly sessionId: string; readonly pinned: boolean }
  | { readonly kind: 'rename'; readonly sessionId: string; readonly title: string }
  | { readonly kind: 'delete'; readonly sessionId: string }

/** Nothing changes on screen before the backend has agreed. Each call resolves after the lists were refreshed. */
export function useSessionMutations({ token }: { token: string }) {
  const client = useQueryClient()
  const { mutateAsync, isPending } = useMutation({
    mutationFn(change: SessionChange) {
      const api = createAgentApiClient(token)
      const { sessionId } = change
      if (change.kind === 'pin') return api.pinSession({ sessionId, pinned: change.pinned })
      if (change.kind === 'rename') return api.renameSession({ sessionId, title: change.title })
      return api.deleteSession({ sessionId })
    },
    async onSuccess(_, change) {
      const { kind, sessionId } = change
      announceContentChange(token, {
        target: { kind: 'chat', id: sessionId },
        type: kind === 'delete' ? 'deleted' : 'updated',
      })
      if (change.kind === 'rename') patchCachedSession(client, sessionId, { title: change.title })
      if (kind === 'delete') {
        discardWritten(draftContextOf(token), sessionId)
        forgetContentWindowSession(sessionId)
        removeCachedSession(client, sessionId)
      }
      await invalidateChatLists(client)
    },
  })

  return {
    isPending,
    pinSession: (input: { sessionId: string; pinned: boolean }) => mutateAsync({ kind: 'pin', ...input }),
    renameSession: (input: { sessionId: string; title: string }) => mutateAsync({ kind: 'rename', ...input }),
    deleteSession: (input: { sessionId: string }) => mutateAsync({ kind: 'delete', ...input }),
  }
}
