import { useLayoutEffect, useRef, useState } from 'react'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { sidePanel } from '#renderer/messages/workspace'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { storePanelWidth } from '../columns/column-preferences'
import { panelConstraints } from '../columns/page-content'
import { AI_PANEL_ID, PanelContent, type PanelDescriptor, usePanelRegistry } from '../columns/panel-registry'
import { ResizableEdge } from '../columns/resizable-edge'
import { useColumnTransition } from '../columns/use-column-transition'
import { WorkspaceColumnBody } from '../columns/workspace-column-body'
import { useFrameLayout } from '../columns/workspace-layout'

const MobilePanelSheet = lazyPiece(async () => (await import('./mobile-panel-sheet')).MobilePanelSheet)

/** The panel that the page has registered: a column, or a sheet in the mobile layout. */
export function WorkspaceSidePanel() {
  const { state, openPanel, closePanel } = usePanelRegistry()
  const { isMobile, content } = useFrameLayout()
  const { panel } = state
  if (panel === null) return null

  const collapsible = panel.collapsible ?? true
  if (!isMobile || (panel.panelId === AI_PANEL_ID && content.kind === 'home')) {
    return <DesktopSidePanel key={panel.panelId} panel={panel} onDismiss={closePanel} />
  }
  return (
    <MobilePanelSheet
      panel={panel}
      open={state.isPanelOpen}
      collapsible={collapsible}
      onOpen={openPanel}
      onClose={closePanel}
    />
  )
}

function DesktopSidePanel({ panel, onDismiss }: { panel: PanelDescriptor; onDismiss(): void }) {
  const workspace = useFrameLayout()
  const { sideWidth = 0, spareWidth = 0, sidePresentation } = workspace.layout ?? {}
  const { width: defaultWidth, minWidth, maxWidth } = panelConstraints(panel)
  const isOpen = sideWidth > 0
  const isOverlay = sidePresentation === 'overlay'
  const transition = useColumnTransition('side', isOverlay ? 0 : sideWidth)
  // The content is not mounted before it is first shown, and then keeps its state.
  const [wasOpen, setWasOpen] = useState(isOpen)
  if (isOpen && !wasOpen) setWasOpen(true)

  const column = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    if (!isOpen && column.current?.contains(document.activeElement))
      document.querySelector<HTMLElement>('[data-right-panel-trigger]')?.focus()
  }, [isOpen])

  function commitWidth(width: number): void {
    storePanelWidth(panel.panelId, width)
    workspace.cancelColumnResize()
  }

  return (
    <aside
      ref={column}
      aria-label={sidePanel()}
      data-panel-side={panel.panelId}
      data-presentation={sidePresentation}
      inert={!isOpen}
      className={joinClassNames('shrink-0', !isOverlay && 'relative')}
      {...transition}
    >
      {isOverlay && <div aria-hidden="true" className="absolute inset-0 z-20 bg-scrim" onClick={onDismiss} />}
      <div
        style={isOverlay ? { width: sideWidth } : undefined}
        className={isOverlay ? 'absolute inset-y-0 right-0 z-20 shadow-dialog' : 'size-full'}
      >
        <WorkspaceColumnBody
          open={isOpen}
          width={sideWidth}
          className={joinClassNames('border-l border-border bg-background', panel.className)}
        >
          {wasOpen && <PanelContent panel={panel} />}
        </WorkspaceColumnBody>
      </div>
      {isOpen && !isOverlay && (
        <ResizableEdge
          side="left"
          growthDirection="left"
          getStartWidth={() => sideWidth}
          min={minWidth}
          max={Math.min(maxWidth, sideWidth + spareWidth)}
          resetWidth={defaultWidth}
          onResizeStart={() => workspace.startColumnResize('side')}
          onResize={workspace.setLiveWidth}
          onResizeEnd={commitWidth}
          onResizeCancel={workspace.cancelColumnResize}
        />
      )}
    </aside>
  )
}
