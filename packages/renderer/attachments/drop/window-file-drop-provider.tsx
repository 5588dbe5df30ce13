import { useQueryClient } from '@tanstack/react-query'
import { type ReactNode, useEffect, useMemo } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { useAccessToken } from '#renderer/foundation/session/session'
import { createWindowFileDrop } from './create-window-file-drop'
import { DropHighlight } from './drop-highlight'
import { WindowFileDropContext } from './window-file-drop-context'

const BoardsDropDialog = lazyPiece(async () => (await import('../boards-drop/boards-drop-dialog')).BoardsDropDialog)

/** Catches every file that is dropped on the window and sends it where the target under the pointer wants it. */
export function WindowFileDropProvider({ children }: { children: ReactNode }) {
  const client = useQueryClient()
  const token = useAccessToken()
  const drop = useMemo(() => createWindowFileDrop(client, token), [client, token])
  useEffect(() => drop.start(), [drop])
  return (
    <WindowFileDropContext value={drop}>
      {children}
      <WindowDropLayer drop={drop} />
    </WindowFileDropContext>
  )
}

function WindowDropLayer({ drop: { tracker, boards } }: { drop: ReturnType<typeof createWindowFileDrop> }) {
  const preview = useStore(tracker.preview)
  const session = useStore(boards.session)
  return (
    <>
      {preview && !preview.overlaySpec.hidden && <DropHighlight {...preview} />}
      {session && <BoardsDropDialog session={session} controller={boards} />}
    </>
  )
}
