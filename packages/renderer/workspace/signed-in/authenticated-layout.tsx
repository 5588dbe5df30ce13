import { Outlet, useLocation, useRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { FavoritesSyncMount } from '#renderer/data/favorites/favorites-sync-mount'
import { runWhenIdle } from '#renderer/foundation/browser/run-when-idle'
import { installTooltipManager } from '#renderer/foundation/browser/tooltip-manager'
import { lazyPart } from '#renderer/foundation/errors/lazy-part'
import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
import { useAccessToken } from '#renderer/foundation/session/session'
import { useKeptDraftSender } from '#renderer/memos/editor/use-kept-draft-sender'
import { TopicDialogProvider } from '#renderer/notes/folders/dialog/topic-dialog-provider'
import { RecordingAccessGate } from '#renderer/recording/access/recording-access-gate'
import { RecordingDockLink } from '#renderer/recording/dock/recording-dock-link'
import { useRecordingHostWake } from '#renderer/recording/host-wake'
import { RECORDING_ROUTE_PATH } from '#renderer/recording/start-request'
import { useDoubleClickDetach } from '#renderer/shell/content-windows/use-double-click-detach'
import { useHistoryShortcuts } from '#renderer/shell/history/history-navigation'
import { useSectionHistoryTracking } from '#renderer/shell/history/section-navigation'
import { LANDING_SECTIONS, landingSection } from '#renderer/shell/landing-section'
import { isPathWithin } from '#renderer/shell/route-targets'
import { ContentWindowChangeSync } from '../content-windows/content-window-change-sync'
import { MobileWorkspaceHeader } from '../header/mobile-workspace-header'
import { NavigationHeader } from '../header/navigation-header'
import { WorkspaceNavigation } from '../navigation/workspace-navigation'
import { CommandPaletteProvider } from '../palette/command-palette-provider'
import { AI_DESTINATIONS, WORKSPACE_DESTINATIONS } from '../sidebar/destinations'
import { SyncSocketProvider } from '../sync/sync-socket-provider'
import { SettingsDialogProvider } from './settings-dialog-provider'
import { WorkspaceShell } from './workspace-shell'

const BackgroundServices = lazyPart(async () => {
  await new Promise<void>((resolve) => runWhenIdle(resolve))
  return (await import('./background-services')).BackgroundServices
})
const DocumentTitleSync = lazyPart(async () => (await import('./document-title-sync')).DocumentTitleSync)

/** The main window of a signed-in user: the watchers that run once per window, and the frame around every page. */
export function AuthenticatedLayout() {
  const token = useAccessToken()
  const isDesktop = useIsDesktop()
  useSectionHistoryTracking(token)
  useRecordingHostWake()
  useKeptDraftSender(token)
  useEffect(installTooltipManager, [])
  useEffect(() => void performance.mark('workspace:mounted'), [])
  useScreenPreload()
  useDoubleClickDetach()

  return (
    <>
      {/* Signing out leaves this page mounted for a moment without a token. */}
      {!isDesktop && token !== '' && <DocumentTitleSync token={token} />}
      <LandingSectionRecorder />
      <ContentWindowChangeSync token={token} />
      <SyncSocketProvider token={token} />
      <FavoritesSyncMount token={token} />
      <BackgroundServices />
      <RecordingAccessGate />
      <SettingsDialogProvider>
        <TopicDialogProvider>
          <CommandPaletteProvider>
            <WorkspaceShell
              sidebar={<WorkspaceNavigation />}
              navigationHeader={<NavigationHeader />}
              header={<MobileWorkspaceHeader />}
            >
              <HistoryShortcuts />
              <Outlet />
            </WorkspaceShell>
          </CommandPaletteProvider>
        </TopicDialogProvider>
      </SettingsDialogProvider>
      <RecordingDockLink />
    </>
  )
}

const MAIN_SCREENS = [
  ...[...WORKSPACE_DESTINATIONS, ...AI_DESTINATIONS].map(({ to }) => to),
  '/boards/$noteId',
  RECORDING_ROUTE_PATH,
]

/** What the main screens load when they are used. */
const LOAD_SCREEN_PARTS = [
  () => import('#renderer/calendar/load-calendar'),
  async () => (await import('#renderer/memos/editor/load-memo-editor')).loadMemoEditor(),
  async () => (await import('#renderer/recording/preload-recorder')).preloadRecorder(),
  () => import('#renderer/recording/dock/recording-dock-overlay'),
  () => import('#renderer/attachments/uploads/upload-requests'),
]

/**
 * Loads the notes list's code while the page is idle, so that the first visit does not wait for it. A browser loads all
 * main screens: they still open when its connection is gone.
 */
function useScreenPreload(): void {
  const router = useRouter()
  const isDesktop = useIsDesktop()
  useEffect(() => {
    const paths: readonly string[] = isDesktop ? ['/boards'] : MAIN_SCREENS
    runWhenIdle(() => {
      const routes = Object.values(router.routesById).filter(({ fullPath }) => paths.includes(fullPath))
      const loads = routes.map((route) => router.loadRouteChunk(route))
      if (!isDesktop) {
        loads.push(...routes.map((route) => router.loadRouteChunk(route, 'errorComponent')))
        loads.push(router.options.defaultErrorComponent?.preload?.())
        loads.push(...LOAD_SCREEN_PARTS.map(async (load) => void (await load())))
      }
      // A route loads its code again when it is wanted, and deals with a failure.
      void Promise.allSettled(loads).then(() => performance.mark('workspace:screens-loaded'))
    })
  }, [router, isDesktop])
}

/** Inside the frame, where "back" can close the layers over the page. */
function HistoryShortcuts() {
  useHistoryShortcuts()
  return null
}

function LandingSectionRecorder() {
  const section = useLocation({
    select: ({ pathname }) => LANDING_SECTIONS.find((path) => isPathWithin(pathname, path)),
  })
  useEffect(() => {
    if (section !== undefined) landingSection.set(section)
  }, [section])
  return null
}
