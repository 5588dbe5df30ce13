import { type CalendarEvent, withoutUndefined } from '../model/calendar-event'
import { clientTargetId, providerOf, rawEventId, seriesIdOf } from '../model/event-identity'
import type { SettledFact } from './apply-settled-fact'
import type { OperationState } from './external-calendar-api'
import {
  type ActiveIntent,
  type FailedOverlay,
  lockKeyOf,
  normalizeCalendarId,
  type OperationTarget,
  type SettledOperation,
  seriesIdOfLock,
} from './sync-snapshot'

export function toSettledOperation(
  { operationId, provider, lockKey, rawEventId }: OperationTarget,
  intent: ActiveIntent | undefined,
  { event, syncDeleted, syncPartial }: OperationState,
  { settledAt, deferredSyncedToast }: Pick<SettledOperation, 'settledAt' | 'deferredSyncedToast'>,
): SettledOperation {
  const isUpdate = intent?.kind === 'update'
  return withoutUndefined<SettledOperation>({
    operationId,
    provider,
    syncDeleted: syncDeleted === true || intent?.kind === 'delete',
    syncPartial,
    seriesId: (isUpdate && intent.seriesId) || (event && seriesIdOf(event)),
    event,
    deferredSyncedToast,
    ...(settledAt !== undefined && {
      keepSeriesPreview: true,
      settledAt,
      seriesLockKey: seriesIdOfLock(lockKey) === undefined ? undefined : lockKey,
    }),
    ...(isUpdate && {
      rawEventId,
      expectRawEventIdChange: intent.expectRawEventIdChange,
      editScope: intent.editScope,
      anchorDay: intent.anchorDay,
    }),
  })
}

/** Null when the page does not know what was written: the next fetch will tell. */
export function toSettledFact(
  target: OperationTarget,
  intent: ActiveIntent | undefined,
  { event, syncDeleted, syncPartial }: OperationState,
): SettledFact | null {
  const { operationId, provider, calendarId, targetId, rawEventId } = target
  const base = { operationId, provider, calendarId, targetId, rawEventId }
  if (intent === undefined) return syncDeleted ? { ...base, kind: 'delete' } : null
  const { seriesId, editScope, anchorDay } = intent
  const written = { ...base, seriesId, editScope, anchorDay }
  if (syncDeleted || intent.kind === 'delete') return { ...written, kind: 'delete' }
  if (intent.kind === 'create') {
    return { ...written, kind: 'create', event: { ...(event ?? intent.optimisticEvent), operationId } }
  }
  const { patch, anchorSchedule, keepSeriesPreview } = intent
  return { ...written, kind: 'update', patch, anchorSchedule, keepSeriesPreview, syncPartial, serverEvent: event }
}

export function toFailedOverlay(
  target: OperationTarget,
  intent: ActiveIntent | undefined,
  { blockingOperationId, syncErrorCode, syncError, syncPartial, event }: OperationState,
): FailedOverlay {
  const { provider, calendarId, operationId, targetId, rawEventId, lockKey } = target
  return withoutUndefined<FailedOverlay>({
    key: operationId || `${provider}:${rawEventId}`,
    kind: intent?.kind ?? 'update',
    provider,
    calendarId,
    targetId,
    rawEventId,
    seriesId: (intent?.kind === 'create' ? undefined : intent?.seriesId) ?? seriesIdOfLock(lockKey),
    operationId,
    blockingOperationId,
    syncErrorCode,
    syncError,
    syncPartial,
    patch: intent?.kind === 'update' ? intent.patch : undefined,
    optimisticEvent: intent?.kind === 'create' ? intent.optimisticEvent : undefined,
    serverEvent: event,
  })
}

/** Of a pending write that the backend lists and this page did not make. */
export function toHydratedTarget(event: CalendarEvent): OperationTarget {
  return {
    origin: 'hydrated',
    provider: providerOf(event) ?? 'google',
    calendarId: normalizeCalendarId(event.calendarId),
    operationId: event.operationId ?? '',
    lockKey: lockKeyOf(event),
    targetId: clientTargetId(event),
    rawEventId: rawEventId(event.id),
  }
}
