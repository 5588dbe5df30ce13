import { isDay } from '#shared/calendar-domain/day'
import type { SeriesStart } from '#shared/calendar-domain/rrule'
import { zonedDayOf } from '#shared/calendar-domain/zoned-time'
import type { CalendarEvent, CalendarEventSchedule, ExternalProvider } from './calendar-event'

const INSTANCE_SEPARATOR = '::'

/** The id of the stored event, without the part that names one occurrence. */
export function rawEventId(id: string): string {
  return id.split(INSTANCE_SEPARATOR, 1)[0] ?? id
}

/** Tells the displayed events apart. */
export function clientTargetId({ instanceKey, id }: Pick<CalendarEvent, 'id' | 'instanceKey'>): string {
  return instanceKey ?? id
}

export function buildInstanceKey(id: string, occurrenceKey: string | undefined): string {
  return occurrenceKey === undefined ? id : rawEventId(id) + INSTANCE_SEPARATOR + occurrenceKey
}

export function isTemporaryId(id: string): boolean {
  return /^temp[-_]/.test(id)
}

export function isPreview(event: CalendarEvent): boolean {
  return event.recurrencePreview === true || event.id.startsWith('preview_')
}

export function providerOf({ source }: Pick<CalendarEvent, 'source'>): ExternalProvider | undefined {
  return source === 'app' ? undefined : source
}

export function seriesIdOf(event: CalendarEvent): string | undefined {
  return event.seriesEventId ?? (event.recurrenceRule ? rawEventId(event.id) : undefined)
}

export function isRecurring(event: CalendarEvent): boolean {
  return seriesIdOf(event) !== undefined
}

export function isSameSeries(a: CalendarEvent, b: CalendarEvent): boolean {
  if (providerOf(a) !== providerOf(b)) return false
  // Until there is an answer, the parts of a split series have the same id.
  if (providerOf(a) === undefined) return rawEventId(a.id) === rawEventId(b.id) && a.recurrenceRule === b.recurrenceRule
  return a.calendarId === b.calendarId && isRecurring(a) && seriesIdOf(a) === seriesIdOf(b)
}

export function eventTimeZone({ timezone, schedule }: CalendarEvent): string | undefined {
  return timezone ?? (schedule.kind === 'timed' ? schedule.timeZone : undefined)
}

/** The first day in the schedule's own zone, in which its series repeats. It can differ from the day on screen. */
export function scheduleDay(schedule: CalendarEventSchedule): string {
  return schedule.kind === 'allDay' ? schedule.date : zonedDayOf(Date.parse(schedule.startUtc), schedule.timeZone)
}

export function scheduleStart(schedule: CalendarEventSchedule): SeriesStart {
  const day = scheduleDay(schedule)
  return schedule.kind === 'allDay' ? { day, allDay: true } : { day, allDay: false, timeZone: schedule.timeZone }
}

export function resolveOccurrenceKey(event: CalendarEvent): string | undefined {
  const key = [event.occurrenceKey, event.originalStartDate].find((candidate) => isDay(candidate?.slice(0, 10)))
  if (key !== undefined || event.originalStart === undefined) return key
  return zonedDayOf(event.originalStart, eventTimeZone(event))
}

/** The event's place in its series, which stays when the occurrence is moved by itself. */
export function occurrenceDay(event: CalendarEvent): string {
  return resolveOccurrenceKey(event)?.slice(0, 10) ?? scheduleDay(event.schedule)
}

/** The event's place in its series as it was listed, which stays while a move of the rest of the series has no answer. */
export function listedDay(event: CalendarEvent): string {
  const [, day] = clientTargetId(event).split(INSTANCE_SEPARATOR)
  return day?.slice(0, 10) ?? occurrenceDay(event)
}

/** The backend lists an event under every day that it covers. */
export function uniqueEvents(events: readonly CalendarEvent[]): CalendarEvent[] {
  return [...new Map(events.map((event) => [clientTargetId(event), event])).values()]
}
