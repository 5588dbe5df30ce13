import type { CSSProperties, ReactNode } from 'react'
import { WindowFileDropProvider } from '#renderer/attachments/drop/window-file-drop-provider'
import { useAccessToken } from '#renderer/foundation/session/session'
import { PanelRegistryProvider } from '#renderer/shell/columns/panel-registry'
import { useFrameLayout } from '#renderer/shell/columns/workspace-layout'
import { WorkspaceLayoutProvider } from '#renderer/shell/columns/workspace-layout-provider'
import { ContentLocationBoundary } from '#renderer/shell/content-windows/content-location-boundary'
import { usePaneKeys } from '#renderer/shell/frame/panes'
import { PreviewColumn } from '#renderer/shell/frame/preview-column'
import { SidebarProvider } from '#renderer/shell/frame/sidebar-provider'
import { WorkspaceContentArea } from '#renderer/shell/frame/workspace-content-area'
import { WorkspaceSidePanel } from '#renderer/shell/frame/workspace-side-panel'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { PageStackHost, PageStackProvider } from '#renderer/shell/page-stack'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { KeyboardShortcutsDialog } from '../shortcuts/keyboard-shortcuts-dialog'

interface WorkspaceShellProps {
  /** The navigation column. Without one, as in a detached window, the navigation is switched off. */
  sidebar?: ReactNode
  /** A bar above everything. It is shown in the mobile layout only. */
  header?: ReactNode
  navigationHeader?: ReactNode
  className?: string
  /** A public page has no shortcuts dialog and does not remember the AI panel. */
  mode?: 'full' | 'public'
  children: ReactNode
}

/** The frame of every signed-in page and every detached window. */
export function WorkspaceShell(props: WorkspaceShellProps) {
  return (
    <PanelRegistryProvider persistAiPreference={props.mode !== 'public'}>
      <WorkspaceLayoutProvider navigationEnabled={props.sidebar !== undefined}>
        <PageStackProvider>
          <WindowFileDropProvider>
            <WorkspaceFrame {...props} />
          </WindowFileDropProvider>
        </PageStackProvider>
      </WorkspaceLayoutProvider>
    </PanelRegistryProvider>
  )
}

// Pages are drawn on a sheet, unless they mark themselves as lying on the window itself.
const SHEET = [
  'bg-background shadow-[-1px_0_0_var(--border)]',
  'has-data-on-window:bg-transparent has-data-on-window:shadow-none',
].join(' ')

function WorkspaceFrame({
  sidebar,
  header,
  navigationHeader,
  className,
  mode = 'full',
  children,
}: WorkspaceShellProps) {
  const workspace = useFrameLayout()
  const { navigationChrome: chrome, isMobile } = workspace
  usePaneKeys()
  const token = useAccessToken()
  const hasTopBar = isMobile && header !== undefined
  const variables: CSSProperties & Record<`--${string}`, string> = {
    '--workspace-navigation-gutter': `${chrome.gutter}px`,
    '--workspace-navigation-edge-width': `${chrome.edgeWidth}px`,
    '--workspace-navigation-edge-shift': `${chrome.edgeOffset}px`,
    '--workspace-navigation-edge-indicator-left': `${chrome.edgeIndicatorOffset}px`,
    '--workspace-masonry-inset': `${chrome.masonryInset}px`,
  }

  return (
    <SidebarProvider
      enabled={workspace.navigationEnabled}
      isMobile={isMobile}
      open={workspace.navigationOverlayOpen || workspace.navigationMode === 'expanded'}
      onOpenChange={workspace.setNavigationOpen}
    >
      <div
        ref={workspace.setWorkspaceElement}
        data-app-shell="root"
        data-navigation-collapse={chrome.collapse}
        style={variables}
        className={joinClassNames('relative isolate flex h-dvh w-full flex-col overflow-clip', className)}
      >
        {chrome.windowDragBand && !hasTopBar && (
          <div
            aria-hidden="true"
            data-workspace-drag-underlay=""
            className="app-drag-region pointer-events-none absolute inset-x-0 top-0 -z-1 h-12"
          />
        )}
        {hasTopBar && <div className="app-drag-region app-titlebar shrink-0">{header}</div>}
        {navigationHeader}
        <div className="flex min-h-0 flex-1">
          {sidebar}
          <WorkspaceContentArea>
            <div
              data-workspace-main=""
              inert={workspace.layout?.sidePresentation === 'overlay'}
              className={joinClassNames(
                'relative ml-(--workspace-navigation-gutter) flex min-w-0 flex-1 outline-none',
                SHEET,
              )}
            >
              <ContentLocationBoundary token={token} headerLeading={<WorkspaceHeaderSpace firstVisible />}>
                <PageStackHost>{children}</PageStackHost>
              </ContentLocationBoundary>
            </div>
            <WorkspaceSidePanel />
            <PreviewColumn />
          </WorkspaceContentArea>
        </div>
      </div>
      {mode === 'full' && <KeyboardShortcutsDialog />}
    </SidebarProvider>
  )
}
