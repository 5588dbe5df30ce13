import type { QueryKey } from '@tanstack/react-query'
import { z } from 'zod'
import { type DayRange, earlierDay, laterDay, listDays } from '#shared/calendar-domain/day'
import type { CalendarDay, CalendarEvent } from '../model/calendar-event'
import { scheduleDayRange } from '../model/day-placement'
import { uniqueEvents } from '../model/event-identity'

export type EventListChange = (events: readonly CalendarEvent[], range: DayRange) => readonly CalendarEvent[]

const rangeSchema = z.object({ from: z.string(), to: z.string() })

export function eventsOfDays(days: readonly CalendarDay[]): CalendarEvent[] {
  return uniqueEvents(days.flatMap(({ events }) => events))
}

/** Applies a change to the days of a range. A range that it does not reach stays the very same. */
export function changeDays(days: readonly CalendarDay[], queryKey: QueryKey, change: EventListChange) {
  const range = rangeSchema.parse(queryKey[2])
  const events = eventsOfDays(days)
  const changed = change(events, range)
  return changed === events ? days : groupByDay(changed, days, range)
}

function groupByDay(events: readonly CalendarEvent[], days: readonly CalendarDay[], range: DayRange): CalendarDay[] {
  const byDay = new Map(listDays(range).map((day): [string, CalendarEvent[]] => [day, []]))
  for (const event of events) {
    const { from, to } = scheduleDayRange(event.schedule)
    const shown = { from: laterDay(from, range.from), to: earlierDay(to, range.to) }
    for (const day of listDays(shown)) byDay.get(day)?.push(event)
  }
  return [...byDay]
    .map(([date, dayEvents]) => ({
      date,
      events: dayEvents,
      notes: days.find((day) => day.date === date)?.notes ?? [],
    }))
    .filter((day) => day.events.length + day.notes.length > 0)
}
