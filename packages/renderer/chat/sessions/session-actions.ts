import { useQueryClient } from '@tanstack/react-query'
import { useLocation, useRouter } from '@tanstack/react-router'
import { useState, useSyncExternalStore } from 'react'
import { agentQueryKeys } from '#renderer/data/agent/agent-query-keys'
import { showCommandError } from '#renderer/data/agent/report-agent-errors'
import { favoritesStore } from '#renderer/data/favorites/favorites-store'
import * as m from '#renderer/messages/chat-sessions'
import { sessionIdFromRoute } from '#renderer/shell/route-targets'
import type { ConfirmDialogProps } from '#renderer/ui/confirm-dialog'
import { favoriteTargetKey } from '#shared/backend-api/favorites'
import type { SessionIdentity } from './session-action-menu-items'
import { useSessionMutations } from './session-mutations'
import { sessionDisplayTitle } from './session-title'

const favoriteTargetOf = ({ id }: Pick<SessionIdentity, 'id'>) => ({ targetType: 'chat', targetId: id }) as const

export type SessionActions = ReturnType<typeof useAiHistorySessionActions>

/** What the menus of a chat do. The caller renders a `ConfirmDialog` with `deleteConfirmation`. */
export function useAiHistorySessionActions({ token }: { token: string }) {
  const router = useRouter()
  const client = useQueryClient()
  const mutations = useSessionMutations({ token })
  const activeSessionId = useLocation({ select: ({ pathname }) => sessionIdFromRoute(pathname) })
  const favorites = useSyncExternalStore(favoritesStore.subscribe, () => favoritesStore.getSnapshot().overlayKeySet)
  const [deleting, setDeleting] = useState<{ session: SessionIdentity; isAsking: boolean } | null>(null)
  const stopAsking = () => setDeleting((last) => last && { ...last, isAsking: false })

  const isSessionFavorite = (session: Pick<SessionIdentity, 'id'>) =>
    favorites.has(favoriteTargetKey(favoriteTargetOf(session)))

  async function deleteSession(session: SessionIdentity): Promise<void> {
    await mutations.deleteSession({ sessionId: session.id })
    stopAsking()
    if (isSessionFavorite(session)) favoritesStore.setFavorite(favoriteTargetOf(session), false)
    if (sessionIdFromRoute(router.latestLocation.pathname) === session.id)
      await router.navigate({ href: '/ai', replace: true })
    client.removeQueries({ queryKey: agentQueryKeys.sessionDetail({ sessionId: session.id }) })
  }

  const deleteConfirmation: ConfirmDialogProps = {
    open: deleting?.isAsking ?? false,
    title: m.chatDeleteTitle(),
    description: m.chatDeleteDescription({ title: sessionDisplayTitle(deleting?.session.title) }),
    confirmLabel: m.chatDelete(),
    isPending: mutations.isPending,
    onOpenChange: stopAsking,
    onConfirm() {
      if (deleting !== null) deleteSession(deleting.session).catch((error) => showCommandError(error, 'delete'))
    },
  }

  return {
    activeSessionId,
    areSessionActionsDisabled: mutations.isPending,
    deleteConfirmation,
    isSessionFavorite,
    handleDeleteSession: (session: SessionIdentity) => setDeleting({ session, isAsking: true }),
    handleToggleFavoriteSession(session: SessionIdentity): void {
      favoritesStore.setFavorite(favoriteTargetOf(session), !isSessionFavorite(session))
    },
    handlePinSession({ id, isPinned }: SessionIdentity): void {
      mutations.pinSession({ sessionId: id, pinned: !isPinned }).catch((error) => showCommandError(error, 'pin'))
    },
    async handleRenameSession({ id }: SessionIdentity, title: string): Promise<void> {
      try {
        await mutations.renameSession({ sessionId: id, title })
      } catch (error) {
        showCommandError(error, 'rename')
        throw error
      }
    },
  }
}
