import { type CalendarAccount, type ExternalCalendar, isCalendarWritable } from './calendar-account'
import { type CalendarEvent, type ExternalProvider, withoutUndefined } from './calendar-event'
import { isPreview, isTemporaryId, providerOf } from './event-identity'

/** The backend's `readOnlyReason` for a write that the provider has not confirmed yet. */
export const PENDING_SYNC_REASON = 'Pending sync confirmation'

type LockScope = 'series' | 'instance'

export interface EventLock {
  readonly lockedScope?: LockScope
  readonly seriesSyncFailed?: boolean
}

export interface EventWritability {
  readonly writable: boolean
  readonly kind:
    | 'writable'
    | 'sync-pending'
    | 'recurrence-preview'
    | 'account-disconnected'
    | 'sync-failed'
    | 'subscribed-readonly'
  readonly provider?: ExternalProvider
  readonly scope?: LockScope
  readonly reason?: string
}

const WRITABLE: EventWritability = { writable: true, kind: 'writable' }

export function resolveEventWritability(
  event: CalendarEvent,
  accounts: readonly CalendarAccount[] = [],
  lock: EventLock = {},
): EventWritability {
  const { syncStatus, readOnlyReason } = event
  const provider = providerOf(event)
  const blocked = (kind: EventWritability['kind'], scope?: LockScope) =>
    withoutUndefined({ writable: false, kind, provider, scope })
  const readOnly = (reason?: string) =>
    withoutUndefined<EventWritability>({ writable: false, kind: 'subscribed-readonly', reason })
  const scope = event.seriesEventId ? 'series' : 'instance'
  const awaitsConfirmation = readOnlyReason === PENDING_SYNC_REASON

  if (isTemporaryId(event.id)) return blocked('sync-pending', scope)
  if (isPreview(event)) return blocked('recurrence-preview')
  if (lock.lockedScope) return blocked('sync-pending', lock.lockedScope)
  if (syncStatus === undefined && awaitsConfirmation) return blocked('sync-pending', scope)
  if (accounts.some((account) => account.provider === provider && account.needsReconnect)) {
    return blocked('account-disconnected')
  }
  if ((syncStatus === 'failed' && event.syncPartial) || lock.seriesSyncFailed) return blocked('sync-failed')
  if (event.editScopes?.length === 0) return readOnly(readOnlyReason)

  const isReasonOutdated = awaitsConfirmation && syncStatus !== 'failed' && syncStatus !== 'cancelled'
  if (readOnlyReason?.trim() && !isReasonOutdated) return readOnly(readOnlyReason)
  if (event.writable === false && !isReasonOutdated) return readOnly()
  if (event.writable || provider === undefined) return WRITABLE
  const calendar = findEventCalendar(event, accounts)
  return calendar && isCalendarWritable(calendar) ? WRITABLE : readOnly()
}

export function findEventCalendar(
  event: CalendarEvent,
  accounts: readonly CalendarAccount[],
): ExternalCalendar | undefined {
  const calendars = accounts.flatMap((account) => (account.provider === event.source ? account.calendars : []))
  return calendars.find(({ calendarId }) => calendarId === (event.calendarId ?? 'primary'))
}

export function isSyncPending({ id, syncStatus, readOnlyReason }: CalendarEvent): boolean {
  if (syncStatus === undefined) return isTemporaryId(id) || readOnlyReason === PENDING_SYNC_REASON
  return syncStatus === 'pending' || syncStatus === 'retrying'
}

export function isSyncFailed(event: CalendarEvent): boolean {
  return providerOf(event) !== undefined && event.syncStatus === 'failed'
}

/** Returns the same record when nothing changes. */
export function markEventSynced(event: CalendarEvent, syncPartial = event.syncPartial): CalendarEvent {
  const wasWaiting = event.readOnlyReason === PENDING_SYNC_REASON
  if (event.syncStatus === 'synced' && !wasWaiting && syncPartial === event.syncPartial) return event
  const released = wasWaiting && { readOnlyReason: undefined, writable: event.writable || undefined }
  return withoutUndefined<CalendarEvent>({ ...event, syncStatus: 'synced', syncPartial, ...released })
}
