import type { EditScope } from '#shared/backend-api/calendar'
import type {
  CalendarEvent,
  CalendarEventPatch,
  CalendarEventSchedule,
  ExternalProvider,
} from '../model/calendar-event'
import { clientTargetId, occurrenceDay, providerOf, rawEventId, seriesIdOf } from '../model/event-identity'

/** Names an event of an external calendar, and how much of its series a write reaches. */
export interface ExternalTarget {
  readonly provider: ExternalProvider
  readonly calendarId: string
  /** The client target id. */
  readonly targetId: string
  readonly rawEventId: string
  readonly seriesId?: string | undefined
  readonly editScope?: EditScope | undefined
  /** The day of the written occurrence. */
  readonly anchorDay?: string | undefined
}

interface IntentBase extends ExternalTarget {
  readonly operationId: string
  readonly lockKey: string
  /** How far the write has come. */
  readonly phase: 'submitting' | 'fast-polling' | 'slow-polling'
  /** The backend's copy, once it has answered. */
  readonly serverEvent?: CalendarEvent | undefined
}

export interface CreateIntent extends IntentBase {
  readonly kind: 'create'
  readonly optimisticEvent: CalendarEvent
}

export interface UpdateIntent extends IntentBase {
  readonly kind: 'update'
  readonly patch: CalendarEventPatch
  readonly anchorSchedule: CalendarEventSchedule
  /** The occurrences are our own guess until the provider has repeated the series again. */
  readonly keepSeriesPreview: boolean
  /** The provider makes a new series of it. */
  readonly expectRawEventIdChange: boolean
}

export interface DeleteIntent extends IntentBase {
  readonly kind: 'delete'
}

/** A write that is not settled yet. */
export type ActiveIntent = CreateIntent | UpdateIntent | DeleteIntent

/** A write whose end the tracker waits for. */
export interface OperationTarget {
  /** "hydrated" writes were not made by this page, or before it was loaded. */
  readonly origin: 'interactive' | 'hydrated'
  readonly provider: ExternalProvider
  readonly calendarId: string
  readonly operationId: string
  readonly lockKey: string
  readonly targetId: string
  readonly rawEventId: string
}

export interface SettledOperation {
  readonly operationId: string
  readonly provider: ExternalProvider
  readonly syncDeleted: boolean
  readonly syncPartial?: boolean | undefined
  /** Its series is still shown as a preview, since then. */
  readonly keepSeriesPreview?: boolean
  readonly settledAt?: number
  /** The preview has ended. */
  readonly previewCleared?: boolean
  readonly seriesLockKey?: string | undefined
  readonly seriesId?: string | undefined
  readonly rawEventId?: string
  readonly expectRawEventIdChange?: boolean
  readonly editScope?: EditScope | undefined
  readonly anchorDay?: string | undefined
  /** Shown when the preview ends. */
  readonly deferredSyncedToast?: string | undefined
  readonly event?: CalendarEvent | undefined
}

/** A failed write, shown until the backend lists it as failed itself. */
export interface FailedOverlay extends ExternalTarget {
  /** The operation's id, or else provider and raw id. */
  readonly key: string
  readonly kind: ActiveIntent['kind']
  readonly operationId?: string | undefined
  readonly blockingOperationId?: string | undefined
  readonly syncErrorCode?: number | string | undefined
  readonly syncError?: string | undefined
  readonly syncPartial?: boolean | undefined
  readonly patch?: CalendarEventPatch | undefined
  readonly optimisticEvent?: CalendarEvent | undefined
  readonly serverEvent?: CalendarEvent | undefined
}

/** What the page knows about its writes to external calendars, beyond what the backend lists. */
export interface SyncSnapshot {
  readonly activeIntents: readonly ActiveIntent[]
  readonly settledOperations: ReadonlyMap<string, SettledOperation>
  /** Failed writes that the user has given up. */
  readonly cancelledOperationIds: ReadonlySet<string>
  readonly failedOverlays: readonly FailedOverlay[]
  /** Of events with a pending write that this page did not make. */
  readonly hydratedLocks: ReadonlySet<string>
  readonly failedSeriesLocks: ReadonlySet<string>
}

export const EMPTY_SNAPSHOT: SyncSnapshot = {
  activeIntents: [],
  settledOperations: new Map(),
  cancelledOperationIds: new Set(),
  failedOverlays: [],
  hydratedLocks: new Set(),
  failedSeriesLocks: new Set(),
}

/** An event without a calendar belongs to the account's main one. */
export function normalizeCalendarId(calendarId: string | undefined): string {
  return calendarId?.trim() || 'primary'
}

// The calendar is encoded, since everything after the third colon is the id.
const lockKey = (kind: string, provider: string, calendarId: string | undefined, id: string) =>
  `${kind}:${provider}:${encodeURIComponent(normalizeCalendarId(calendarId))}:${id}`

export function seriesLockKey(provider: string, calendarId: string | undefined, seriesId: string): string {
  return lockKey('series', provider, calendarId, seriesId)
}

export function createLockKey(provider: string, calendarId: string | undefined, operationId: string): string {
  return lockKey('create', provider, calendarId, operationId)
}

export function seriesIdOfLock(key: string): string | undefined {
  return key.startsWith('series:') ? key.split(':').slice(3).join(':') : undefined
}

/** Two events with the same key must not be written at the same time. */
export function lockKeyOf(event: CalendarEvent): string {
  const provider = providerOf(event) ?? 'app'
  const seriesId = seriesIdOf(event)
  return seriesId === undefined
    ? lockKey('event', provider, event.calendarId, rawEventId(event.id))
    : seriesLockKey(provider, event.calendarId, seriesId)
}

export function matchesTarget(event: CalendarEvent, targetId: string): boolean {
  return event.id === targetId || clientTargetId(event) === targetId
}

export function belongsToSeries(
  event: CalendarEvent,
  { provider, calendarId, seriesId }: Pick<ExternalTarget, 'provider' | 'calendarId' | 'seriesId'>,
): boolean {
  return (
    seriesId !== undefined &&
    event.source === provider &&
    normalizeCalendarId(event.calendarId) === normalizeCalendarId(calendarId) &&
    seriesIdOf(event) === seriesId
  )
}

export function isMemberInScope(event: CalendarEvent, target: ExternalTarget): boolean {
  const { editScope, anchorDay } = target
  if (!belongsToSeries(event, target)) return false
  if (editScope === 'following') return anchorDay !== undefined && occurrenceDay(event) >= anchorDay
  return editScope === 'all'
}

/** Whether both records are one event that this page has created. */
export function isSameCreatedEvent(a: CalendarEvent, b: CalendarEvent): boolean {
  const namesOther = a.clientEventId === b.id || b.clientEventId === a.id
  const isSameWrite = a.operationId !== undefined && a.operationId === b.operationId
  return a.id === b.id || namesOther || isSameWrite
}

/** The master of a series does not stand for one of its occurrences. */
export function standsFor(copy: CalendarEvent | undefined, event: CalendarEvent): copy is CalendarEvent {
  if (copy === undefined || rawEventId(copy.id) !== rawEventId(event.id)) return false
  return (copy.seriesEventId === undefined) === (event.seriesEventId === undefined)
}
