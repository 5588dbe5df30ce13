import type { DayRange } from '#shared/calendar-domain/day'
import type { CalendarAccount } from '../model/calendar-account'
import { type CalendarEvent, withoutUndefined } from '../model/calendar-event'
import { isPreview, isTemporaryId, occurrenceDay, providerOf, rawEventId, seriesIdOf } from '../model/event-identity'
import {
  type EventLock,
  type EventWritability,
  findEventCalendar,
  markEventSynced,
  PENDING_SYNC_REASON,
  resolveEventWritability,
} from '../model/writability'
import { expandInRange } from '../series/expand-event'
import { applyEventPatch } from '../series/series-patch'
import { applyExternalUpdate, rewriteEvents } from './rewrite-events'
import {
  type ActiveIntent,
  type CreateIntent,
  EMPTY_SNAPSHOT,
  type FailedOverlay,
  isMemberInScope,
  isSameCreatedEvent,
  lockKeyOf,
  matchesTarget,
  type SettledOperation,
  type SyncSnapshot,
  seriesIdOfLock,
  standsFor,
} from './sync-snapshot'

type Events = readonly CalendarEvent[]

const isWaiting = ({ syncStatus }: CalendarEvent) => syncStatus === 'pending' || syncStatus === 'retrying'

const NO_FAILURE = {
  syncStatus: undefined,
  syncErrorCode: undefined,
  syncError: undefined,
  syncPartial: undefined,
  blockingOperationId: undefined,
}

/** What the page knows about finished and abandoned writes counts more than an older list of the backend. */
export function applySettledOperations(events: Events, snapshot: SyncSnapshot = EMPTY_SNAPSHOT): Events {
  const { settledOperations, cancelledOperationIds } = snapshot
  if (settledOperations.size === 0 && cancelledOperationIds.size === 0) return events
  return rewriteEvents(events, (event) => {
    const { operationId = '', syncStatus } = event
    if (syncStatus === 'failed' && cancelledOperationIds.has(operationId)) {
      return withoutUndefined<CalendarEvent>({ ...event, ...NO_FAILURE })
    }
    const settled = settledOperations.get(operationId)
    if (settled === undefined) return event
    return settled.syncDeleted ? [] : showSettled(event, settled)
  })
}

function showSettled(event: CalendarEvent, settled: SettledOperation): CalendarEvent {
  const { syncPartial, previewCleared, keepSeriesPreview } = settled
  const isAwaiting = isWaiting(event) || event.readOnlyReason === PENDING_SYNC_REASON
  const synced = isAwaiting ? markEventSynced(event, syncPartial ?? event.syncPartial) : event
  if (keepSeriesPreview) return synced.recurrencePreview ? synced : { ...synced, recurrencePreview: true }
  const endsPreview = previewCleared && event.recurrencePreview && !event.id.startsWith('preview_')
  return endsPreview ? withoutUndefined<CalendarEvent>({ ...synced, recurrencePreview: undefined }) : synced
}

/** Whether the backend still has to list the series as it was written. */
export function isSeriesBackfillPending(settled: SettledOperation, externalEvents: Events): boolean {
  if (!settled.keepSeriesPreview) return false
  const { operationId, provider, seriesLockKey, editScope, seriesId } = settled
  return externalEvents.some((event) => {
    if (event.source !== provider) return false
    const isOfWrite = event.operationId === operationId
    const isIncomplete = isPreview(event) || event.recurrencePreviewComplete === false
    if (isIncomplete && (isOfWrite || lockKeyOf(event) === seriesLockKey)) return true
    if (isOfWrite && event.recurrenceRule && event.seriesEventId === undefined) return true
    if (isOfWrite && editScope === 'following' && seriesId !== undefined && seriesIdOf(event) === seriesId) return true
    return settled.expectRawEventIdChange === true && rawEventId(event.id) === settled.rawEventId
  })
}

/** A series that was just written shows occurrences of our own making until the backend lists them. */
export function expandPendingSeries(
  events: Events,
  settledOperations: SyncSnapshot['settledOperations'],
  range: DayRange | undefined,
): Events {
  if (range === undefined) return events
  const isPendingMaster = (event: CalendarEvent) =>
    providerOf(event) !== undefined &&
    Boolean(event.recurrenceRule) &&
    event.seriesEventId === undefined &&
    (isWaiting(event) || settledOperations.has(event.operationId ?? ''))
  if (!events.some(isPendingMaster)) return events
  const listedSeries = new Set(events.flatMap((event) => (event.seriesEventId ? lockKeyOf(event) : [])))
  return rewriteEvents(events, (event) =>
    isPendingMaster(event) && !listedSeries.has(lockKeyOf(event)) ? expandInRange(event, range) : event,
  )
}

export function applyActiveIntents(events: Events, intents: readonly ActiveIntent[], range: DayRange): Events {
  return intents.reduce((shown, intent) => applyIntent(shown, intent, range), events)
}

function applyIntent(events: Events, intent: ActiveIntent, range: DayRange): Events {
  const { operationId } = intent
  if (intent.kind === 'create') return applyCreate(events, intent, range)
  if (intent.kind === 'delete') return removeTarget(events, intent)
  return applyExternalUpdate(events, intent, {
    written: (event) => ({
      ...event,
      operationId,
      syncStatus: 'pending',
      ...(intent.keepSeriesPreview && { recurrencePreview: true }),
    }),
  })
}

export function removeTarget(
  events: Events,
  target: Omit<ActiveIntent, 'kind' | 'phase' | 'lockKey' | 'operationId'>,
): Events {
  const isOneOccurrence = target.targetId.includes('::')
  return rewriteEvents(events, (event) => {
    const isSameEvent =
      !isOneOccurrence && event.source === target.provider && rawEventId(event.id) === target.rawEventId
    return matchesTarget(event, target.targetId) || isSameEvent || isMemberInScope(event, target) ? [] : event
  })
}

function applyCreate(events: Events, intent: CreateIntent, range: DayRange): Events {
  const { operationId, serverEvent, optimisticEvent } = intent
  const created: CalendarEvent = { ...(serverEvent ?? optimisticEvent), operationId, syncStatus: 'pending' }
  const shown = [...events]
  for (const occurrence of expandInRange(created, range)) {
    const index = shown.findIndex((event) => isSameOccurrence(event, occurrence, occurrence === created))
    const existing = shown[index]
    if (existing === undefined) {
      shown.push(occurrence)
      continue
    }
    const keepsId = !isTemporaryId(existing.id) && isTemporaryId(occurrence.id)
    const { id, instanceKey, clientEventId } = existing
    shown[index] = keepsId ? withoutUndefined({ ...occurrence, id, instanceKey, clientEventId }) : occurrence
  }
  return shown
}

function isSameOccurrence(event: CalendarEvent, occurrence: CalendarEvent, isUnexpanded: boolean): boolean {
  if (event.id === occurrence.id) return true
  if (isUnexpanded && isSameCreatedEvent(event, occurrence)) return true
  return event.operationId === occurrence.operationId && occurrenceDay(event) === occurrenceDay(occurrence)
}

export function applyFailedOverlays(
  events: Events,
  overlays: readonly FailedOverlay[],
  cancelledIds: ReadonlySet<string>,
): Events {
  return overlays.reduce((shown, overlay) => applyFailedOverlay(shown, overlay, cancelledIds), events)
}

function applyFailedOverlay(events: Events, overlay: FailedOverlay, cancelledIds: ReadonlySet<string>): Events {
  const { provider, targetId, operationId, serverEvent, optimisticEvent, patch, kind } = overlay
  const created = kind === 'create' ? (serverEvent ?? optimisticEvent) : undefined
  let isFound = false
  const shown = rewriteEvents(events, (event) => {
    const isWritten =
      matchesTarget(event, targetId) ||
      (operationId !== undefined && event.operationId === operationId) ||
      (created !== undefined && isSameCreatedEvent(event, created))
    if (event.source !== provider || !isWritten) return event
    isFound = true
    if (event.syncStatus === 'failed' && event.operationId === operationId) return event
    if (standsFor(serverEvent, event)) {
      const { instanceKey, occurrenceKey } = event
      return toFailed(withoutUndefined({ occurrenceKey, ...serverEvent, instanceKey }), overlay)
    }
    return toFailed(patch ? applyEventPatch(event, patch) : event, overlay)
  })
  if (isFound || created === undefined || cancelledIds.has(operationId ?? '')) return shown
  return [...shown, toFailed(created, overlay)]
}

function toFailed(event: CalendarEvent, overlay: FailedOverlay): CalendarEvent {
  const { operationId, blockingOperationId, syncErrorCode, syncError, syncPartial } = overlay
  const failure = { operationId, blockingOperationId, syncErrorCode, syncError, syncPartial }
  return withoutUndefined<CalendarEvent>({ ...event, ...failure, syncStatus: 'failed' })
}

/** One preview makes its whole series a preview, except where the series was split. */
export function propagateSeriesPreview(events: Events, settledOperations: SyncSnapshot['settledOperations']): Events {
  if (events.length < 2) return events
  const isMember = (event: CalendarEvent) => providerOf(event) !== undefined && seriesIdOf(event) !== undefined
  const previewed = new Set(
    events
      .filter((event) => isMember(event) && isPreview(event))
      .filter(({ operationId = '' }) => settledOperations.get(operationId)?.editScope !== 'following')
      .map(lockKeyOf),
  )
  if (previewed.size === 0) return events
  return rewriteEvents(events, (event) =>
    isMember(event) && !isPreview(event) && previewed.has(lockKeyOf(event))
      ? { ...event, recurrencePreview: true }
      : event,
  )
}

/** What other writes mean for the event. */
export function lockOf(event: CalendarEvent, { failedSeriesLocks, hydratedLocks }: SyncSnapshot): EventLock {
  if (providerOf(event) === undefined) return {}
  const key = lockKeyOf(event)
  const isSeries = seriesIdOfLock(key) !== undefined
  return {
    ...(hydratedLocks.has(key) && { lockedScope: isSeries ? 'series' : 'instance' }),
    seriesSyncFailed: isSeries && failedSeriesLocks.has(key),
  }
}

export function resolveOverlayWritability(
  event: CalendarEvent,
  accounts: readonly CalendarAccount[],
  snapshot: SyncSnapshot,
): EventWritability {
  return resolveEventWritability(event, accounts, lockOf(event, snapshot))
}

export function applyAccountState(
  events: Events,
  accounts: readonly CalendarAccount[],
  snapshot: SyncSnapshot,
): Events {
  const settled = propagateSeriesPreview(applySettledOperations(events, snapshot), snapshot.settledOperations)
  return rewriteEvents(settled, (event) => {
    const calendar = providerOf(event) && findEventCalendar(event, accounts)
    if (calendar === undefined) return event
    const colorHex = event.colorHex ?? calendar.backgroundColor
    const released = event.syncStatus === 'synced' ? markEventSynced(event) : event
    const { writable } = resolveOverlayWritability(released, accounts, snapshot)
    const isUnchanged = released === event && colorHex === event.colorHex && writable === event.writable
    return isUnchanged ? event : withoutUndefined<CalendarEvent>({ ...released, colorHex, writable })
  })
}
