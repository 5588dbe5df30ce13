import { memo, type ReactNode } from 'react'
import { FolderIcon } from '#renderer/data/folders/folder-icon'
import { InterfaceIconGlobe, InterfaceIconPin } from '#renderer/icons/interface-icons'
import { cardPinned, cardRecording } from '#renderer/messages/boards'
import { useLocale } from '#renderer/messages/locale'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { NoteRecord } from '#shared/backend-api/notes'
import { BoardCardThumbnail } from './board-card-thumbnail'
import { type BoardCardViewModel, buildBoardCardViewModel, formatBoardCardDate } from './board-card-view-model'

/** For the link or button around a card. */
export const CARD_CONTROL =
  'relative block w-full rounded-lg text-start outline-ring outline-offset-2 select-none focus-visible:outline-2'

interface BoardCardProps {
  note: NoteRecord
  showPinned?: boolean
  className?: string
}

/** A note in the masonry. Its blocks have the heights that `estimateBoardCardHeight` counts. */
export const BoardCard = memo(function BoardCard({ note, showPinned, className }: BoardCardProps) {
  useLocale()
  const card = buildBoardCardViewModel(note, { showPinned })
  return (
    <CardFrame
      className={className}
      title={card.displayTitle}
      text={card.displaySummary}
      isPlaceholder={!card.hasSummary}
      meta={
        <>
          <span className="tabular-nums">{formatBoardCardDate(note.displayTime)}</span>
          {card.sourceIndicator && <BoardCardKindIcon kind={card.sourceIndicator} />}
          {card.shouldShowPinned && (
            <span role="img" aria-label={cardPinned()} className="ms-auto text-brand">
              <InterfaceIconPin className="size-3.75" />
            </span>
          )}
        </>
      }
    >
      {card.mediaUrls.length > 0 && (
        <div className="-mt-0.5 flex h-20 gap-2 overflow-hidden">
          {card.mediaUrls.map((url, position) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a note can show the same URL twice
            <BoardCardThumbnail key={`${position}-${url}`} src={url} size={80} />
          ))}
        </div>
      )}
      <PlacementLine {...card} />
    </CardFrame>
  )
})

interface CardFrameProps {
  meta: ReactNode
  title: string | null
  text: string
  isPlaceholder: boolean
  className?: string
  children?: ReactNode
}

/** What every card of a masonry has: a top row, a title over a rule, and a few lines of text. */
export function CardFrame({ meta, title, text, isPlaceholder, className, children }: CardFrameProps) {
  return (
    <div
      className={joinClassNames(
        'flex flex-col gap-2.5 rounded-lg bg-card p-3 text-xs/[17px] wrap-anywhere shadow-card hover:shadow-card-hover',
        className,
      )}
    >
      <div className="flex h-[17px] items-center gap-1.5 text-subtle-foreground">{meta}</div>
      {title !== null && (
        <>
          <h2 className="line-clamp-3 font-serif text-read/5 font-semibold">{title}</h2>
          <div className="h-px bg-border" />
        </>
      )}
      <p className={isPlaceholder ? 'text-subtle-foreground' : 'line-clamp-4 text-muted-foreground'}>{text}</p>
      {children}
    </div>
  )
}

export function BoardCardKindIcon({ kind }: { kind: 'audio' | 'web' }) {
  if (kind === 'web') return <InterfaceIconGlobe className="size-3.75" />
  return <img src="/assets/icons/audio-indicator.svg" alt={cardRecording()} width={15} height={15} draggable={false} />
}

function PlacementLine({ folderId, folderName, tags }: BoardCardViewModel) {
  if (folderName !== null) {
    return (
      <div className="flex h-4.5 items-center gap-1.25 text-muted-foreground">
        <FolderIcon id={folderId ?? ''} className="size-3.5 shrink-0" />
        <span className="truncate">{folderName}</span>
      </div>
    )
  }
  if (tags.length === 0) return null
  return <div className="truncate text-[11px]/[15px] text-subtle-foreground [word-spacing:5px]">{tags.join(' ')}</div>
}
