/*
 * Converts an edited event into the body sent to the backend. Throughout, undefined means that a
 * field is omitted and null that it is cleared, so the helpers keep the two apart until
 * `withoutUndefined` drops the former.
 */
import type { EventBody, EventTime, Place } from '#shared/backend-api/calendar'
import { addDays, laterDay } from '#shared/calendar-domain/day'
import {
  type CalendarEventDraft,
  type CalendarEventSchedule,
  isReminderCleared,
  type LocationGeo,
  type ScopeChoice,
  withoutUndefined,
} from './calendar-event'

export function toCalendarEventBody(draft: CalendarEventDraft & ScopeChoice): EventBody {
  return withoutUndefined({
    ...toEventTime(draft.schedule),
    ...toReminderFields(draft),
    title: draft.title,
    location: draft.location,
    locationGeo: serializeLocationGeo(draft.locationGeo),
    remark: draft.remark ?? draft.note,
    // An empty rule is sent, too: it ends the series.
    recurrenceRule: draft.editScope === 'single' ? undefined : draft.recurrenceRule,
    calendarId: draft.calendarId,
  })
}

export function toEventTime(schedule: CalendarEventSchedule): EventTime {
  if (schedule.kind === 'allDay') {
    const { date, endDate } = schedule
    // The backend's end day is inclusive: an exclusive end of 2024-05-04 is sent as 2024-05-03,
    // and never earlier than the start.
    return { allDay: true, startDate: date, endDate: endDate ? laterDay(date, addDays(endDate, -1)) : date }
  }
  const start = Date.parse(schedule.startUtc)
  // An end before the start is raised to the start, giving a length of zero.
  return { allDay: false, start, end: Math.max(start, Date.parse(schedule.endUtc)), timezone: schedule.timeZone }
}

function toReminderFields(draft: CalendarEventDraft): Pick<EventBody, 'reminder' | 'reminderMinutes'> {
  if (isReminderCleared(draft)) return { reminder: { value: null, enabled: false }, reminderMinutes: null }
  // A missing number becomes -1 and is omitted, while 0 is a real value and is sent.
  const minutes = draft.reminderMinutes ?? -1
  return { reminder: draft.reminder ?? undefined, reminderMinutes: minutes >= 0 ? minutes : undefined }
}

/** Null clears the place on the server, undefined leaves it as it is. */
export function serializeLocationGeo(geo: LocationGeo | null | undefined): Place | null | undefined {
  if (!geo) return geo
  const name = geo.name?.trim() || undefined
  const address = geo.address?.trim() || undefined
  // One coordinate alone is useless, so both are sent or neither.
  const hasCoordinates = Number.isFinite(geo.lat) && Number.isFinite(geo.lng)
  // A coordinate type by itself describes no place, so the stored one is left as it is.
  if (!name && !address && !hasCoordinates) return undefined
  return withoutUndefined({
    name,
    address,
    ...(hasCoordinates && { lat: geo.lat, lng: geo.lng }),
    coord_type: geo.coordType,
  })
}
