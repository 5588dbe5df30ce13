import { getRouteApi } from '@tanstack/react-router'
import { lazy, Suspense, useEffect } from 'react'
import { FavoritesSyncMount } from '#renderer/data/favorites/favorites-sync-mount'
import { installTooltipManager } from '#renderer/foundation/browser/tooltip-manager'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { useAccessToken } from '#renderer/foundation/session/session'
import { ContentLocationBoundary } from '#renderer/shell/content-windows/content-location-boundary'
import { useContentLocation } from '#renderer/shell/content-windows/content-window-store'
import { WindowDragBand, WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { SettingsDialogProvider } from '../signed-in/settings-dialog-provider'
import { WorkspaceShell } from '../signed-in/workspace-shell'
import { SyncSocketProvider } from '../sync/sync-socket-provider'
import { ContentWindowChangeSync } from './content-window-change-sync'
import { LinksToMainWindow } from './links-to-main-window'
import { loadChatView, loadNoteView } from './load-content'

const route = getRouteApi('/(authenticated)/content-window')

const ContentWindowNote = lazy(async () => ({ default: (await loadNoteView()).ContentWindowNote }))
const ContentWindowChat = lazy(async () => ({ default: (await loadChatView()).ContentWindowChat }))

export function ContentWindowPage() {
  const { target } = route.useRouteContext()
  const token = useAccessToken()
  // The main window has the content until it has saved and released it.
  const isHere = useContentLocation(target) === 'here' && token !== ''
  useEffect(installTooltipManager, [])
  useEffect(() => void getDesktopBridge()?.contentWindows.ready(), [])

  return (
    <SettingsDialogProvider>
      <LinksToMainWindow />
      <SyncSocketProvider token={token} />
      <ContentWindowChangeSync token={token} />
      <FavoritesSyncMount token={token} />
      <WorkspaceShell className="bg-background">
        {isHere ? (
          <Suspense fallback={<Placeholder />}>
            <ContentLocationBoundary
              target={target}
              token={token}
              headerLeading={<WorkspaceHeaderSpace firstVisible />}
            >
              {target.kind === 'note' ? (
                <ContentWindowNote noteId={target.id} token={token} />
              ) : (
                <ContentWindowChat sessionId={target.id} token={token} />
              )}
            </ContentLocationBoundary>
          </Suspense>
        ) : (
          <Placeholder />
        )}
      </WorkspaceShell>
    </SettingsDialogProvider>
  )
}

function Placeholder() {
  return (
    <div aria-busy="true" className="app-drag-region flex-1 bg-card">
      <WindowDragBand />
    </div>
  )
}
