import { addDays, type DayRange, daysBetween } from '#shared/calendar-domain/day'
import { expandRecurrence } from '#shared/calendar-domain/expand-recurrence'
import { shiftSpanByZonedDays } from '#shared/calendar-domain/zoned-time'
import type { CalendarEvent, CalendarEventSchedule } from '../model/calendar-event'
import { buildInstanceKey, eventTimeZone, providerOf, rawEventId, scheduleDay } from '../model/event-identity'

/** A timed schedule keeps its time of day in its own zone, whatever the device's clock does in between. */
export function shiftScheduleByDays(schedule: CalendarEventSchedule, days: number): CalendarEventSchedule {
  if (days === 0) return schedule
  if (schedule.kind === 'allDay') {
    const { date, endDate } = schedule
    return { kind: 'allDay', date: addDays(date, days), ...(endDate && { endDate: addDays(endDate, days) }) }
  }
  const span = { start: Date.parse(schedule.startUtc), end: Date.parse(schedule.endUtc) }
  const { start, end } = shiftSpanByZonedDays(span, days, schedule.timeZone)
  return { ...schedule, startUtc: new Date(start).toISOString(), endUtc: new Date(end).toISOString() }
}

/** The range is in the event's zone and includes its `to`. A rule outside the subset gives the event alone. */
export function expandEventOccurrences(event: CalendarEvent, range?: DayRange): CalendarEvent[] {
  if (range === undefined || !event.recurrenceRule?.trim()) return [event]
  const startDay = scheduleDay(event.schedule)
  const days = expandRecurrence(event.recurrenceRule, startDay, range.from, range.to, eventTimeZone(event))
  return days?.map((day) => toOccurrence(event, day, daysBetween(startDay, day))) ?? [event]
}

/** As shown in a range of the device's zone. The series has its own, so a day more is expanded on each side. */
export function expandInRange(event: CalendarEvent, { from, to }: DayRange): CalendarEvent[] {
  return expandEventOccurrences(event, { from: addDays(from, -1), to })
}

function toOccurrence(event: CalendarEvent, day: string, offset: number): CalendarEvent {
  const occurrence = { ...event, occurrenceKey: day, schedule: shiftScheduleByDays(event.schedule, offset) }
  if (providerOf(event) === undefined) return { ...occurrence, instanceKey: buildInstanceKey(event.id, day) }
  if (offset === 0) return event
  const seriesEventId = rawEventId(event.id)
  const id = `preview_${seriesEventId}_${day}`
  const { instanceKey: _, ...preview } = occurrence
  return { ...preview, id, clientEventId: id, seriesEventId, recurrencePreview: true, editScopes: [] }
}
