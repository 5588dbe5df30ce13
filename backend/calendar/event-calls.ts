import * as api from '#shared/backend-api/calendar'
import { API_CODE } from '#shared/backend-api/codes'
import { addDays, daysBetween } from '#shared/calendar-domain/day'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import { answerId, answerNothing } from '../http/call-routes'
import { ApiRefusal, HttpRefusal } from '../http/refusals'
import { deleteFromEvent, editEvent } from './edit-series'
import { listCalendar } from './list-days'
import { createStoredEvent, type EventDetails, occursOn, type StoredEvent, startDayOf } from './stored-event'
import { createId } from './todo-store'

const MAX_LISTED_DAYS = 366

const answerNewId = (_account: Account, id: string) => id || null

export function addEventCalls({ routes, sockets }: BackendServices): void {
  function save(account: Account, event: StoredEvent): string {
    account.data.events[event.eventId] = event
    sockets.sendChange(account.name, 'CALENDAR_EVENT_UPDATE', { eventId: event.eventId })
    return event.eventId
  }

  routes.read(api.listCalendarDays, ({ account, headers, body: { startDate, endDate } }) => {
    if (daysBetween(startDate, endDate) >= MAX_LISTED_DAYS) throw new HttpRefusal(400, 'The range is too long')
    const zone = headers['x-timezone']?.toString()
    return { days: listCalendar(account, { from: startDate, to: addDays(endDate, 1) }, zone) }
  })

  routes.change(api.addCalendarEvent, answerId, ({ account, body }) => {
    const fields = { eventId: createId(), time: timeOf(body), recurrenceRule: body.recurrenceRule ?? '' }
    return save(account, createStoredEvent(fields, detailsOf(body)))
  })

  routes.change(api.editCalendarEvent, answerNewId, ({ account, body }) => {
    const event = requireEvent(account, body)
    const day = requireOccurrence(event, body.occurrenceKey)
    const recurrenceRule = body.recurrenceRule === undefined ? event.recurrenceRule : (body.recurrenceRule ?? '')
    const edit = { day, details: detailsOf(body), time: timeOf(body), recurrenceRule }
    const rest = editEvent(event, edit, body.editScope, createId())
    if (rest !== null) save(account, rest)
    event.version += 1
    save(account, event)
    return rest?.eventId ?? ''
  })

  routes.change(api.deleteCalendarEvent, answerNothing, ({ account, body }) => {
    const event = requireEvent(account, body)
    const day = requireOccurrence(event, body.occurrenceKey)
    event.version += 1
    if (!deleteFromEvent(event, day, body.editScope)) delete account.data.events[event.eventId]
    sockets.sendChange(account.name, 'CALENDAR_EVENT_DELETE', { eventId: event.eventId })
    return ''
  })
}

function requireEvent({ data }: Account, { eventId, version }: { eventId: string; version?: number }): StoredEvent {
  const event = data.events[eventId]
  if (event === undefined) throw new ApiRefusal(API_CODE.eventGone, 'No such event')
  if (version !== undefined && version !== event.version) {
    throw new ApiRefusal(API_CODE.eventVersionConflict, 'The event has changed')
  }
  return event
}

/** Returns the day of the named occurrence, or of the first one. */
function requireOccurrence(event: StoredEvent, occurrenceKey: string | undefined): string {
  if (occurrenceKey === undefined || event.recurrenceRule === '') return startDayOf(event.time)
  const day = occurrenceKey.slice(0, 10)
  if (!occursOn(event, day)) throw new ApiRefusal(API_CODE.eventGone, 'No such occurrence')
  return day
}

function timeOf(body: api.EventTime): api.EventTime {
  if (body.allDay ? body.endDate < body.startDate : body.end < body.start) {
    throw new HttpRefusal(400, 'The event ends before it starts')
  }
  return body.allDay
    ? { allDay: true, startDate: body.startDate, endDate: body.endDate }
    : { allDay: false, start: body.start, end: body.end, timezone: body.timezone }
}

function detailsOf(body: api.EventBody): Partial<EventDetails> {
  const { title, location, locationGeo, remark, reminderMinutes } = body
  const reminder = body.reminder?.value === null ? null : body.reminder
  const details = { title, location, locationGeo, remark, reminder, reminderMinutes }
  return Object.fromEntries(Object.entries(details).filter(([, value]) => value !== undefined))
}
