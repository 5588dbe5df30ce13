import { type CSSProperties, useLayoutEffect, useRef } from 'react'
import { DAY_MINUTES } from '#shared/calendar-domain/day'
import { useGridPreview } from '../drag/drag-visuals'
import { colorStyle, eventLabel, eventTitle, flag } from '../event-look'
import { EventButton, EventMarks } from '../grid/event-button'
import { splitTimedEventByDay } from '../model/day-placement'
import { shortTimeRangeText, startTimeText } from '../time-texts'
import { drawnEnd, MIN_VISIBLE_MIN, type Placement, type TimedBlock } from './day-column-layout'
import type { Interval } from './overlap-clusters'

const HOUR_PX = 56
const TEXT_LINE_PX = 16
/** Below this, title and time share one line. */
const TWO_LINES_MIN = 40
/** From here on, a block without its title would be a large blank area. */
const TALL_MIN = 120
/** Beside its times and its place. Alone in a narrow block, a title takes all the room there is. */
const MAX_TITLE_LINES = 3
/** The widths that a block needs to show its times. Cut off, a time would read as another one. */
const START_TIME_PX = 58
const TIME_RANGE_PX = 108

export const minutePercent = (minute: number) => `${(minute / DAY_MINUTES) * 100}%`

export function placementStyle({ leftPct, widthPct, zIndex }: Placement): CSSProperties {
  return { left: `calc(${leftPct}% + 2px)`, width: `calc(${widthPct}% - 4px)`, zIndex }
}

export function intervalStyle(interval: Interval): CSSProperties {
  const startMin = Math.min(interval.startMin, DAY_MINUTES - MIN_VISIBLE_MIN)
  const minutes = drawnEnd(interval) - interval.startMin
  return { top: `calc(${minutePercent(startMin)} + 1px)`, height: `calc(${minutePercent(minutes)} - 2px)` }
}

function textLines({ startMin, endMin }: Interval): number {
  return Math.floor((((endMin - startMin) / 60) * HOUR_PX - 5) / TEXT_LINE_PX)
}

function BlockTitle({ title, lines }: { title: string; lines: number }) {
  const shownLines = Math.max(1, lines)
  return (
    // A single line is cut between letters: after a whole word, half of it could be empty.
    <span
      className="cal-block-title"
      style={{ WebkitLineClamp: shownLines, wordBreak: shownLines === 1 ? 'break-all' : undefined }}
    >
      {title}
    </span>
  )
}

interface TimedEventBlockProps {
  block: TimedBlock & Placement
  isPast: boolean
  isWritable: boolean
  columnPx: number
}

export function TimedEventBlock({ block, isPast, isWritable, columnPx }: TimedEventBlockProps) {
  const { event, schedule } = block
  const lines = textLines(block)
  const isShort = block.endMin - block.startMin < TWO_LINES_MIN
  const widthPx = (columnPx * block.widthPct) / 100
  const showsFacts = widthPx >= START_TIME_PX
  const edges = [!block.continuesBefore && 'start', !block.continuesAfter && 'end'].filter(Boolean).join(' ')
  return (
    <EventButton
      event={event}
      isPast={isPast}
      className="cal-block cal-bar"
      data-short={flag(isShort)}
      data-tall={flag(block.endMin - block.startMin >= TALL_MIN)}
      data-layered={flag(block.zIndex !== undefined)}
      data-resize-edges={(isWritable && edges) || undefined}
      data-tip={showsFacts ? undefined : eventLabel(event)}
      style={{ ...intervalStyle(block), ...placementStyle(block) }}
    >
      <BlockTitle title={eventTitle(event)} lines={showsFacts ? Math.min(MAX_TITLE_LINES, lines - 1) : lines} />{' '}
      {showsFacts && (
        <span className="cal-block-fact">
          {widthPx >= TIME_RANGE_PX && !isShort ? shortTimeRangeText(schedule) : startTimeText(schedule)}
          <EventMarks event={event} />
        </span>
      )}
      {showsFacts && event.location && lines > 2 && (
        <span className="cal-block-fact">
          <span className="truncate">{event.location}</span>
        </span>
      )}
    </EventButton>
  )
}

/** The draft, or the ghost of a drag, over the day columns. */
export function TimedPreview({ days }: { days: readonly string[] }) {
  const preview = useGridPreview()
  const firstRef = useRef<HTMLDivElement>(null)
  const draftStart = preview?.isDraft && preview.schedule.kind === 'timed' ? preview.schedule.startUtc : null

  useLayoutEffect(() => {
    if (draftStart !== null) firstRef.current?.scrollIntoView({ block: 'nearest' })
  }, [draftStart])

  if (preview?.schedule.kind !== 'timed') return null
  const { schedule, isDraft, isTodo } = preview
  const widthPct = 100 / days.length
  return splitTimedEventByDay(schedule, days).map((segment, index) => (
    <div
      // biome-ignore lint/suspicious/noArrayIndexKey: a dragged piece keeps its element from day to day
      key={index}
      ref={index === 0 ? firstRef : undefined}
      aria-hidden="true"
      data-draft-block={isDraft || undefined}
      data-solid=""
      data-short={flag(segment.endMin - segment.startMin < TWO_LINES_MIN && !isTodo)}
      className={`cal-color cal-item cal-block cal-preview ${isDraft ? '' : 'pointer-events-none'}`}
      style={{
        ...colorStyle(preview),
        ...intervalStyle(segment),
        ...placementStyle({ leftPct: days.indexOf(segment.day) * widthPct, widthPct }),
        ...(isTodo && { paddingTop: 0 }),
      }}
    >
      <BlockTitle
        title={isTodo ? preview.title : eventTitle(preview)}
        lines={Math.min(MAX_TITLE_LINES, textLines(segment) - 1)}
      />
      <span className="cal-block-fact">{isTodo ? startTimeText(schedule) : shortTimeRangeText(schedule)}</span>
    </div>
  ))
}
