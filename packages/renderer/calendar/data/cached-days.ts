import type { QueryClient } from '@tanstack/react-query'
import { z } from 'zod'
import { type DayRange, earlierDay, laterDay, listDays } from '#shared/calendar-domain/day'
import type { CalendarDay, CalendarEvent } from '../model/calendar-event'
import { scheduleDayRange } from '../model/day-placement'
import { uniqueEvents } from '../model/event-identity'
import { calendarQueryKeys } from './calendar-queries'

export type EventListChange = (events: readonly CalendarEvent[], range: DayRange) => readonly CalendarEvent[]

const rangeSchema = z.object({ from: z.string(), to: z.string() })

export function eventsOfDays(days: readonly CalendarDay[]): CalendarEvent[] {
  return uniqueEvents(days.flatMap(({ events }) => events))
}

/** Applies a change to every cached range, so that all views agree. Returns the function that undoes it. */
export function changeCachedEvents(client: QueryClient, change: EventListChange): () => void {
  const previous = client.getQueriesData<CalendarDay[]>({ queryKey: calendarQueryKeys.daysRoot })
  for (const [queryKey, days] of previous) {
    if (days === undefined) continue
    const range = rangeSchema.parse(queryKey[2])
    const events = eventsOfDays(days)
    const changed = change(events, range)
    if (changed !== events) client.setQueryData(queryKey, groupByDay(changed, days, range))
  }
  return () => {
    // An entry that is gone belonged to an account that has signed out.
    for (const [queryKey, days] of previous) client.setQueryData(queryKey, (current: unknown) => current && days)
  }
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
