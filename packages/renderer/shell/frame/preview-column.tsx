import { useState } from 'react'
import { PREVIEW } from '../columns/column-sizes'
import { usePreviewSlot } from '../columns/preview-claim'
import { ResizableEdge } from '../columns/resizable-edge'
import { useColumnTransition } from '../columns/use-column-transition'
import { WorkspaceColumnBody } from '../columns/workspace-column-body'
import { useFrameLayout } from '../columns/workspace-layout'

/** The preview that the page has claimed: the rightmost column, or the page's own drawer where that has no room. */
export function PreviewColumn() {
  const preview = usePreviewSlot()
  const workspace = useFrameLayout()
  const { previewLiveWidth: liveWidth, content } = workspace
  const entry = workspace.layout?.preview
  const column = preview?.open && entry?.presentation === 'column' ? entry : null
  const isDrawer = entry?.presentation === 'drawer' || content.kind === 'chat'

  // The content stays while the column closes.
  const [hasContent, setHasContent] = useState(false)
  if (column !== null && !hasContent) setHasContent(true)
  const transition = useColumnTransition('preview', column?.width ?? 0, {
    snap: isDrawer,
    onSettled: (width) => setHasContent(width > 0 || column !== null),
  })

  function endResize(width: number): void {
    if (width < PREVIEW.CLOSE_BELOW_WIDTH) preview?.onClose()
    else workspace.commitPreviewResize(width)
    workspace.cancelColumnResize()
  }

  return (
    <>
      <div
        ref={hasContent ? (element) => pointAt(preview?.focusRoot, element) : undefined}
        data-panel-preview=""
        data-presentation={column === null ? 'hidden' : 'column'}
        inert={column === null}
        aria-hidden={column === null}
        className="relative shrink-0"
        {...transition}
      >
        <WorkspaceColumnBody
          anchor="end"
          open={column !== null}
          width={Math.max(column?.width ?? 0, PREVIEW.MIN_WIDTH)}
          closing={liveWidth !== null && liveWidth < PREVIEW.CLOSE_BELOW_WIDTH}
          className="border-l border-border bg-background"
        >
          {hasContent && preview?.render('column')}
          {/* An embedded document would take the pointer away from the drag. */}
          {liveWidth !== null && <div className="absolute inset-0 cursor-col-resize" />}
        </WorkspaceColumnBody>
        {column !== null && (
          <ResizableEdge
            side="left"
            growthDirection="left"
            getStartWidth={() => column.width}
            min={0}
            max={column.maxWidth}
            resetWidth={column.defaultWidth}
            onReset={() => workspace.resetPreviewWidth(column.defaultWidth)}
            onResizeStart={() => workspace.startColumnResize('preview')}
            onResize={workspace.setLiveWidth}
            onResizeEnd={endResize}
            onResizeCancel={workspace.cancelColumnResize}
          />
        )}
      </div>
      {/* In the render in which a preview opens, the layout has not placed it yet. */}
      {!hasContent && (isDrawer || !preview?.open) && preview?.render('drawer')}
    </>
  )
}

function pointAt(ref: { current: HTMLElement | null } | undefined, element: HTMLElement | null): void {
  if (ref !== undefined) ref.current = element
}
