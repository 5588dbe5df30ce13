import { useQuery } from '@tanstack/react-query'
import { getRouteApi, Navigate, useRouter } from '@tanstack/react-router'
import { type ReactNode, useCallback, useMemo, useRef } from 'react'
import { useWindowDropTarget } from '#renderer/attachments/drop/use-window-drop-target'
import { topicListQuery } from '#renderer/data/folders/topic-repository'
import { useStore } from '#renderer/foundation/browser/use-store'
import { isStayingOn } from '#renderer/foundation/routing/is-staying-on'
import { useFrameLayout } from '#renderer/shell/columns/workspace-layout'
import { notesListTitle } from '#renderer/shell/document-title'
import { BoardActionsProvider } from './actions/board-actions'
import { BoardMultiSelectBar } from './actions/board-multi-select-bar'
import { BoardHeader } from './board-header'
import { BoardMasonryView } from './board-masonry-view'
import { BoardEmptyState, BoardListError, BoardSkeleton, emptySceneOf } from './board-states'
import { boardsViewMode } from './boards-preferences'
import { type NoteListSearch, validateBoardsSearch } from './boards-search'
import { ListScroller } from './grid/list-scroller'
import { BoardVirtualList } from './list/board-virtual-list'
import { useBoardMultiSelect } from './multi-select'
import { BoardSplitView } from './split/board-split-view'
import { useBoardsListData } from './use-boards-list-data'

const route = getRouteApi('/(authenticated)/(workspace)/boards')

export function BoardsPage() {
  const { token } = route.useRouteContext()
  const { search, selected, select } = useBoardsSearch()
  const storedMode = useStore(boardsViewMode)
  const { isNarrow } = useFrameLayout()
  const mode = isNarrow && storedMode === 'split' ? 'list' : storedMode
  const list = useBoardsListData(search, token)
  const topics = useQuery(topicListQuery(token))
  const topic = topics.data?.find(({ id }) => id === search.topicId)
  const title = notesListTitle({ ...search }, topic?.name)
  useBoardMultiSelect(list, mode === 'split' ? selected : undefined)
  const dropRef = useRef<HTMLDivElement>(null)
  useWindowDropTarget({
    id: 'boards',
    ref: dropRef,
    priority: 0,
    // A new note would not appear in these lists.
    enabled: !search.deleted && !search.archived,
    resolveIntent: () => ({ kind: 'boards', folderId: topic?.type === 'normal' ? topic.id : undefined }),
    getOverlaySpec: () => ({ inset: 8, radius: 12 }),
  })

  function renderList(renderItems: (scrollElement: HTMLElement) => ReactNode): ReactNode {
    const { query, records, listScopeKey } = list
    if (query.isPending) return <BoardSkeleton shape={mode === 'masonry' ? 'cards' : 'rows'} />
    // A stored list that is empty says nothing about the notes of today.
    if (query.isError && records.length === 0) {
      return <BoardListError error={query.error} isFiltered={Object.keys(search).length > 0} onRetry={query.refetch} />
    }
    if (records.length === 0) {
      // The folder or smart topic may be new, or deleted on another device.
      const isTopicUnknown = search.topicId !== undefined && topic === undefined && topics.isSuccess
      if (isTopicUnknown && !topics.isFetching) return <Navigate to="/boards" search={{ selected }} replace />
      if (isTopicUnknown || query.hasNextPage) return <BoardSkeleton shape={mode === 'masonry' ? 'cards' : 'rows'} />
      return <BoardEmptyState scene={emptySceneOf(search, topic?.type)} />
    }
    return (
      <ListScroller key={`${mode}:${listScopeKey}`} query={query}>
        {renderItems}
      </ListScroller>
    )
  }

  return (
    <BoardActionsProvider token={token} search={search}>
      <div
        ref={dropRef}
        className="relative flex min-h-0 flex-1 flex-col"
        data-on-window={mode === 'masonry' ? '' : undefined}
      >
        {mode === 'split' ? (
          <BoardSplitView {...{ list, title, selected, renderList }} onSelect={select} />
        ) : (
          <>
            <BoardHeader title={title} isOverCards={mode === 'masonry'} />
            {renderList((scrollElement) =>
              mode === 'masonry' ? (
                <BoardMasonryView list={list} scrollElement={scrollElement} />
              ) : (
                <BoardVirtualList list={list} scrollElement={scrollElement} />
              ),
            )}
          </>
        )}
        {/* After the headers: an area that moves the window swallows the clicks on all that stands before it. */}
        <BoardMultiSelectBar />
      </div>
    </BoardActionsProvider>
  )
}

/** The list's filters keep their identity while only the selection changes, so that rows do not re-render. */
function useBoardsSearch() {
  // The router merges the validated search over the raw one, which brings dropped values back.
  const { selected, tag, topicId, sortMode, deleted, unfiled, archived } = validateBoardsSearch(route.useSearch())
  const search = useMemo(
    (): NoteListSearch => validateBoardsSearch({ tag, topicId, sortMode, deleted, unfiled, archived }),
    [tag, topicId, sortMode, deleted, unfiled, archived],
  )
  const router = useRouter()
  const select = useCallback(
    (noteId: string | undefined) => {
      if (!isStayingOn(router, '/boards')) return
      void router.navigate({ to: '/boards', search: { ...search, selected: noteId }, replace: true })
    },
    [router, search],
  )
  return { search, selected, select }
}
