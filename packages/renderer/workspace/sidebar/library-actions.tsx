import { useQueryClient } from '@tanstack/react-query'
import { useRouter } from '@tanstack/react-router'
import { createContext, type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { exitMultiSelect } from '#renderer/notes/boards/multi-select'
import { useWorkspaceLayout } from '#renderer/shell/columns/workspace-layout'
import type { RouteSearch } from '#renderer/shell/route-targets'
import { createTopicChanges, type TopicChanges } from './folders/topic-changes'
import type { Removal } from './removal-dialog'

const RemovalDialog = lazyPiece(async () => (await import('./removal-dialog')).RemovalDialog)

interface LibraryActions extends TopicChanges {
  open(route: { to: string; search?: RouteSearch }): void
  confirmRemoval(removal: Removal): void
}

const LibraryActionsContext = createContext<LibraryActions | null>(null)

export function useLibraryActions(): LibraryActions {
  const actions = useContext(LibraryActionsContext)
  if (actions === null) throw new Error('useLibraryActions must be used within LibraryActionsProvider')
  return actions
}

interface LibraryActionsProviderProps {
  token: string
  onItemClick(): void
  children: ReactNode
}

/** Gives the rows their actions. These keep their identity, so that hundreds of rows need not re-render. */
export function LibraryActionsProvider({ token, onItemClick, children }: LibraryActionsProviderProps) {
  const client = useQueryClient()
  const router = useRouter()
  // Undefined until the first question, which loads the dialog.
  const [removal, setRemoval] = useState<Removal | null>()
  const workspace = useWorkspaceLayout()
  const latest = useRef({ workspace, onItemClick })
  useEffect(() => {
    latest.current = { workspace, onItemClick }
  })

  const actions = useMemo(
    (): LibraryActions => ({
      ...createTopicChanges(client, token),
      confirmRemoval: setRemoval,
      open(route) {
        latest.current.workspace?.evictColumnPreview()
        exitMultiSelect()
        void router.navigate(route)
        latest.current.onItemClick()
      },
    }),
    [client, router, token],
  )

  return (
    <LibraryActionsContext value={actions}>
      {children}
      {removal !== undefined && (
        <RemovalDialog open={removal !== null} token={token} removal={removal} onClose={() => setRemoval(null)} />
      )}
    </LibraryActionsContext>
  )
}
