import { Link } from '@tanstack/react-router'
import { memo } from 'react'
import type { NoteRecord } from '#shared/backend-api/notes'
import { useBoardActions } from './actions/board-actions'
import { NoteContextMenu } from './actions/note-context-menu'
import { BoardCard, CARD_CONTROL } from './cards/board-card'
import { estimateNoteCardHeight } from './cards/board-card-height'
import { MAX_CARD_IMAGES } from './cards/board-card-view-model'
import { NoteDragArea } from './drag/note-drag-area'
import { MasonryGrid } from './grid/masonry-grid'
import { useNoteSelection } from './multi-select'
import { SelectionMark, useNoteControlProps } from './note-control'
import type { BoardsListData } from './use-boards-list-data'

/** As many more as the note's page shows without scrolling. */
const PRELOADED_IMAGES = 3

export function BoardMasonryView({ list, scrollElement }: { list: BoardsListData; scrollElement: HTMLElement }) {
  return (
    <NoteContextMenu records={list.records}>
      <NoteDragArea records={list.records}>
        <MasonryGrid
          items={list.records}
          scrollElement={scrollElement}
          scopeKey={`masonry:${list.listScopeKey}`}
          pagination={list.pagination}
          onShow={list.onShow}
          getItemKey={({ id }) => id}
          estimateSize={estimateNoteCardHeight}
          renderItem={(note) => <BoardMasonryCard note={note} />}
        />
      </NoteDragArea>
    </NoteContextMenu>
  )
}

const BoardMasonryCard = memo(function BoardMasonryCard({ note }: { note: NoteRecord }) {
  const { isDeletedView, noteDetailSearch } = useBoardActions()
  const isSelected = useNoteSelection(note.id)

  function preloadImages(): void {
    for (const url of note.coverUrls.slice(MAX_CARD_IMAGES, MAX_CARD_IMAGES + PRELOADED_IMAGES)) {
      if (url !== '') new Image().src = url
    }
  }

  return (
    <Link
      to="/boards/$noteId"
      params={{ noteId: note.id }}
      search={noteDetailSearch}
      className={CARD_CONTROL}
      onMouseEnter={preloadImages}
      onTouchStart={preloadImages}
      onFocus={preloadImages}
      {...useNoteControlProps(note.id)}
    >
      <BoardCard note={note} showPinned={!isDeletedView} className={isSelected ? 'ring-2 ring-primary' : undefined} />
      {isSelected !== null && <SelectionMark isSelected={isSelected} className="absolute top-3 right-2.5" />}
    </Link>
  )
})
