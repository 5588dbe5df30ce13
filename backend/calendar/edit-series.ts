import { isDeepStrictEqual } from 'node:util'
import type { EventTime } from '#shared/backend-api/calendar'
import { addDays, daysBetween, startOfMonth } from '#shared/calendar-domain/day'
import { firstMatchingDay } from '#shared/calendar-domain/expand-recurrence'
import { buildRecurrenceRule, parseRecurrence } from '#shared/calendar-domain/rrule'
import {
  type EventDetails,
  type EventException,
  moveToDay,
  occurrenceOn,
  type StoredEvent,
  startDayOf,
  zoneOf,
} from './stored-event'

/** An edit as it was made on the occurrence of `day`. */
export interface SeriesEdit {
  readonly day: string
  readonly details: Partial<EventDetails>
  readonly time: EventTime
  readonly recurrenceRule: string
}

/** Clients send every field. Only those that differ from the edited occurrence may reach the others. */
function changedDetails(event: StoredEvent, { day, details }: SeriesEdit): Partial<EventDetails> {
  const shown = new Map(Object.entries(occurrenceOn(event, day).details))
  return Object.fromEntries(
    Object.entries(details).filter(([name, value]) => !isDeepStrictEqual(value, shown.get(name))),
  )
}

export function editOccurrence(event: StoredEvent, edit: SeriesEdit): void {
  const isMoved = !isDeepStrictEqual(edit.time, moveToDay(event.time, edit.day))
  const details = { ...event.exceptions[edit.day]?.details, ...changedDetails(event, edit) }
  event.exceptions[edit.day] = { details, ...(isMoved && { time: edit.time }) }
}

export function editWholeSeries(event: StoredEvent, edit: SeriesEdit): void {
  const changes = changedDetails(event, edit)
  const shift = daysBetween(edit.day, startDayOf(edit.time))
  // An occurrence that was moved by itself does not pass its time on, unless this edit changed it.
  const isRetimed = !isDeepStrictEqual(edit.time, moveToDay(occurrenceOn(event, edit.day).time, startDayOf(edit.time)))
  const startDay = seriesStartAfter(event, edit, shift)
  event.details = { ...event.details, ...changes }
  event.time = edit.recurrenceRule === '' ? edit.time : moveToDay(isRetimed ? edit.time : event.time, startDay)
  event.exceptions = carryExceptions(event.exceptions, edit, { shift, changes, keepsTimes: shift === 0 && !isRetimed })
  event.recurrenceRule = edit.recurrenceRule
}

/** Ends the series before the edited occurrence and returns the new series that starts with it. */
export function splitSeries(event: StoredEvent, edit: SeriesEdit, eventId: string): StoredEvent {
  const later = Object.entries(event.exceptions).filter(([day]) => day >= edit.day)
  const time = moveToDay(event.time, edit.day)
  const rest = { ...event, eventId, version: 0, time, exceptions: Object.fromEntries(later) }
  editFromStart(rest, edit)
  endSeriesBefore(event, edit.day)
  return rest
}

/** The edited occurrence is the first one, and the series starts exactly where it was put. */
export function editFromStart(event: StoredEvent, edit: SeriesEdit): void {
  const isInPlace = isDeepStrictEqual(edit.time, occurrenceOn(event, edit.day).time)
  if (isInPlace && edit.recurrenceRule === event.recurrenceRule) {
    editWholeSeries(event, { ...edit, time: moveToDay(edit.time, edit.day) })
    return
  }
  editWholeSeries(event, edit)
  const startDay = startDayOf(edit.time)
  event.time = edit.time
  event.exceptions[startDay] = { details: event.exceptions[startDay]?.details }
}

export function endSeriesBefore(event: StoredEvent, day: string): void {
  const start = { day: startDayOf(event.time), allDay: event.time.allDay, timeZone: zoneOf(event.time) }
  const rule = parseRecurrence(event.recurrenceRule, start.day, start.timeZone)
  if (rule !== null) event.recurrenceRule = buildRecurrenceRule({ ...rule, untilDate: addDays(day, -1) }, start)
  event.exceptions = Object.fromEntries(Object.entries(event.exceptions).filter(([key]) => key < day))
}

function seriesStartAfter(event: StoredEvent, edit: SeriesEdit, shift: number): string {
  const shifted = addDays(startDayOf(event.time), shift)
  if (shift === 0 && edit.recurrenceRule === event.recurrenceRule) return shifted
  const rule = parseRecurrence(edit.recurrenceRule, startDayOf(edit.time), zoneOf(edit.time))
  // The "second Wednesday" of the first month can lie before its second Tuesday.
  const from = rule?.monthlyMode === 'nthWeekday' && shift !== 0 ? startOfMonth(shifted) : shifted
  return (rule && firstMatchingDay(rule, from)) ?? shifted
}

function carryExceptions(
  exceptions: Record<string, EventException>,
  edit: SeriesEdit,
  { shift, changes, keepsTimes }: { shift: number; changes: Partial<EventDetails>; keepsTimes: boolean },
): Record<string, EventException> {
  if (edit.recurrenceRule === '') return {}
  const carried = Object.entries(exceptions).map(([day, { details = {}, time, isDeleted }]) => {
    const own = Object.fromEntries(Object.entries(details).filter(([name]) => !(name in changes)))
    return [addDays(day, shift), { details: own, isDeleted, time: keepsTimes ? time : undefined }] as const
  })
  return Object.fromEntries(carried)
}
