import { Link } from '@tanstack/react-router'
import { memo, type ReactNode } from 'react'
import { InterfaceIconOpenExternal } from '#renderer/icons/interface-icons'
import { openWebLink } from '#renderer/markdown/open-web-link'
import { useLocale } from '#renderer/messages/locale'
import * as m from '#renderer/messages/shares'
import { isContentWindowSupported } from '#renderer/shell/content-windows/content-window-store'
import { OpenInWindowMenuItem } from '#renderer/shell/content-windows/open-in-window-menu-item'
import { ContextMenu, ContextMenuContent, ContextMenuItem, ContextMenuTrigger } from '#renderer/ui/context-menu'
import { type NoteRecord, noteRecordSchema } from '#shared/backend-api/notes'
import type { Share } from '#shared/backend-api/shares'
import { BoardCard, CARD_CONTROL, CardFrame } from '../boards/cards/board-card'
import { estimateBoardCardHeight, estimateNoteCardHeight } from '../boards/cards/board-card-height'
import { formatBoardCardDate } from '../boards/cards/board-card-view-model'
import { shareOpenAction } from './share-repository'

export function estimateShareHeight(share: Share, cardWidthPx: number): number {
  if (share.sourceType === 'note') return estimateNoteCardHeight(noteOf(share), cardWidthPx)
  const card = { displayTitle: share.title || ' ', summaryText: share.description, mediaUrls: [], tags: [] }
  // The footer is as high as a note's folder line.
  return estimateBoardCardHeight({ ...card, folderName: 'footer' }, { cardWidthPx })
}

export const PublishedShareItem = memo(function PublishedShareItem({ item }: { item: Share }) {
  useLocale()
  const action = shareOpenAction(item)
  const card =
    item.sourceType === 'note' ? (
      <BoardCard note={noteOf(item)} showPinned={false} />
    ) : (
      <RecordCard share={item} canOpen={action.type !== 'disabled'} />
    )

  switch (action.type) {
    case 'note':
      return (
        <NoteWindowMenu noteId={action.noteId}>
          <Link
            to="/boards/$noteId"
            params={{ noteId: action.noteId }}
            className={CARD_CONTROL}
            draggable={false}
            data-content-window-kind="note"
            data-content-window-id={action.noteId}
          >
            {card}
          </Link>
        </NoteWindowMenu>
      )
    case 'external':
      return (
        <button type="button" className={CARD_CONTROL} onClick={() => openWebLink(action.url)}>
          {card}
        </button>
      )
    case 'disabled':
      return (
        <div
          title={m.shareUnavailable()}
          className="text-muted-foreground select-none *:pointer-events-none *:bg-transparent *:shadow-none *:outline *:outline-border [&_img]:opacity-60"
        >
          {card}
        </div>
      )
  }
})

function NoteWindowMenu({ noteId, children }: { noteId: string; children: ReactNode }) {
  if (!isContentWindowSupported()) return children
  return (
    <ContextMenu>
      <ContextMenuTrigger>{children}</ContextMenuTrigger>
      <ContextMenuContent>
        <OpenInWindowMenuItem Item={ContextMenuItem} target={{ kind: 'note', id: noteId }} />
      </ContextMenuContent>
    </ContextMenu>
  )
}

function RecordCard({ share, canOpen }: { share: Share; canOpen: boolean }) {
  const description = share.description.trim()
  return (
    <CardFrame
      title={share.title.trim() || m.shareUntitled()}
      text={description || m.shareNoDescription()}
      isPlaceholder={description === ''}
      meta={
        <>
          <span className="tabular-nums">{formatBoardCardDate(share.createTime)}</span>
          <InterfaceIconOpenExternal className="ms-auto size-3.75" />
        </>
      }
    >
      <div className="h-4.5 truncate text-subtle-foreground">
        {canOpen ? m.shareOpensInBrowser() : m.shareUnavailable()}
      </div>
    </CardFrame>
  )
}

/** A share whose note is gone shows what the share itself remembers. */
function noteOf({ note, sourceId, title, description, createTime }: Share): NoteRecord {
  return note ?? noteRecordSchema.parse({ id: sourceId, title, summary: description, displayTime: createTime })
}
