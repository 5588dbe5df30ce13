import { type ReactNode, useCallback, useMemo, useState } from 'react'
import { InterfaceIconPanelList } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/boards'
import { useRegisterHomeContent } from '#renderer/shell/columns/page-content'
import { ResizableEdge } from '#renderer/shell/columns/resizable-edge'
import { useColumnTransition } from '#renderer/shell/columns/use-column-transition'
import { WorkspaceColumnBody } from '#renderer/shell/columns/workspace-column-body'
import { useFrameLayout } from '#renderer/shell/columns/workspace-layout'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { usePageStack } from '#renderer/shell/page-stack'
import { SurfaceHeaderIconButton } from '#renderer/ui/surface-header'
import { BoardHeader } from '../board-header'
import { BoardVirtualList } from '../list/board-virtual-list'
import type { BoardsListData } from '../use-boards-list-data'
import { useBoardAutoSelect } from './auto-selection'
import { BoardSplitDetailPane } from './board-split-detail-pane'
import { SPLIT_LIST, useSplitListWidth } from './use-split-list-width'

interface BoardSplitViewProps {
  list: BoardsListData
  title: string
  selected: string | undefined
  onSelect: (noteId: string | undefined) => void
  /** Renders the rows in their scroll container, or the state that the list is in instead. */
  renderList: (renderRows: (scrollElement: HTMLElement) => ReactNode) => ReactNode
}

/** The list in a column of its own, and the selected note beside it. */
export function BoardSplitView({ list, title, selected, onSelect, renderList }: BoardSplitViewProps) {
  const { records, query, listScopeKey } = list
  const { isPending, isLoadingError } = query
  const rowIds = useMemo(
    () => (isPending || isLoadingError ? null : records.map(({ id }) => id)),
    [isPending, isLoadingError, records],
  )
  // Another selection would close what lies over the note, such as an open audio.
  const isCovered = usePageStack().isActive
  useBoardAutoSelect(isCovered ? null : rowIds, selected, listScopeKey, onSelect)

  const column = useListColumn(selected !== undefined)
  const { setListBrowsing } = useFrameLayout()
  const open = useCallback(
    (noteId: string) => {
      onSelect(noteId)
      setListBrowsing(false)
    },
    [onSelect, setListBrowsing],
  )
  const transition = useColumnTransition('list', column.shownWidth, { snap: column.resizing })
  const isCollapsed = column.shownWidth === 0

  return (
    <div className="flex min-h-0 flex-1 overflow-x-clip">
      <section aria-label={title} data-pane="" inert={isCollapsed} className="relative shrink-0" {...transition}>
        <WorkspaceColumnBody
          open={!isCollapsed}
          width={column.shownWidth || column.width}
          className="border-e border-border"
        >
          <BoardHeader title={title} />
          {renderList((scrollElement) => (
            <BoardVirtualList
              list={list}
              scrollElement={scrollElement}
              selection={{ selectedId: selected, onSelect: open }}
            />
          ))}
        </WorkspaceColumnBody>
        {!isCollapsed && (
          <ResizableEdge
            side="right"
            growthDirection="right"
            label={m.boardsResizeList()}
            min={SPLIT_LIST.minWidth}
            max={SPLIT_LIST.maxWidth}
            resetWidth={SPLIT_LIST.defaultWidth}
            getStartWidth={() => column.shownWidth}
            onResize={column.setLiveWidth}
            onResizeEnd={column.commitWidth}
            onResizeCancel={column.cancelResize}
          />
        )}
      </section>
      <div data-pane="" className="flex min-w-0 flex-1 flex-col">
        <BoardSplitDetailPane
          selected={selected}
          hasNotes={Boolean(rowIds?.length)}
          headerLeading={
            <>
              <WorkspaceHeaderSpace firstVisible={isCollapsed} />
              {selected !== undefined && <BoardListCollapseToggle collapsed={isCollapsed} onToggle={column.toggle} />}
            </>
          }
        />
      </div>
    </div>
  )
}

/** The user can hide the list, and the workspace folds it away when it has no room; the toggle undoes either. */
function useListColumn(hasSelection: boolean) {
  const size = useSplitListWidth()
  const { layout, content, listBrowsing, setListBrowsing } = useFrameLayout()
  const [isHidden, setIsHidden] = useState(false)
  const { width, resizing } = size
  const open = !isHidden || !hasSelection
  useRegisterHomeContent({ list: { open, width, resizing }, hasSelection })

  // The workspace learns of this page's columns one render late.
  const isLaidOut = layout !== null && content.kind === 'home' && content.list?.open === open
  const dockedWidth = isLaidOut ? layout.listWidth : width
  const shownWidth = open ? dockedWidth || (listBrowsing ? SPLIT_LIST.minWidth : 0) : 0

  function toggle(): void {
    if (open && dockedWidth === 0) setListBrowsing(!listBrowsing)
    else setIsHidden(open)
  }

  return { ...size, shownWidth, toggle }
}

function BoardListCollapseToggle({ collapsed, onToggle }: { collapsed: boolean; onToggle: () => void }) {
  return (
    <SurfaceHeaderIconButton
      aria-label={collapsed ? m.boardsShowList() : m.boardsHideList()}
      aria-expanded={!collapsed}
      className="aria-expanded:not-hover:bg-transparent aria-expanded:not-hover:text-muted-foreground"
      onClick={onToggle}
    >
      <InterfaceIconPanelList />
    </SurfaceHeaderIconButton>
  )
}
