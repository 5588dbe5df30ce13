import { z } from 'zod'
import { isDay } from '../calendar-domain/day'
import { defineCall, noData } from './call'
import { lenient, lenientFlag, lenientList, lenientNumber, lenientText } from './lenient'

export const EDIT_SCOPES = ['single', 'following', 'all'] as const
export type EditScope = (typeof EDIT_SCOPES)[number]

const day = z.string().refine(isDay, 'Not a calendar day')
const editScope = z.enum(EDIT_SCOPES)
const coordType = z.enum(['gcj02', 'wgs84'])

const reminderSchema = z.object({ value: z.number().min(0), unit: z.enum(['minute', 'hour', 'day', 'week']) })
export type Reminder = z.infer<typeof reminderSchema>

export const placeBody = z.strictObject({
  name: z.string().optional(),
  address: z.string().optional(),
  lat: z.number().optional(),
  lng: z.number().optional(),
  coord_type: coordType.optional(),
})
export type Place = z.infer<typeof placeBody>

const placeReply = z.object({
  name: lenientText,
  address: lenientText,
  lat: lenientNumber,
  lng: lenientNumber,
  coord_type: lenient(coordType),
  coordType: lenient(coordType),
})
export type ServerPlace = z.infer<typeof placeReply>

/** `endDate` is the last day of the event. */
const allDayTime = z.strictObject({ allDay: z.literal(true), startDate: day, endDate: day })
const timedTime = z.strictObject({ allDay: z.literal(false), start: z.number(), end: z.number(), timezone: z.string() })
export type EventTime = z.infer<typeof allDayTime> | z.infer<typeof timedTime>

/** An absent field stays as it is. Null clears it, and so does an empty text. */
const eventFields = {
  title: z.string(),
  location: z.string().optional(),
  locationGeo: placeBody.nullish(),
  remark: z.string().optional(),
  reminder: z.union([reminderSchema, z.strictObject({ value: z.null(), enabled: z.literal(false) })]).optional(),
  reminderMinutes: z.number().min(0).nullish(),
  recurrenceRule: z.string().nullish(),
  calendarId: z.string().optional(),
}

function eventBody<Extra extends z.ZodRawShape>(extra: Extra) {
  const fields = { ...eventFields, ...extra }
  return z.union([
    z.strictObject({ ...allDayTime.shape, ...fields }),
    z.strictObject({ ...timedTime.shape, ...fields }),
  ])
}

/** An untitled recording is called after its length, in seconds. */
const linkedNoteSchema = z.object({ noteId: z.string().min(1), title: lenientText, audioDuration: lenientNumber })

export const serverEventSchema = z.object({
  eventId: lenientText,
  title: lenientText,
  allDay: lenientFlag,
  startDate: lenientText,
  endDate: lenientText,
  start: lenientNumber,
  end: lenientNumber,
  timezone: lenientText,
  source: lenientText,
  calendarId: lenientText,
  calendarName: lenientText,
  accountEmail: lenientText,
  backgroundColor: lenientText,
  writable: lenientFlag,
  readOnlyReason: lenientText,
  icalUID: lenientText,
  iCalUID: lenientText,
  instanceKey: lenientText,
  occurrenceKey: lenientText,
  originalStart: lenientNumber,
  originalStartDate: lenientText,
  seriesEventId: lenientText,
  recurrenceRule: lenientText,
  recurrenceInSubset: lenientFlag,
  recurrencePreview: lenientFlag,
  recurrencePreviewComplete: lenientFlag,
  editScopes: lenientList(editScope),
  version: lenientNumber,
  clientEventId: lenientText,
  operationId: lenientText,
  blockingOperationId: lenientText,
  rootOperationId: lenientText,
  syncStatus: lenientText,
  syncErrorCode: lenient(z.union([z.number(), z.string()])),
  syncError: lenientText,
  syncDeleted: lenientFlag,
  syncPartial: lenientFlag,
  location: lenientText,
  locationGeo: lenient(placeReply),
  remark: lenientText,
  reminder: lenient(reminderSchema),
  reminderMinutes: lenientNumber,
  reminderSyncStatus: lenient(z.enum(['applied', 'pending'])),
  htmlLink: lenientText,
  linkedNotes: lenientList(linkedNoteSchema),
})
export type ServerEvent = z.infer<typeof serverEventSchema>

const dayNoteSchema = linkedNoteSchema.extend({ summary: lenientText })
export type DayNote = z.infer<typeof dayNoteSchema>

/** Both days are included. Series come expanded, and an event is listed under every day that it covers. */
export const listCalendarDays = defineCall({
  method: 'POST',
  path: '/calendar/list',
  body: z.strictObject({ startDate: day, endDate: day }),
  reply: z
    .object({
      days: lenientList(
        z.object({ date: day, events: lenientList(serverEventSchema), notes: lenientList(dayNoteSchema) }),
      ),
    })
    .nullish(),
})

/** Returns the event's id. `API_CODE.eventReminderPending` is a success, too, and carries the id as its data. */
export const addCalendarEvent = defineCall({
  method: 'POST',
  path: '/calendar/event/add',
  body: eventBody({}),
  reply: lenientText,
})
export type EventBody = z.infer<typeof addCalendarEvent.body>

/**
 * Returns a new id when the edit split a series. With the scope "all" the body holds the times of the edited
 * occurrence, and the series moves by their distance from `occurrenceKey`.
 */
export const editCalendarEvent = defineCall({
  method: 'POST',
  path: '/calendar/event/edit',
  body: eventBody({
    eventId: z.string().min(1),
    version: z.number(),
    editScope: editScope.optional(),
    occurrenceKey: z.string().optional(),
  }),
  reply: lenientText.nullable(),
})

export const deleteCalendarEvent = defineCall({
  method: 'POST',
  path: '/calendar/event/delete',
  body: z.strictObject({
    eventId: z.string().min(1),
    editScope: editScope.optional(),
    version: z.number().optional(),
    occurrenceKey: z.string().optional(),
  }),
  reply: noData,
})

export const searchPlaces = defineCall({
  method: 'POST',
  path: '/calendar/place/search',
  body: z.strictObject({ keyword: z.string() }),
  reply: z.object({ places: lenientList(placeReply) }).nullish(),
})
