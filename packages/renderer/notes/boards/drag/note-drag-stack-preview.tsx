import { type CSSProperties, useEffect, useState } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { NoteRecord } from '#shared/backend-api/notes'
import { BoardCard } from '../cards/board-card'

const MAX_CARDS_BEHIND = 4
const DEFAULT_WIDTH = 220
const GATHER_DELAY_MS = 10

type CardRect = Pick<DOMRect, 'left' | 'top' | 'width'>

export interface NoteDragStack {
  readonly primaryNote: NoteRecord
  readonly activeNotes: readonly NoteRecord[]
  /** Where the cards were when the drag began. Cards far from the screen have no rectangle. */
  readonly activeNoteRects: ReadonlyMap<string, CardRect>
}

function styleBehind(position: number, isGathered: boolean, primary?: CardRect, own?: CardRect): CSSProperties {
  const depth = position + 1
  const isMeasured = primary !== undefined && own !== undefined
  const base = { width: isMeasured ? own.width : DEFAULT_WIDTH, zIndex: -depth }
  if (!isGathered) {
    return { ...base, translate: isMeasured ? `${own.left - primary.left}px ${own.top - primary.top}px` : '0 0' }
  }
  return {
    ...base,
    translate: `${depth * 8}px ${depth * 8}px`,
    rotate: `${(4 + 2 * position) * (position % 2 === 0 ? 1 : -1)}deg`,
    scale: 1 - 0.05 * depth,
    opacity: 1 - 0.15 * depth,
  }
}

/** The dragged cards fly together into a stack of at most five, with the full count on a badge. */
export function NoteDragStackPreview({ primaryNote, activeNotes, activeNoteRects }: NoteDragStack) {
  const [isGathered, setGathered] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setGathered(true), GATHER_DELAY_MS)
    return () => clearTimeout(timer)
  }, [])

  const primaryRect = activeNoteRects.get(primaryNote.id)
  const behind = activeNotes.filter(({ id }) => id !== primaryNote.id).slice(0, MAX_CARDS_BEHIND)
  return (
    <div aria-hidden="true" data-testid="note-drag-stack" className="relative isolate origin-top-left">
      <div
        style={{ width: primaryRect?.width ?? DEFAULT_WIDTH }}
        className="transition-opacity duration-150 starting:opacity-0"
      >
        <BoardCard note={primaryNote} showPinned={false} className="shadow-raised" />
      </div>
      {behind.map((note, position) => (
        <div
          key={note.id}
          style={styleBehind(position, isGathered, primaryRect, activeNoteRects.get(note.id))}
          className="absolute inset-y-0 left-0 transition-all duration-200 ease-[cubic-bezier(0.2,0.8,0.2,1)] motion-reduce:transition-none"
        >
          <BoardCard note={note} showPinned={false} className="h-full overflow-hidden shadow-raised" />
        </div>
      ))}
      <span
        className={joinClassNames(
          'absolute -top-2 -right-2 grid h-6 min-w-6 place-items-center rounded-full bg-primary px-1.5',
          'text-xs font-semibold text-primary-foreground tabular-nums transition-[scale] duration-300 motion-reduce:transition-none',
          !isGathered && 'scale-0',
        )}
      >
        {activeNotes.length}
      </span>
    </div>
  )
}
