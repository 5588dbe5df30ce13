import type { CalendarEvent } from '../model/calendar-event'
import {
  type ActiveIntent,
  type FailedOverlay,
  lockKeyOf,
  type OperationTarget,
  type SettledOperation,
  type SyncSnapshot,
  seriesIdOfLock,
  seriesLockKey,
} from './sync-snapshot'

type Change = (snapshot: SyncSnapshot) => SyncSnapshot

export function withoutIntent(operationId: string): Change {
  return (snapshot) => ({
    ...snapshot,
    activeIntents: snapshot.activeIntents.filter((intent) => intent.operationId !== operationId),
  })
}

/** Takes the place of the intent with the former id. */
export function withIntent(intent: ActiveIntent, formerId = intent.operationId): Change {
  return (snapshot) => {
    const index = snapshot.activeIntents.findIndex(({ operationId }) => operationId === formerId)
    const activeIntents =
      index === -1 ? [...snapshot.activeIntents, intent] : snapshot.activeIntents.with(index, intent)
    return { ...snapshot, activeIntents }
  }
}

/** Keeps the newest entries. */
function boundedMap<Value>(
  map: ReadonlyMap<string, Value>,
  key: string,
  value: Value,
  limit: number,
): ReadonlyMap<string, Value> {
  const entries = [...map].filter(([other]) => other !== key)
  return new Map([...entries, [key, value] as const].slice(-limit))
}

export function withSettled(
  settled: SettledOperation,
  { lockKey, targetId }: Pick<OperationTarget, 'lockKey' | 'targetId'>,
  limit: number,
): Change {
  const { operationId } = settled
  return (snapshot) => ({
    ...snapshot,
    // The provider makes the changes of an event in order. An older one that is still followed would hide this one.
    activeIntents: snapshot.activeIntents.filter((intent, index, intents) => {
      const isOlder = index < intents.findIndex((other) => other.operationId === operationId)
      return (
        intent.operationId !== operationId && !(isOlder && intent.lockKey === lockKey && intent.targetId === targetId)
      )
    }),
    hydratedLocks: withoutItem(snapshot.hydratedLocks, lockKey),
    failedOverlays: snapshot.failedOverlays.filter((overlay) => overlay.operationId !== operationId),
    settledOperations: boundedMap(snapshot.settledOperations, operationId, settled, limit),
  })
}

export function withFailure(overlay: FailedOverlay, seriesLock: string | undefined): Change {
  return (snapshot) => ({
    ...snapshot,
    failedOverlays: [...snapshot.failedOverlays.filter(({ key }) => key !== overlay.key), overlay],
    failedSeriesLocks:
      seriesLock === undefined ? snapshot.failedSeriesLocks : new Set([...snapshot.failedSeriesLocks, seriesLock]),
  })
}

export function withCancelled(operationIds: readonly string[], limit: number): Change {
  const isCancelled = (id: string | undefined) => id !== undefined && operationIds.includes(id)
  return (snapshot) => ({
    ...snapshot,
    cancelledOperationIds: new Set([...snapshot.cancelledOperationIds, ...operationIds].slice(-limit)),
    failedOverlays: snapshot.failedOverlays.filter(
      ({ operationId, blockingOperationId }) => !isCancelled(operationId) && !isCancelled(blockingOperationId),
    ),
    failedSeriesLocks: new Set(),
  })
}

export function withoutItem(set: ReadonlySet<string>, item: string | undefined): ReadonlySet<string> {
  return item !== undefined && set.has(item) ? new Set([...set].filter((other) => other !== item)) : set
}

function keepIfEqual(before: ReadonlySet<string>, after: ReadonlySet<string>): ReadonlySet<string> {
  return before.size === after.size && [...after].every((item) => before.has(item)) ? before : after
}

export function withHydratedLocks(keys: readonly string[]): Change {
  return (snapshot) => {
    const hydratedLocks = keepIfEqual(snapshot.hydratedLocks, new Set(keys))
    return hydratedLocks === snapshot.hydratedLocks ? snapshot : { ...snapshot, hydratedLocks }
  }
}

export function withPreviewsEnded(ended: readonly SettledOperation[]): Change {
  return (snapshot) => {
    if (ended.length === 0) return snapshot
    const settledOperations = new Map(snapshot.settledOperations)
    for (const { keepSeriesPreview: _, ...settled } of ended) {
      settledOperations.set(settled.operationId, { ...settled, previewCleared: true })
    }
    return { ...snapshot, settledOperations }
  }
}

/** What the backend's own list says about failed writes replaces what this page remembers of them. */
export function withServerFailures(events: readonly CalendarEvent[]): Change {
  return (snapshot) => {
    const failed = events.filter(
      ({ syncStatus, operationId = '' }) => syncStatus === 'failed' && !snapshot.cancelledOperationIds.has(operationId),
    )
    const failedIds = new Set(failed.flatMap(({ operationId }) => operationId ?? []))
    const overlays = snapshot.failedOverlays.filter(({ operationId = '' }) => !failedIds.has(operationId))
    const locks = [...failed.map(lockKeyOf), ...overlays.map(lockOfOverlay)]
    const seriesLocks = new Set(locks.flatMap((key) => (key && seriesIdOfLock(key) !== undefined ? key : [])))
    const failedSeriesLocks = keepIfEqual(snapshot.failedSeriesLocks, seriesLocks)
    const isSame =
      overlays.length === snapshot.failedOverlays.length && failedSeriesLocks === snapshot.failedSeriesLocks
    return isSame ? snapshot : { ...snapshot, failedOverlays: overlays, failedSeriesLocks }
  }
}

function lockOfOverlay({ provider, calendarId, seriesId }: FailedOverlay): string | undefined {
  return seriesId === undefined ? undefined : seriesLockKey(provider, calendarId, seriesId)
}
