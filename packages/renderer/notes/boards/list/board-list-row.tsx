import { useQueryClient } from '@tanstack/react-query'
import { Link, useRouter } from '@tanstack/react-router'
import { memo } from 'react'
import { parseNoteDate } from '#renderer/data/notes/note-date'
import { noteDetailQuery } from '#renderer/data/notes/note-queries'
import { getPlatform } from '#renderer/foundation/platform/platform'
import {
  InterfaceIconGlobe,
  InterfaceIconNote,
  InterfaceIconPin,
  InterfaceIconWaveform,
} from '#renderer/icons/interface-icons'
import { openWebLink } from '#renderer/markdown/open-web-link'
import { cardPinned, cardRecording } from '#renderer/messages/boards'
import { clearDayLabel, timeLabel } from '#renderer/messages/date-texts'
import { useLocale } from '#renderer/messages/locale'
import { untitledNote } from '#renderer/messages/workspace'
import { focusOpenNote } from '#renderer/shell/frame/panes'
import type { NoteRecord } from '#shared/backend-api/notes'
import { useBoardActions } from '../actions/board-actions'
import { BoardCardThumbnail } from '../cards/board-card-thumbnail'
import { type BoardCardViewModel, buildBoardCardViewModel } from '../cards/board-card-view-model'
import { useNoteSelection } from '../multi-select'
import { SelectionMark, useNoteControlProps } from '../note-control'

const ROW = [
  'flex w-full items-center gap-3 rounded-lg p-2 text-start -outline-offset-2 outline-ring',
  'hover:bg-foreground/4 focus-visible:outline-2 aria-[current=true]:bg-accent',
  'aria-[current=true]:[--subtle-foreground:var(--muted-foreground)]',
].join(' ')

interface BoardListRowProps {
  note: NoteRecord
  inPinnedGroup: boolean
  /** The list has headers that name the day and the pinned group. */
  isGrouped: boolean
  /** The note is open in the split pane. */
  isCurrent: boolean
  /** Makes the row a button that opens the note beside the list. Without it the row is a link. */
  onSelect: ((noteId: string) => void) | undefined
}

export const BoardListRow = memo(function BoardListRow({ isCurrent, onSelect, ...content }: BoardListRowProps) {
  const { id } = content.note
  const client = useQueryClient()
  const router = useRouter()
  const { token, noteDetailSearch } = useBoardActions()
  const { locale } = useLocale()
  const date = parseNoteDate(content.note.displayTime)
  const control = {
    ...useNoteControlProps(id),
    // Who goes from row to row with a screen reader does not hear the headers.
    'aria-description': content.isGrouped && !content.inPinnedGroup && date ? clearDayLabel(date, locale) : undefined,
  }

  if (onSelect === undefined) {
    return (
      <Link to="/boards/$noteId" params={{ noteId: id }} search={noteDetailSearch} className={ROW} {...control}>
        <RowContent {...content} />
      </Link>
    )
  }
  return (
    <button
      type="button"
      className={ROW}
      aria-current={isCurrent || undefined}
      data-content-window-selection="true"
      {...control}
      onPointerEnter={() => client.prefetchQuery(noteDetailQuery(id, token))}
      // Otherwise the middle button starts to scroll.
      onMouseDown={(event) => event.button === 1 && event.preventDefault()}
      onAuxClick={({ button }) => {
        if (button !== 1 || getPlatform().env.target !== 'web') return
        const note = router.buildLocation({ to: '/boards/$noteId', params: { noteId: id }, search: noteDetailSearch })
        openWebLink(new URL(note.href, location.origin).href)
      }}
      onClick={(event) => {
        control.onClick(event)
        if (event.defaultPrevented) return
        onSelect(id)
        // A key press on the open note leads into it.
        if (isCurrent && event.detail === 0) focusOpenNote()
      }}
    >
      <RowContent {...content} />
    </button>
  )
})

function RowContent({ note, inPinnedGroup, isGrouped }: Omit<BoardListRowProps, 'isCurrent' | 'onSelect'>) {
  const { locale } = useLocale()
  const isSelected = useNoteSelection(note.id)
  const card = buildBoardCardViewModel(note)
  const [cover] = card.mediaUrls
  const glyph = <SourceGlyph source={card.sourceIndicator} />
  const time = inPinnedGroup ? undefined : parseNoteDate(note.displayTime)

  return (
    <>
      <span className="grid size-10 shrink-0 place-items-center self-start rounded-md bg-card text-muted-foreground shadow-card">
        {cover ? <BoardCardThumbnail key={cover} src={cover} size={34} fallback={glyph} /> : glyph}
      </span>
      <span className="flex min-w-0 flex-1 flex-col gap-0.5 text-xs/4.5">
        <span
          className={`truncate font-serif text-read/5 font-semibold ${card.isTitleVisible ? '' : 'text-subtle-foreground'}`}
        >
          {card.displayTitle ?? untitledNote()}
        </span>
        <span className="truncate text-muted-foreground">{card.displaySummary}</span>
        {(time || card.tags.length > 0) && (
          <span className="flex gap-2 text-[11px]/4 text-subtle-foreground">
            {time && (
              <span className="shrink-0 tabular-nums">{(isGrouped ? timeLabel : clearDayLabel)(time, locale)}</span>
            )}
            <span className="truncate [word-spacing:5px]">{card.tags.join(' ')}</span>
          </span>
        )}
      </span>
      {inPinnedGroup && !isGrouped && (
        <span role="img" aria-label={cardPinned()} className="text-brand">
          <InterfaceIconPin className="size-3.75" />
        </span>
      )}
      {isSelected !== null && <SelectionMark isSelected={isSelected} className="relative" />}
    </>
  )
}

function SourceGlyph({ source }: { source: BoardCardViewModel['sourceIndicator'] }) {
  if (source === 'web') return <InterfaceIconGlobe className="size-4.5" />
  if (source === null) return <InterfaceIconNote className="size-4.5" />
  return (
    <span role="img" aria-label={cardRecording()} className="text-brand">
      <InterfaceIconWaveform className="size-4.5" />
    </span>
  )
}
