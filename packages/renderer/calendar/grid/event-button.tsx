import { type ComponentProps, useSyncExternalStore } from 'react'
import {
  InterfaceIconChevronLeft,
  InterfaceIconChevronRight,
  InterfaceIconRepeat,
} from '#renderer/icons/interface-icons'
import { StatusIconWarning } from '#renderer/icons/status-icons'
import { localMinuteOf } from '#shared/calendar-domain/day'
import type { GridPreview } from '../drag/drag-visuals'
import { colorStyle, eventLabel, eventTitle, flag } from '../event-look'
import type { CalendarEvent } from '../model/calendar-event'
import type { DaySpan } from '../model/day-placement'
import { clientTargetId, isRecurring } from '../model/event-identity'
import { isSyncFailed } from '../model/writability'
import { useCalendarSession } from '../page/calendar-session'
import { eventDaysText, shortMinuteText } from '../time-texts'

interface EventButtonProps extends ComponentProps<'button'> {
  event: CalendarEvent
  isPast: boolean
}

/** Any drawing of an event on the grid. It opens the detail card, and is solid while that is open. */
export function EventButton({ event, isPast, className, style, ...props }: EventButtonProps) {
  const { cards } = useCalendarSession()
  const eventId = clientTargetId(event)
  const isOpen = useSyncExternalStore(cards.detail.subscribe, () => cards.detail.get()?.eventId === eventId)
  return (
    <button
      type="button"
      aria-label={eventLabel(event)}
      data-event-id={eventId}
      data-past={flag(isPast)}
      data-solid={flag(isOpen)}
      className={`cal-color cal-item ${className}`}
      style={{ ...colorStyle(event), ...style }}
      onClick={({ currentTarget }) => cards.openDetail(eventId, currentTarget)}
      {...props}
    />
  )
}

export function EventMarks({ event }: { event: CalendarEvent }) {
  return (
    <>
      {isRecurring(event) && <InterfaceIconRepeat aria-hidden className="size-3 shrink-0" />}
      {isSyncFailed(event) && <StatusIconWarning aria-hidden className="size-3 shrink-0 text-destructive" />}
    </>
  )
}

function lineProps({ startIndex, span, continuesLeft, continuesRight }: DaySpan, gridRow: number) {
  return {
    'data-from-before': flag(continuesLeft),
    'data-goes-on': flag(continuesRight),
    style: { gridRow, gridColumn: `${startIndex + 1} / span ${span}` },
  }
}

interface EventLineProps {
  event: CalendarEvent
  place: DaySpan
  gridRow: number
  isPast: boolean
  showsTime?: boolean
}

/** An event on one line of a row of days: a bar, or a dot and a time when it stays within a day. */
export function EventLine({ event, place, gridRow, isPast, showsTime }: EventLineProps) {
  const { schedule } = event
  const { span, continuesLeft, continuesRight } = place
  const startsHere = schedule.kind === 'timed' && !continuesLeft
  const time = startsHere && showsTime && shortMinuteText(localMinuteOf(schedule.startUtc))
  const isDot = startsHere && span === 1 && !continuesRight
  return (
    <EventButton
      event={event}
      isPast={isPast}
      aria-label={`${eventLabel(event)}, ${eventDaysText(schedule)}`}
      className="cal-line"
      data-timed={flag(isDot)}
      {...lineProps(place, gridRow)}
    >
      {isDot && <span className="cal-dot" />}
      {continuesLeft && <InterfaceIconChevronLeft aria-hidden className="size-3 shrink-0" />}
      <span className="truncate">{eventTitle(event)}</span>
      {!isDot && <EventMarks event={event} />}
      {time && <span className="cal-line-time">{time}</span>}
      {continuesRight && (
        <InterfaceIconChevronRight aria-hidden className={`size-3 shrink-0 ${time ? '' : 'ms-auto'}`} />
      )}
    </EventButton>
  )
}

/** The draft, or the ghost of a drag, on one line. */
export function PreviewLine({ preview, place, gridRow }: { preview: GridPreview; place: DaySpan; gridRow: number }) {
  const { schedule, isDraft } = preview
  const { style, ...edges } = lineProps(place, gridRow)
  return (
    <div
      aria-hidden="true"
      data-draft-block={isDraft || undefined}
      data-solid={flag(isDraft)}
      className="cal-color cal-item cal-line cal-bar cal-preview"
      style={{ ...colorStyle(preview), ...style }}
      {...edges}
    >
      {schedule.kind === 'timed' && !place.continuesLeft && (
        <span className="shrink-0 text-2xs">{shortMinuteText(localMinuteOf(schedule.startUtc))}</span>
      )}
      <span className="truncate">{preview.isTodo ? preview.title : eventTitle(preview)}</span>
    </div>
  )
}
