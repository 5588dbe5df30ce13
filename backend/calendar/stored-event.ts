import type { EventTime, Place, Reminder } from '#shared/backend-api/calendar'
import { addDays, type DayRange, daysBetween, laterDay } from '#shared/calendar-domain/day'
import { expandRecurrence } from '#shared/calendar-domain/expand-recurrence'
import { shiftSpanByZonedDays, zonedDayOf } from '#shared/calendar-domain/zoned-time'

/** What one occurrence can have of its own. Null is "none", so that an exception can clear a field. */
export interface EventDetails {
  readonly title: string
  readonly location: string
  readonly locationGeo: Place | null
  readonly remark: string
  readonly reminder: Reminder | null
  readonly reminderMinutes: number | null
}

export interface EventException {
  readonly details?: Partial<EventDetails>
  readonly time?: EventTime
  readonly isDeleted?: true
}

export interface StoredEvent {
  readonly eventId: string
  readonly linkedNoteIds: readonly string[]
  version: number
  details: EventDetails
  /** Of the first occurrence. */
  time: EventTime
  /** Empty for a single event. */
  recurrenceRule: string
  /** By the day of the occurrence in the event's zone. */
  exceptions: Record<string, EventException>
}

export interface Occurrence {
  readonly details: EventDetails
  readonly time: EventTime
  /** Absent for a single event. */
  readonly day?: string
}

const NO_DETAILS: EventDetails = {
  title: '',
  location: '',
  locationGeo: null,
  remark: '',
  reminder: null,
  reminderMinutes: null,
}

export function createStoredEvent(
  fields: Pick<StoredEvent, 'eventId' | 'time'> & Partial<Omit<StoredEvent, 'details'>>,
  details: Partial<EventDetails>,
): StoredEvent {
  const defaults = { version: 0, recurrenceRule: '', exceptions: {}, linkedNoteIds: [] }
  return { ...defaults, ...fields, details: { ...NO_DETAILS, ...details } }
}

export function zoneOf(time: EventTime): string | undefined {
  return time.allDay ? undefined : time.timezone
}

export function startDayOf(time: EventTime): string {
  return time.allDay ? time.startDate : zonedDayOf(time.start, time.timezone)
}

export function moveToDay(time: EventTime, day: string): EventTime {
  const days = daysBetween(startDayOf(time), day)
  if (time.allDay) return { allDay: true, startDate: day, endDate: addDays(time.endDate, days) }
  return { ...time, ...shiftSpanByZonedDays(time, days, time.timezone) }
}

/** The days that the event covers for a viewer in that zone. */
export function coveredDays(time: EventTime, viewerZone: string | undefined): DayRange {
  if (time.allDay) return { from: time.startDate, to: addDays(laterDay(time.startDate, time.endDate), 1) }
  const last = zonedDayOf(Math.max(time.start, time.end - 1), viewerZone)
  return { from: zonedDayOf(time.start, viewerZone), to: addDays(last, 1) }
}

export function occurrenceOn(event: StoredEvent, day: string): Occurrence {
  const exception = event.exceptions[day]
  return {
    day,
    details: { ...event.details, ...exception?.details },
    time: exception?.time ?? moveToDay(event.time, day),
  }
}

/** At least the occurrences that touch the range, in whatever zone it is meant. */
export function occurrencesNear(event: StoredEvent, range: DayRange): Occurrence[] {
  if (event.recurrenceRule === '') return [event]
  const startDay = startDayOf(event.time)
  const covered = coveredDays(event.time, zoneOf(event.time))
  const from = addDays(range.from, -daysBetween(covered.from, covered.to) - 2)
  const ruleDays = expandRecurrence(event.recurrenceRule, startDay, from, addDays(range.to, 2), zoneOf(event.time))
  const movedDays = Object.keys(event.exceptions).filter((day) => event.exceptions[day]?.time && occursOn(event, day))
  // The start counts even where the rule does not name it.
  return [...new Set([startDay, ...(ruleDays ?? []), ...movedDays])]
    .filter((day) => !event.exceptions[day]?.isDeleted)
    .map((day) => occurrenceOn(event, day))
}

export function occursOn({ time, recurrenceRule, exceptions }: StoredEvent, day: string): boolean {
  if (exceptions[day]?.isDeleted) return false
  const startDay = startDayOf(time)
  return day === startDay || expandRecurrence(recurrenceRule, startDay, day, day, zoneOf(time))?.length === 1
}
