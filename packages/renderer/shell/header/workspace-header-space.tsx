import type { ReactNode } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { useWidthTransition } from '../columns/use-width-transition'
import { useWorkspaceLayout } from '../columns/workspace-layout'
import { computeHeaderReservedWidth } from './header-reserved-width'
import { SidebarToggleButton } from './sidebar-toggle-button'

/** The first child of a page header. In the leftmost header it makes room for the controls that float over it. */
export function WorkspaceHeaderSpace({ firstVisible = false }: { firstVisible?: boolean }) {
  const workspace = useWorkspaceLayout()
  const width = firstVisible ? computeHeaderReservedWidth(workspace) : 0
  const transition = useWidthTransition(width, {
    snap: workspace?.isResizing,
    viewportWidth: workspace?.availableWidth,
  })
  if (workspace === null || workspace.isMobile) return null

  return (
    <>
      <span
        aria-hidden="true"
        data-workspace-header-space=""
        data-reserved={width > 0 ? '' : undefined}
        // The header is a drag region, which would swallow clicks on the controls above it.
        className="app-no-drag -me-2 block h-6 shrink-0"
        {...transition}
      />
      {firstVisible && workspace.navigationEnabled && !workspace.header.toggle && <SidebarToggleButton />}
    </>
  )
}

/** The top row of a page that has no header of its own. */
export function WindowDragBand({ className, children }: { className?: string; children?: ReactNode }) {
  return (
    <div
      data-workspace-window-drag-band=""
      className={joinClassNames('app-drag-region flex h-12 shrink-0 items-center gap-2 px-3', className)}
    >
      <WorkspaceHeaderSpace firstVisible />
      {children}
    </div>
  )
}
