import { createContext, useContext, useId, useLayoutEffect } from 'react'
import type { HeaderGeometry, NavigationChrome, NavigationMode } from './compute-workspace-layout'
import type { ColumnLayout, ColumnName, WorkspaceContent } from './layout-columns'

/** The columns whose edges the frame draws. A page drags the edge of its own list. */
export type ResizableColumn = Exclude<ColumnName, 'list'>

export interface WorkspaceLayoutRecord {
  readonly layout: ColumnLayout | null
  readonly content: WorkspaceContent
  readonly availableWidth: number
  readonly isNarrow: boolean
  /** Narrow, and not a window of the application. */
  readonly isMobile: boolean
  readonly header: HeaderGeometry

  readonly navigationEnabled: boolean
  readonly navigationMode: NavigationMode
  readonly navigationWidth: number
  readonly navigationChrome: NavigationChrome
  /** The navigation has no room beside the content and is shown over it. */
  readonly navigationOverlayOpen: boolean
  setNavigationOpen(open: boolean): void
  setNavigationOverlayOpen(open: boolean): void

  /** The page's list is folded away and the user has opened it over the content. */
  readonly listBrowsing: boolean
  setListBrowsing(on: boolean): void

  readonly isResizing: boolean
  readonly resizingColumn: ResizableColumn | null
  readonly previewLiveWidth: number | null
  startColumnResize(column: ResizableColumn): void
  /** The width under the pointer, for the column that is being resized. */
  setLiveWidth(width: number): void
  /** Ends a drag without storing anything. */
  cancelColumnResize(): void
  setResizePriority(column: ColumnName): void
  commitPreviewResize(width: number): void
  resetPreviewWidth(width: number): void
  /** Closes the preview if it is shown as a column. */
  evictColumnPreview(): void

  setWorkspaceElement(element: HTMLElement | null): void
}

export const WorkspaceLayoutContext = createContext<WorkspaceLayoutRecord | null>(null)

export const ContentRegistrarContext = createContext<(id: string, content: WorkspaceContent | null) => void>(() => {})

/** Null outside a workspace frame. */
export function useWorkspaceLayout(): WorkspaceLayoutRecord | null {
  return useContext(WorkspaceLayoutContext)
}

/** For the frame's own pieces, which never render outside it. */
export function useFrameLayout(): WorkspaceLayoutRecord {
  const workspace = useWorkspaceLayout()
  if (workspace === null) throw new Error('useFrameLayout must be used within WorkspaceLayoutProvider')
  return workspace
}

/** Declares the page's columns while the caller is mounted. A page with no more than a side panel need not call it. */
export function useRegisterWorkspaceContent(content: WorkspaceContent | null): void {
  const register = useContext(ContentRegistrarContext)
  const id = useId()
  const values = JSON.stringify(content)
  // biome-ignore lint/correctness/useExhaustiveDependencies: `values` stands for the content, a new record each render
  useLayoutEffect(() => register(id, content), [register, id, values])
  useLayoutEffect(() => () => register(id, null), [register, id])
}
