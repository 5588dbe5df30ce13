import { useMemo } from 'react'
import { calendarAllDay } from '#renderer/messages/calendar'
import { useGridPreview } from '../drag/drag-visuals'
import { flag } from '../event-look'
import { EventLine, PreviewLine } from '../grid/event-button'
import type { GridProps } from '../grid/grid-props'
import { assignLines, clipToDays, type DaySpan, orderEventsForDays, scheduleDayRange } from '../model/day-placement'
import { clientTargetId } from '../model/event-identity'

export function AllDayRow({ days, today, events }: Pick<GridProps, 'days' | 'today' | 'events'>) {
  const bars = useMemo(() => {
    const allDay = orderEventsForDays(events.filter(({ schedule }) => schedule.kind === 'allDay'))
    return assignLines(
      allDay.flatMap((placed) => {
        const span = clipToDays(placed.range, days)
        return span === null ? [] : { ...placed, ...span }
      }),
    )
  }, [events, days])
  const lineCount = Math.max(1, ...bars.map(({ line }) => line + 1))

  return (
    <div className="flex max-h-28 shrink-0 overflow-y-auto border-y border-border [scrollbar-gutter:stable]">
      <span className="sticky top-0 w-(--cal-gutter) shrink-0 self-start pe-2 pt-2 text-end text-2xs/3 text-subtle-foreground">
        {calendarAllDay()}
      </span>
      <div
        data-allday-row=""
        className="relative grid h-fit min-w-0 flex-1 auto-cols-fr auto-rows-[24px] pt-1"
        style={{
          gridTemplateColumns: `repeat(${days.length}, minmax(0, 1fr))`,
          gridTemplateRows: `repeat(${lineCount}, 24px)`,
        }}
      >
        <div className="absolute inset-0 flex">
          {days.map((day) => (
            <div
              key={day}
              data-allday-day={day}
              data-today={flag(day === today && days.length > 1)}
              className="cal-day flex-1"
            />
          ))}
        </div>
        {bars.map((bar) => (
          <EventLine
            key={clientTargetId(bar.event)}
            event={bar.event}
            place={bar}
            gridRow={bar.line + 1}
            isPast={bar.range.to <= today}
          />
        ))}
        <AllDayPreview days={days} bars={bars} />
      </div>
    </div>
  )
}

function AllDayPreview({ days, bars }: { days: readonly string[]; bars: readonly DaySpan[] }) {
  const preview = useGridPreview()
  const place = preview?.schedule.kind === 'allDay' ? clipToDays(scheduleDayRange(preview.schedule), days) : null
  if (preview === null || place === null) return null
  // A ghost lies over the first line, since the row must not grow under the pointer.
  const line = preview.isDraft ? (assignLines([...bars, place]).at(-1)?.line ?? 0) : 0
  return <PreviewLine preview={preview} place={place} gridRow={line + 1} />
}
