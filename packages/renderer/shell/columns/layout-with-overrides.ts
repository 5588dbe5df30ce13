import { NAVIGATION, RAIL_BELOW_WIDTH } from './column-sizes'
import { computeWorkspaceLayout } from './compute-workspace-layout'
import type { ColumnLayout, ColumnName, ColumnRequest, PreviewRequest, WorkspaceContent } from './layout-columns'
import type { ResizableColumn } from './workspace-layout'

export interface ColumnDrag {
  readonly column: ResizableColumn
  /** Null until the pointer has moved. */
  readonly liveWidth: number | null
  /** The widths when the drag began. */
  readonly start: { readonly navigationWidth: number; readonly sideWidth: number; readonly previewWidth: number }
}

/**
 * The widths of the columns when a drag began beside an open preview. They stay in place of the stored ones, so
 * that a squeezed column does not spring back into the room that the drag frees. Another window width ends this.
 */
export interface FrozenWidths extends Partial<Record<ColumnName, number>> {
  readonly viewportWidth: number
}

export function freezeWidths(
  layout: ColumnLayout | null,
  viewportWidth: number,
  dragged: ResizableColumn,
): FrozenWidths | null {
  if (layout?.preview?.presentation !== 'column' || dragged === 'navigation') return null
  const { navigationWidth, listWidth, preview } = layout
  return {
    viewportWidth,
    navigation: navigationWidth >= NAVIGATION.MIN_WIDTH ? navigationWidth : undefined,
    list: listWidth || undefined,
    preview: preview.width,
  }
}

/** Everything besides the page's own declaration that decides the layout. */
export interface FrameState {
  readonly isDesktop: boolean
  readonly nativeControls: boolean
  readonly viewportWidth: number
  readonly isNarrow: boolean
  readonly navigation: { readonly enabled: boolean; readonly collapsed: boolean; readonly width: number }
  readonly priority: ColumnName
  /** Null while no preview is open. */
  readonly preview: { readonly storedWidth: number | undefined } | null
  readonly drag: ColumnDrag | null
  /** The width at which the last drag of the preview's edge left the side column. */
  readonly pairedSideWidth: number | null
  readonly frozen?: FrozenWidths | null
}

/** The layout of this content, with the claimed preview and the widths of a drag in place of the stored ones. */
export function layoutWithOverrides(content: WorkspaceContent, frame: FrameState) {
  const { isDesktop, nativeControls, viewportWidth, navigation, priority, drag } = frame
  const resizing = drag?.column === 'navigation'
  const isTooNarrow = !isDesktop && viewportWidth < RAIL_BELOW_WIDTH
  return computeWorkspaceLayout({
    environment: isDesktop ? { kind: 'desktop', nativeControls } : { kind: 'web', mobile: frame.isNarrow },
    viewportWidth,
    priority,
    navigation: {
      enabled: navigation.enabled,
      open: resizing || !(navigation.collapsed || isTooNarrow),
      width: resizing
        ? (drag.liveWidth ?? drag.start.navigationWidth)
        : (frozenWidthOf('navigation', frame) ?? navigation.width),
      resizing,
    },
    content: withOverrides(content, frame),
  })
}

function withOverrides(content: WorkspaceContent, frame: FrameState): WorkspaceContent {
  if (content.kind === 'chat') return content
  const preview = content.preview ?? previewRequest(frame)
  if (content.kind === 'home') {
    return {
      ...content,
      preview,
      list: content.list && listRequest(content.list, frame),
      ai: sideRequest(content.ai, frame),
    }
  }
  return { ...content, preview, side: content.side && sideRequest(content.side, frame) }
}

function frozenWidthOf(column: ColumnName, { frozen, viewportWidth, preview }: FrameState): number | undefined {
  return preview !== null && frozen?.viewportWidth === viewportWidth ? frozen[column] : undefined
}

function listRequest(list: ColumnRequest, frame: FrameState): ColumnRequest {
  return list.resizing ? list : { ...list, width: frozenWidthOf('list', frame) ?? list.width }
}

function previewRequest(frame: FrameState): PreviewRequest | undefined {
  const { preview, drag } = frame
  if (preview === null) return undefined
  if (drag?.column === 'side') return { width: drag.start.previewWidth }
  if (drag?.column !== 'preview') return { width: frozenWidthOf('preview', frame) ?? preview.storedWidth }
  const { sideWidth, previewWidth } = drag.start
  return { width: drag.liveWidth ?? previewWidth, resizing: true, pairWidth: sideWidth + previewWidth }
}

function sideRequest(side: ColumnRequest, { drag, preview, pairedSideWidth }: FrameState): ColumnRequest {
  if (drag?.column === 'side') return { ...side, width: drag.liveWidth ?? drag.start.sideWidth, resizing: true }
  return preview !== null && pairedSideWidth !== null ? { ...side, width: pairedSideWidth } : side
}
