import { resizeSidebar } from '#renderer/messages/workspace'
import { updateSidebarPreference } from '#renderer/shell/columns/column-preferences'
import { clampWidth, NAVIGATION } from '#renderer/shell/columns/column-sizes'
import { ResizableEdge } from '#renderer/shell/columns/resizable-edge'
import { useFrameLayout } from '#renderer/shell/columns/workspace-layout'

const LOOK = [
  '-right-(--workspace-navigation-edge-shift) w-(--workspace-navigation-edge-width)',
  'after:left-(--workspace-navigation-edge-indicator-left)',
].join(' ')

/** Resizes the navigation. Released more than halfway to its collapsed width, the navigation collapses. */
export function NavigationEdge() {
  const workspace = useFrameLayout()
  const { collapsedWidth } = workspace.navigationChrome

  function commitWidth(width: number): void {
    workspace.setResizePriority('navigation')
    if (width < (collapsedWidth + NAVIGATION.MIN_WIDTH) / 2) updateSidebarPreference({ collapsed: true })
    else updateSidebarPreference({ collapsed: false, width: clampWidth(width, NAVIGATION.MIN_WIDTH) })
    workspace.cancelColumnResize()
  }

  return (
    <ResizableEdge
      side="right"
      growthDirection="right"
      label={resizeSidebar()}
      tabIndex={workspace.navigationMode === 'expanded' ? 0 : -1}
      className={LOOK}
      getStartWidth={() => workspace.navigationWidth}
      min={collapsedWidth}
      max={NAVIGATION.MAX_WIDTH}
      resetWidth={NAVIGATION.DEFAULT_WIDTH}
      onResizeStart={() => workspace.startColumnResize('navigation')}
      onResize={workspace.setLiveWidth}
      onResizeEnd={commitWidth}
      onResizeCancel={workspace.cancelColumnResize}
    />
  )
}
