import { useNavigate } from '@tanstack/react-router'
import { useState } from 'react'
import { useSettledText } from '#renderer/foundation/browser/use-settled-text'
import * as m from '#renderer/messages/chat-sessions'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { Drawer, DrawerContent, DrawerTitle } from '#renderer/ui/drawer'
import { Input } from '#renderer/ui/input'
import { useAiHistorySessionActions } from '../sessions/session-actions'
import { SessionHistoryList } from '../sessions/session-history-list'
import { useSessionsInfiniteQuery, useSessionsSearchQuery } from '../sessions/session-list-query'

const SEARCH_DELAY_MS = 200

/** The chats of a window that is too narrow for the sidebar. */
export function SessionHistoryDrawer({
  token,
  open,
  onOpenChange,
}: {
  token: string
  open: boolean
  onOpenChange(open: boolean): void
}) {
  return (
    <Drawer direction="left" open={open} onOpenChange={(isOpen) => onOpenChange(isOpen)}>
      <DrawerContent>
        <DrawerTitle>{m.chatHistory()}</DrawerTitle>
        <SessionHistory token={token} onChosen={() => onOpenChange(false)} />
      </DrawerContent>
    </Drawer>
  )
}

function SessionHistory({ token, onChosen }: { token: string; onChosen(): void }) {
  const navigate = useNavigate()
  const actions = useAiHistorySessionActions({ token })
  const [text, setText] = useState('')
  const keyword = useSettledText(text.trim(), SEARCH_DELAY_MS)
  const list = useSessionsInfiniteQuery({ token, scene: 'askai' })
  const search = useSessionsSearchQuery({ token, scene: 'askai', keyword })
  const query = keyword === '' ? list : search

  return (
    <>
      <Input
        type="search"
        aria-label={m.chatSearch()}
        placeholder={m.chatSearch()}
        value={text}
        className="shrink-0"
        onChange={(event) => setText(event.target.value)}
      />
      <SessionHistoryList
        className="-mx-2 min-h-0 flex-1"
        pages={query.data?.pages}
        searchKeyword={keyword}
        isLoading={query.isLoading}
        error={query.error}
        onRetry={() => void query.refetch()}
        isFetchingNextPage={query.isFetchingNextPage}
        hasNextPage={query.hasNextPage}
        onLoadMore={() => void query.fetchNextPage()}
        actions={{
          activeSessionId: actions.activeSessionId,
          areSessionActionsDisabled: actions.areSessionActionsDisabled,
          isSessionFavorite: actions.isSessionFavorite,
          onPinSession: actions.handlePinSession,
          onToggleFavoriteSession: actions.handleToggleFavoriteSession,
          onRenameSession: actions.handleRenameSession,
          onDeleteSession: actions.handleDeleteSession,
          onSelectSession({ id: sessionId }) {
            onChosen()
            void navigate({ to: '/ai/$sessionId', params: { sessionId } })
          },
        }}
      />
      <ConfirmDialog {...actions.deleteConfirmation} />
    </>
  )
}
