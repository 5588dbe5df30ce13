import type { DayNote, EditScope, Reminder } from '#shared/backend-api/calendar'
import { CALENDAR_PROVIDERS, type CalendarProvider, type SyncStatus } from '#shared/backend-api/external-calendars'

export const EVENT_COLORS = ['sky', 'emerald', 'orange', 'red', 'violet', 'gray'] as const
export type EventColor = (typeof EVENT_COLORS)[number]
export const DEFAULT_EVENT_COLOR: EventColor = 'sky'

export const EXTERNAL_PROVIDERS = CALENDAR_PROVIDERS
export type ExternalProvider = CalendarProvider
export const PROVIDER_NAMES: Record<ExternalProvider, string> = { google: 'Google', outlook: 'Outlook' }

interface AllDaySchedule {
  readonly kind: 'allDay'
  readonly date: string
  /** The first day after the event, unlike the backend's `endDate`. Absent for an event of one day. */
  readonly endDate?: string
}

export interface TimedSchedule {
  readonly kind: 'timed'
  readonly startUtc: string
  readonly endUtc: string
  /** The zone in which the event was written and in which it repeats. */
  readonly timeZone: string
}

export type CalendarEventSchedule = AllDaySchedule | TimedSchedule

export interface LocationGeo {
  readonly name?: string
  readonly address?: string
  readonly lat?: number
  readonly lng?: number
  readonly coordType?: 'gcj02' | 'wgs84'
}

/** What the user can write. */
interface EventContent {
  readonly title: string
  readonly schedule: CalendarEventSchedule
  readonly color: EventColor
  readonly timezone?: string
  readonly source?: 'app' | ExternalProvider
  readonly calendarId?: string
  readonly location?: string
  readonly remark?: string
  /** The same text as `remark`. */
  readonly note?: string
}

/** In a draft or patch, null clears these fields. */
interface ClearableContent {
  readonly locationGeo?: LocationGeo
  readonly reminder?: Reminder
  readonly reminderMinutes?: number
  readonly recurrenceRule?: string
}

/** The state of the last write to an external calendar. */
interface EventSyncState {
  readonly clientEventId?: string
  readonly operationId?: string
  readonly blockingOperationId?: string
  readonly syncStatus?: SyncStatus
  readonly syncErrorCode?: number | string
  readonly syncError?: string
  readonly syncDeleted?: boolean
  readonly syncPartial?: boolean
}

export interface CalendarEvent extends EventContent, ClearableContent, EventSyncState {
  /** All occurrences of an own series share it. */
  readonly id: string
  readonly instanceKey?: string
  readonly createdAt: string
  readonly updatedAt: string
  readonly version?: number
  /** The key of the last change that it is shown with and that had no answer then. */
  readonly builtOn?: string
  readonly colorHex?: string
  readonly calendarName?: string
  readonly accountEmail?: string
  readonly writable?: boolean
  readonly readOnlyReason?: string
  readonly icalUID?: string
  readonly htmlLink?: string
  readonly linkedNotes?: readonly DayNote[]
  readonly reminderSyncStatus?: 'applied' | 'pending'
  readonly recurrenceInSubset?: boolean
  readonly recurrencePreview?: boolean
  readonly recurrencePreviewComplete?: boolean
  readonly seriesEventId?: string
  /** Starts with the day of the occurrence in the event's zone. */
  readonly occurrenceKey?: string
  readonly originalStart?: number
  readonly originalStartDate?: string
  /** An empty list means that the event cannot be edited. */
  readonly editScopes?: readonly EditScope[]
}

type Clearing = { readonly [Field in keyof ClearableContent]?: ClearableContent[Field] | null }

export interface CalendarEventDraft extends EventContent, Clearing {
  /** The time did not change, so an external calendar is not sent one. */
  readonly omitTimeFields?: boolean
}

export interface ScopeChoice {
  readonly editScope?: EditScope
  readonly occurrenceKey?: string
}

export interface CalendarEventPatch extends Partial<CalendarEventDraft>, ScopeChoice {}

export interface CalendarDay {
  readonly date: string
  readonly events: readonly CalendarEvent[]
  readonly notes: readonly DayNote[]
}

export function isReminderCleared({ reminder, reminderMinutes }: Clearing): boolean {
  return reminder === null || reminderMinutes === null || reminderMinutes === -1
}

/** Drops undefined fields, so that spreading the record does not erase those of another. */
export function withoutUndefined<Fields extends object>(record: Fields): Fields {
  const result = { ...record }
  for (const name in result) if (result[name] === undefined) delete result[name]
  return result
}
