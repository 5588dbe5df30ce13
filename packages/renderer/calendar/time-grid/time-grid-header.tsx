/*
 * Draws the row above the day columns: the time zone at the left, then weekday, day number and a
 * notes button for each day. One day is picked to stand for the time zone of the whole row. Notes
 * are looked up by day, and a day that has some gets a popover whose entries link to the notes.
 * The stable scrollbar gutter and the shared gutter width keep the cells in line with the
 * scrolling grid below.
 */
import { Link } from '@tanstack/react-router'
import { useMemo } from 'react'
import { untitledNameOf } from '#renderer/data/notes/note-display-title'
import { InterfaceIconNote } from '#renderer/icons/interface-icons'
import { calendarDayNotes } from '#renderer/messages/calendar'
import { dayLabel, weekdayShort, zoneLabel } from '#renderer/messages/date-texts'
import { useLocale } from '#renderer/messages/locale'
import { buttonClassNames } from '#renderer/ui/button'
import { Popover, PopoverContent, PopoverTrigger } from '#renderer/ui/popover'
import type { DayNote } from '#shared/backend-api/calendar'
import { dayParts, localInstant } from '#shared/calendar-domain/day'
import type { CalendarEvents } from '../data/use-calendar-events'

/** Clocks change at night, so noon has the offset of most of the day. */
const NOON_MIN = 720

interface TimeGridWeekHeaderProps extends Pick<CalendarEvents, 'notesByDay'> {
  days: readonly string[]
  today: string
}

export function TimeGridWeekHeader({ days, today, notesByDay }: TimeGridWeekHeaderProps) {
  const { locale } = useLocale()
  // The offset can differ between days, yet the row has room for one. Today decides when it is
  // shown, otherwise the middle day: index 3 of seven. With no days at all, today is used again.
  const zoneDay = days.includes(today) ? today : (days[Math.floor(days.length / 2)] ?? today)
  // Only the chosen day and the locale matter here, so other renders reuse the text.
  const zone = useMemo(() => zoneLabel(localInstant(zoneDay, NOON_MIN), locale), [zoneDay, locale])
  return (
    <div className="flex h-20 shrink-0 overflow-hidden [scrollbar-gutter:stable]">
      <div className="flex w-(--cal-gutter) shrink-0 flex-col items-end justify-center pe-2 pt-3.5 text-2xs/3.5 text-subtle-foreground">
        <span>{zone.abbreviation}</span>
        <span>{zone.offset}</span>
      </div>
      {days.map((day) => {
        // Today's red weekday and bold number appear in both views, but the tint needs a second
        // day to stand out from.
        const isToday = day === today
        // A day without an entry counts as one without notes, and the button is left out.
        const notes = notesByDay.get(day) ?? []
        return (
          <div
            key={day}
            className={`@container/day min-w-0 flex-1 rounded-t-lg ps-2.5 pe-1.5 pt-3.5 max-sm:ps-1 max-sm:pe-0 ${isToday && days.length > 1 ? 'bg-(--cal-tint)' : ''}`}
          >
            <div className={`text-xs ${isToday ? 'font-semibold text-event-red' : 'text-muted-foreground'}`}>
              {weekdayShort(day, locale)}
            </div>
            <div className={`mt-1 flex h-8 items-center ${days.length > 1 ? 'justify-between' : 'gap-3'}`}>
              <span
                className={`text-xl tabular-nums ${isToday ? 'font-semibold' : ''} ${day < today ? 'text-subtle-foreground' : ''}`}
              >
                {dayParts(day).dayOfMonth}
              </span>
              {notes.length > 0 && <DayNotesPopover heading={dayLabel(day, locale)} notes={notes} />}
            </div>
          </div>
        )
      })}
    </div>
  )
}

/**
 * The button adapts to the width of its day cell, not of the window: at 58px or less the number
 * goes, at 48px or less the whole button. The aria-label carries the count, so it is still
 * announced when only the icon is left. A title that is missing or only spaces is replaced by a
 * name made from the audio duration.
 */
function DayNotesPopover({ heading, notes }: { heading: string; notes: readonly DayNote[] }) {
  return (
    <Popover>
      <PopoverTrigger
        aria-label={calendarDayNotes({ count: notes.length })}
        className={buttonClassNames({
          variant: 'ghost',
          size: 'sm',
          className: 'gap-0.75 px-1 font-normal text-subtle-foreground tabular-nums @max-[48px]/day:hidden',
        })}
      >
        <InterfaceIconNote className="size-3.5" />
        <span className="@max-[58px]/day:hidden">{notes.length}</span>
      </PopoverTrigger>
      <PopoverContent align="start" aria-label={heading} className="max-h-[min(24rem,var(--available-height))] p-1">
        <h2 className="px-2 py-1 text-xs/5 font-medium text-muted-foreground">{heading}</h2>
        {notes.map(({ noteId, title, summary, audioDuration }) => (
          <Link
            key={noteId}
            to="/boards/$noteId"
            params={{ noteId }}
            className="block rounded-sm px-2 py-1.5 -outline-offset-2 outline-ring hover:bg-accent focus-visible:outline-2"
          >
            <span className="block truncate font-serif text-sm font-semibold">
              {title?.trim() || untitledNameOf(audioDuration)}
            </span>
            {summary && <span className="line-clamp-2 text-xs text-muted-foreground">{summary}</span>}
          </Link>
        ))}
      </PopoverContent>
    </Popover>
  )
}
