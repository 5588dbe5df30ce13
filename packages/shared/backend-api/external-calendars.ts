import { z } from 'zod'
import { isDay } from '../calendar-domain/day'
import { EDIT_SCOPES, placeBody, serverEventSchema } from './calendar'
import { defineCall, noData } from './call'
import { lenient, lenientFlag, lenientList, lenientText } from './lenient'

// Calendars of other companies, which the backend reads and writes for the user. A write is an operation: the backend
// accepts it at once and carries it out later.

export const CALENDAR_PROVIDERS = ['google', 'outlook'] as const
export type CalendarProvider = (typeof CALENDAR_PROVIDERS)[number]

export const SYNC_STATUSES = ['pending', 'retrying', 'synced', 'failed', 'cancelled'] as const
export type SyncStatus = (typeof SYNC_STATUSES)[number]

const provider = z.enum(CALENDAR_PROVIDERS)
const day = z.string().refine(isDay, 'Not a calendar day')
const editScope = z.enum(EDIT_SCOPES).optional()
const operationId = z.string().min(1)

const serverCalendarSchema = z.object({
  calendarId: z.string().trim().min(1),
  name: z.string().catch(''),
  backgroundColor: lenientText,
  canWrite: lenientFlag,
  writable: lenientFlag,
  selected: lenientFlag,
})

export const serverCalendarAccountSchema = z.object({
  provider: lenientText,
  status: lenientText,
  needsReconnect: lenientFlag,
  showEnabled: lenientFlag,
  calendarsError: z.unknown().optional(),
  externalEmail: lenientText.nullable(),
  externalAccount: lenientText.nullable(),
  calendars: lenientList(serverCalendarSchema),
  selectedCalendarIds: lenientList(z.string()),
  reusableConnector: lenient(z.looseObject({})),
})

export const listCalendarAccounts = defineCall({
  method: 'GET',
  path: '/calendar/account/list',
  reply: lenientList(serverCalendarAccountSchema).nullable(),
})

/** Returns the provider's page on which the user allows the access. It ends on the page `/mcp/result`. */
export const connectCalendarAccount = defineCall({
  method: 'POST',
  path: '/calendar/account/connect',
  body: z.strictObject({ provider }),
  reply: z.object({ authUrl: z.string() }),
})

export const disconnectCalendarAccount = defineCall({
  method: 'POST',
  path: '/calendar/account/disconnect',
  body: z.strictObject({ provider }),
  reply: noData,
})

export const editCalendarAccount = defineCall({
  method: 'POST',
  path: '/calendar/account/edit',
  body: z.strictObject({
    provider,
    showEnabled: z.boolean().optional(),
    selectedCalendarIds: z.array(z.string()).optional(),
  }),
  reply: noData,
})

/** Fetches the provider's latest events; without a provider, those of all accounts. */
export const syncCalendarAccount = defineCall({
  method: 'POST',
  path: '/calendar/account/sync',
  body: z.strictObject({ provider: provider.optional() }),
  reply: noData,
})

/** Both days are included. Series come expanded, each occurrence with an id of its own. */
export const listExternalEvents = defineCall({
  method: 'POST',
  path: '/calendar/external/list',
  body: z.strictObject({ startDate: day, endDate: day, calendarIds: z.array(z.string()) }),
  reply: z.object({ events: lenientList(serverEventSchema) }).nullish(),
})

/** An absent field stays as it is. */
export const upsertExternalEvent = defineCall({
  method: 'POST',
  path: '/calendar/external/upsert',
  body: z.strictObject({
    provider,
    operationId,
    calendarId: z.string().optional(),
    /** Absent for a new event. */
    eventId: z.string().min(1).optional(),
    title: z.string().optional(),
    remark: z.string().optional(),
    location: z.string().optional(),
    locationGeo: placeBody.nullish(),
    recurrenceRule: z.string().optional(),
    /** -1 clears the reminder. */
    reminderMinutes: z.number().min(-1).nullish(),
    editScope,
    allDay: z.boolean().optional(),
    /** `endDate` is the last day. */
    startDate: day.optional(),
    endDate: day.optional(),
    start: z.number().optional(),
    end: z.number().optional(),
    timezone: z.string().optional(),
  }),
  reply: serverEventSchema.nullish(),
})
export type ExternalEventRequest = z.infer<typeof upsertExternalEvent.body>

/** The state of an operation. */
const operationSchema = serverEventSchema
  .pick({
    operationId: true,
    syncStatus: true,
    syncDeleted: true,
    syncPartial: true,
    syncErrorCode: true,
    syncError: true,
    blockingOperationId: true,
    rootOperationId: true,
  })
  .extend({ event: lenient(serverEventSchema) })
export type ServerOperation = z.infer<typeof operationSchema>

export const deleteExternalEvent = defineCall({
  method: 'POST',
  path: '/calendar/external/delete',
  body: z.strictObject({
    provider,
    operationId,
    calendarId: z.string().optional(),
    eventId: z.string().min(1),
    editScope,
  }),
  reply: operationSchema.nullish(),
})
export type ExternalDeleteRequest = z.infer<typeof deleteExternalEvent.body>

/** Reads an operation, or first gives a failed one up. */
export const queryExternalOperation = defineCall({
  method: 'POST',
  path: '/calendar/external/operation',
  body: z.strictObject({
    provider,
    operationId,
    /** The second one also takes back what a failed write had already changed at the provider. */
    operationAction: z.enum(['cancel', 'cancel_after_reconcile']).optional(),
  }),
  reply: operationSchema,
})
export type OperationAction = NonNullable<z.infer<typeof queryExternalOperation.body>['operationAction']>
