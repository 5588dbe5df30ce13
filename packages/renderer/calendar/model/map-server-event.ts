import type { ServerEvent, ServerPlace } from '#shared/backend-api/calendar'
import { SYNC_STATUSES } from '#shared/backend-api/external-calendars'
import { addDays, isDay } from '#shared/calendar-domain/day'
import { deviceTimeZone } from '#shared/calendar-domain/zoned-time'
import { reminderToMinutes } from '../reminders/reminder'
import {
  type CalendarEvent,
  type CalendarEventSchedule,
  DEFAULT_EVENT_COLOR,
  EVENT_COLORS,
  type EventColor,
  EXTERNAL_PROVIDERS,
  type LocationGeo,
  withoutUndefined,
} from './calendar-event'
import { buildInstanceKey } from './event-identity'

interface MappingOptions {
  readonly defaultSource?: CalendarEvent['source']
  readonly localColors?: Readonly<Record<string, EventColor>>
}

const SOURCES = ['app', ...EXTERNAL_PROVIDERS] as const

const text = (value: string | undefined) => (value?.trim() ? value : undefined)

export function mapEventSchedule(event: ServerEvent): CalendarEventSchedule | null {
  const { allDay, startDate, endDate, start, end } = event
  if (allDay === undefined) return null
  if (allDay) {
    if (!isDay(startDate)) return null
    if (!endDate || endDate === startDate) return { kind: 'allDay', date: startDate }
    return isDay(endDate) ? { kind: 'allDay', date: startDate, endDate: addDays(endDate, 1) } : null
  }
  const [startUtc, endUtc] = [start, end].map((atMs): string | null => new Date(atMs ?? Number.NaN).toJSON())
  if (!startUtc || !endUtc) return null
  return { kind: 'timed', startUtc, endUtc, timeZone: text(event.timezone) ?? deviceTimeZone() }
}

/** Returns null for a record without an id or a usable time. */
export function mapServerCalendarEvent(event: ServerEvent, options: MappingOptions = {}): CalendarEvent | null {
  const id = text(event.eventId)
  const schedule = mapEventSchedule(event)
  if (id === undefined || schedule === null) return null

  const namedSource = text(event.source)?.toLowerCase() ?? options.defaultSource
  const source = SOURCES.find((name) => name === namedSource)
  const isExternal = namedSource !== undefined && source !== 'app'
  const isUnsupported = isExternal && source === undefined
  const calendarId = text(event.calendarId)
  const key = buildInstanceKey(id, text(event.occurrenceKey))

  return withoutUndefined<CalendarEvent>({
    id,
    instanceKey: text(event.instanceKey) ?? (isExternal ? `${namedSource}:${calendarId ?? 'primary'}:${key}` : key),
    schedule,
    source,
    calendarId,
    title: event.title ?? '',
    createdAt: '',
    updatedAt: '',
    version: event.version,
    timezone: text(event.timezone),
    color: isExternal ? colorOfCalendar(calendarId) : (options.localColors?.[id] ?? DEFAULT_EVENT_COLOR),
    colorHex: normalizeColorHex(event.backgroundColor),
    calendarName: text(event.calendarName),
    accountEmail: text(event.accountEmail),
    writable: event.writable ?? (isUnsupported ? false : source === 'app' || undefined),
    readOnlyReason: text(event.readOnlyReason),
    icalUID: text(event.icalUID) ?? text(event.iCalUID),
    htmlLink: text(event.htmlLink),
    linkedNotes: event.linkedNotes,
    location: text(event.location),
    locationGeo: parseLocationGeo(event.locationGeo),
    remark: text(event.remark),
    note: text(event.remark),
    reminder: event.reminder,
    reminderMinutes: event.reminderMinutes ?? (event.reminder && reminderToMinutes(event.reminder)),
    reminderSyncStatus: event.reminderSyncStatus,
    ...mapSeriesFields(event),
    ...mapSyncFields(event),
  })
}

function mapSeriesFields(event: ServerEvent) {
  return {
    recurrenceRule: text(event.recurrenceRule),
    recurrenceInSubset: event.recurrenceInSubset,
    recurrencePreview: event.recurrencePreview,
    recurrencePreviewComplete: event.recurrencePreviewComplete,
    seriesEventId: text(event.seriesEventId),
    occurrenceKey: text(event.occurrenceKey),
    originalStart: event.originalStart,
    originalStartDate: text(event.originalStartDate),
    editScopes: event.editScopes,
  }
}

function mapSyncFields(event: ServerEvent) {
  return {
    clientEventId: text(event.clientEventId),
    operationId: text(event.operationId),
    blockingOperationId: text(event.blockingOperationId) ?? text(event.rootOperationId),
    syncStatus: SYNC_STATUSES.find((status) => status === event.syncStatus?.trim().toLowerCase()),
    syncErrorCode: event.syncErrorCode,
    syncError: text(event.syncError),
    syncDeleted: event.syncDeleted,
    syncPartial: event.syncPartial,
  }
}

export function parseLocationGeo(place: ServerPlace | undefined): LocationGeo | undefined {
  if (place === undefined) return undefined
  const { lat, lng } = place
  const name = text(place.name)?.trim()
  const address = text(place.address)?.trim()
  if ((name ?? address ?? lat ?? lng) === undefined) return undefined
  return withoutUndefined({ name, address, lat, lng, coordType: place.coord_type ?? place.coordType })
}

/** The value goes into a style, so nothing but a hex color passes. */
export function normalizeColorHex(value: string | undefined): string | undefined {
  const digits = /^#?([\da-f]{3}|[\da-f]{6})$/i.exec(value?.trim() ?? '')?.[1]
  return digits && `#${digits.toLowerCase()}`
}

export function colorOfCalendar(calendarId = ''): EventColor {
  const hash = [...calendarId].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) >>> 0, 0)
  return EVENT_COLORS[hash % EVENT_COLORS.length] ?? DEFAULT_EVENT_COLOR
}
