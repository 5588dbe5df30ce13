import { useMemo } from 'react'
import { useStartOfToday } from '#renderer/foundation/browser/use-start-of-today'
import * as m from '#renderer/messages/boards'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { clearDayLabel } from '#renderer/messages/date-texts'
import { NOTE_SORT_MODE } from '#shared/backend-api/notes'
import { useBoardActions } from '../actions/board-actions'
import { NoteContextMenu } from '../actions/note-context-menu'
import { useBoardVirtualizer } from '../grid/use-board-virtualizer'
import type { BoardsListData } from '../use-boards-list-data'
import { type BoardListEntry, buildBoardListEntries, type HeaderEntry } from './board-list-entries'
import { BoardListRow } from './board-list-row'

// Each with the space that follows it.
const HEADER_HEIGHT = 30
const ROW_HEIGHT = 83
const LOOK_AHEAD = 12

interface BoardVirtualListProps {
  list: BoardsListData
  scrollElement: HTMLElement
  /** Given in the split view, whose rows fill their pane and select instead of linking. */
  selection?: { readonly selectedId: string | undefined; readonly onSelect: (noteId: string) => void }
}

export function BoardVirtualList(props: BoardVirtualListProps) {
  return (
    <NoteContextMenu records={props.list.records}>
      <Entries {...props} />
    </NoteContextMenu>
  )
}

function Entries({
  list: { records, sortMode, listScopeKey, pagination, onShow },
  scrollElement,
  selection,
}: BoardVirtualListProps) {
  const { isDeletedView } = useBoardActions()
  const today = useStartOfToday()
  const entries = useMemo(
    () => buildBoardListEntries(records, sortMode, today, !isDeletedView),
    [records, sortMode, today, isDeletedView],
  )
  const { items, virtualItems, firstVisibleIndex, contentRef } = useBoardVirtualizer({
    items: entries,
    getItemKey: ({ id }) => id,
    estimateSize: ({ kind }) => (kind === 'header' ? HEADER_HEIGHT : ROW_HEIGHT),
    openKey: selection?.selectedId,
    scrollElement,
    scopeKey: `${selection ? 'split' : 'list'}:${listScopeKey}`,
    pagination,
    onShow,
    prefetchCount: LOOK_AHEAD,
    lanes: 1,
    laneWidth: 1,
    gap: 0,
    paddingStart: 0,
    paddingEnd: 0,
  })
  const isGrouped = sortMode !== NOTE_SORT_MODE.title
  const stickyIndex = isGrouped ? findHeaderAbove(items, firstVisibleIndex) : -1
  const sticky = items[stickyIndex]
  const isStickyInRange = stickyIndex >= (virtualItems[0]?.index ?? 0)
  const rendered =
    sticky && !isStickyInRange ? [{ item: sticky, index: stickyIndex, start: 0 }, ...virtualItems] : virtualItems

  return (
    <div className={selection ? 'px-2' : 'mx-auto max-w-188 px-4'}>
      <div ref={contentRef} className="relative">
        {rendered.map(({ item, index, start }) => (
          <div
            key={item.id}
            data-index={index}
            className={
              index === stickyIndex ? 'pointer-events-none sticky top-0 z-10 flow-root' : 'absolute inset-x-0 top-0'
            }
            style={index === stickyIndex ? undefined : { transform: `translateY(${start}px)` }}
          >
            {item.kind === 'header' ? (
              <h2 className="mb-0.5 truncate bg-background px-2 text-xs/7 font-medium text-muted-foreground">
                {headerText(item)}
              </h2>
            ) : (
              <>
                <BoardListRow
                  note={item.note}
                  inPinnedGroup={item.inPinnedGroup}
                  isGrouped={isGrouped}
                  isCurrent={item.id === selection?.selectedId}
                  onSelect={selection?.onSelect}
                />
                <div className={items[index + 1]?.kind === 'row' ? 'my-1 ms-15 me-2 h-px bg-border' : 'h-2'} />
              </>
            )}
          </div>
        ))}
      </div>
    </div>
  )
}

function findHeaderAbove(entries: readonly BoardListEntry[], from: number): number {
  let index = from
  while (index >= 0 && entries[index]?.kind !== 'header') index -= 1
  return index
}

function headerText(header: HeaderEntry): string {
  if (header.labelKind === 'pinned') return m.boardsPinnedGroup()
  if (header.labelKind === 'today') return m.boardsToday()
  if (header.labelKind === 'yesterday') return m.boardsYesterday()
  return clearDayLabel(header.day, getCurrentLocale())
}
