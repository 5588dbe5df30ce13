/*
 * Follows events from server record to model and back to the request body, and checks who may edit
 * them. Records pass through the real schemas first, so the lenient parsing is tested together
 * with the mapping. The accounts below serve both the writability table and the list of calendars
 * offered in the editor.
 */
import { expect, test } from 'vitest'
import { serverEventSchema } from '#shared/backend-api/calendar'
import { resolveEventReadOnlyState } from '../detail/read-only-state'
import { buildWritableCalendarList, calendarLabel, findCalendar } from '../editor/writable-calendars'
import { allDay, event, MONDAY } from '../events.fixture'
import { mapCalendarAccount, parseExternalProviderList } from './calendar-account'
import type { CalendarEvent } from './calendar-event'
import { serializeLocationGeo, toCalendarEventBody } from './event-body'
import { mapServerCalendarEvent } from './map-server-event'
import { markEventSynced, PENDING_SYNC_REASON, resolveEventWritability } from './writability'

const map = (record: object) => mapServerCalendarEvent(serverEventSchema.parse(record), { defaultSource: 'app' })
const days = { eventId: 'e', allDay: true, startDate: '2024-05-01' }

test.each([
  ['2024-05-03', '2024-05-04'],
  ['2024-05-01', undefined],
])('the last day %s becomes an exclusive end and is sent back as it came', (endDate, exclusiveEnd) => {
  const mapped = map({ ...days, endDate })
  expect(mapped?.schedule).toEqual({ kind: 'allDay', date: '2024-05-01', endDate: exclusiveEnd })
  // The round trip must be exact: the 3rd becomes an exclusive 4th and is sent as the 3rd again,
  // while a one-day event holds no end in the model but still sends one.
  expect(mapped && toCalendarEventBody(mapped)).toEqual({ title: '', allDay: true, startDate: '2024-05-01', endDate })
})

test('a record without an id or a time is dropped, and a bad optional field is left out', () => {
  // A blank id, a day that does not exist, and a start beyond the range of a JavaScript date.
  const unusable = [
    { ...days, eventId: ' ' },
    { ...days, startDate: '2024-02-30' },
    { eventId: 'e', allDay: false, start: 1e20, end: 1 },
  ]
  expect(unusable.map(map)).toEqual([null, null, null])
  // Each bad optional field is lost alone: the event survives with the default color, and the
  // two-hour reminder still becomes 120 minutes.
  const mapped = map({ ...days, version: 'two', backgroundColor: 'red;top:0', reminder: { value: 2, unit: 'hour' } })
  expect(mapped).toMatchObject({ color: 'sky', writable: true, reminderMinutes: 120 })
  expect([mapped?.version, mapped?.colorHex]).toEqual([undefined, undefined])
  // An event from an unknown source is kept, but nobody may edit it.
  expect(map({ ...days, source: 'other' })).toMatchObject({ writable: false })
})

test('clearing reaches the wire, and a rule is never sent for one occurrence', () => {
  // An empty rule and null must both survive the removal of undefined fields, or the server would
  // never hear of the clearing.
  const cleared = { ...event('e', allDay(MONDAY)), recurrenceRule: '', locationGeo: null, reminder: null }
  expect(toCalendarEventBody(cleared)).toMatchObject({
    recurrenceRule: '',
    locationGeo: null,
    reminder: { value: null, enabled: false },
    reminderMinutes: null,
  })
  expect(toCalendarEventBody({ ...cleared, editScope: 'single' })).not.toHaveProperty('recurrenceRule')
  // A lone coordinate type yields no place at all, and a latitude without a longitude is dropped
  // while the trimmed name stays.
  expect([{ coordType: 'wgs84' as const }, { name: ' Mill ', lat: 1 }].map(serializeLocationGeo)).toEqual([
    undefined,
    { name: 'Mill' },
  ])
})

/**
 * The unknown provider maps to null and disappears, leaving two accounts: one connected with a
 * writable and a read-only calendar, and one that must be reconnected.
 */
const accounts = [
  {
    provider: 'Google',
    status: 'connected',
    calendars: [{ calendarId: 'work' }, { calendarId: 'tides', canWrite: false }],
  },
  { provider: 'outlook', status: 'NEEDS_RECONNECT', calendars: [{ calendarId: 'home' }] },
  { provider: 'other' },
].flatMap((record) => mapCalendarAccount(record) ?? [])

// The rows also fix which sign wins. An empty list of scopes beats `writable: true`, and a
// finished sync beats a leftover pending reason and `writable: false`. A failed write leaves the
// event editable unless it was applied in part.
test.each<[Partial<CalendarEvent>, string]>([
  [{}, 'writable'],
  [{ id: 'temp_1' }, 'sync-pending'],
  [{ editScopes: [], writable: true }, 'subscribed-readonly'],
  [{ readOnlyReason: PENDING_SYNC_REASON }, 'sync-pending'],
  [{ readOnlyReason: PENDING_SYNC_REASON, syncStatus: 'synced', writable: false }, 'writable'],
  [{ syncStatus: 'failed' }, 'writable'],
  [{ syncStatus: 'failed', syncPartial: true }, 'sync-failed'],
  [{ source: 'google', calendarId: 'work' }, 'writable'],
  [{ source: 'google', calendarId: 'tides' }, 'subscribed-readonly'],
  [{ source: 'outlook', calendarId: 'home' }, 'account-disconnected'],
])('an event with %j is %s', (fields, kind) => {
  expect(resolveEventWritability(event('e', allDay(MONDAY), fields), accounts).kind).toBe(kind)
})

test('a confirmed write releases the event', () => {
  const synced = markEventSynced(event('e', allDay(MONDAY), { readOnlyReason: PENDING_SYNC_REASON, writable: false }))
  // The strict comparison also rejects keys set to undefined, so the pending reason and the flag
  // must really be removed.
  expect(synced).toStrictEqual(event('e', allDay(MONDAY), { syncStatus: 'synced' }))
  // A second call returns the same object, so repeating the confirmation does not look like a
  // change.
  expect(markEventSynced(synced)).toBe(synced)
})

test('read-only reasons get our own words unless they are in another script', () => {
  // No accounts are passed, so the wording depends on the event alone.
  const reasonOf = (readOnlyReason: string) =>
    resolveEventReadOnlyState(event('e', allDay(MONDAY), { source: 'google', readOnlyReason }), []).readOnlyReason
  expect(['Calendar is locked', 'Token expired', '只读日历'].map(reasonOf)).toEqual([
    'This event is read-only in Google.',
    'Reconnect Google to edit this event.',
    '只读日历',
  ])
})

test('only writable calendars of working accounts are offered, and missing providers get their defaults', () => {
  const calendars = buildWritableCalendarList(accounts)
  // `tides` is missing because it is read-only, and `home` because its account needs reconnecting.
  expect(calendars.map(({ key }) => key)).toEqual(['tessaloom', 'google:work'])
  // An editor that was opened before names where its event would go.
  expect(calendarLabel(findCalendar(calendars, 'outlook:museum'))).toBe('Outlook')
  // Google is listed without a sign that enables it, so it is off and sorts at 5, behind Outlook,
  // which keeps its defaults.
  expect(parseExternalProviderList('[{"provider":"Google","sort":5}]')).toMatchObject([
    { source: 'outlook', enabled: true },
    { source: 'google', enabled: false },
  ])
})
