import { API_CODE } from '#shared/backend-api/codes'
import type { CalendarEvent, ExternalProvider } from '../model/calendar-event'
import { clientTargetId, providerOf, seriesIdOf } from '../model/event-identity'
import type { OperationState } from './external-calendar-api'
import { belongsToSeries, matchesTarget, type SyncSnapshot } from './sync-snapshot'

export interface SyncFailure {
  readonly provider: ExternalProvider
  readonly numericErrorCode?: number
  readonly hasPartialWrite: boolean
  readonly isBlockedByPriorFailure: boolean
  readonly action:
    | { readonly kind: 'cancel'; readonly provider: ExternalProvider; readonly cancelOperationIds: readonly string[] }
    | { readonly kind: 'refresh'; readonly provider: ExternalProvider; readonly checkingRoot?: true }
}

export interface FailedOperation {
  readonly operationId: string
  readonly provider: ExternalProvider
  readonly syncErrorCode?: number | string | undefined
  readonly syncPartial?: boolean | undefined
  readonly blockingOperationId?: string | undefined
}

/** What the backend said about the operation that blocks another one. */
export type RootProbe =
  | { readonly status: 'loading' | 'error'; readonly operationId: string }
  | { readonly status: 'success'; readonly operationId: string; readonly state: OperationState }

type Failing = Pick<FailedOperation, 'syncErrorCode'>

export function isBlocked({ syncErrorCode }: Failing): boolean {
  return Number(syncErrorCode) === API_CODE.externalWriteBlocked
}

/** A write that reached nothing and waits for nothing can simply be given up. */
export function isCancellable(failure: Pick<FailedOperation, 'syncErrorCode' | 'syncPartial'>): boolean {
  return !failure.syncPartial && !isBlocked(failure)
}

/** How the event's own failed write can be repaired. Null when it has none. */
export function resolveSyncFailure(event: CalendarEvent, root?: RootProbe): SyncFailure | null {
  const provider = providerOf(event)
  if (provider === undefined || event.syncStatus !== 'failed') return null
  const code = Number(event.syncErrorCode ?? Number.NaN)
  const operationId = event.operationId?.trim()
  const blockingId = event.blockingOperationId?.trim()
  const isOwnPartial = event.syncPartial === true
  const base = { provider, ...(Number.isFinite(code) && { numericErrorCode: code }) }
  const refresh = { kind: 'refresh', provider } as const
  const cancel = (...ids: (string | undefined)[]) =>
    ({ kind: 'cancel', provider, cancelOperationIds: ids.filter((id) => id !== undefined) }) as const

  if (!isBlocked(event)) {
    const action = operationId && !isOwnPartial ? cancel(operationId) : refresh
    return { ...base, hasPartialWrite: isOwnPartial, isBlockedByPriorFailure: false, action }
  }
  const blocked = { ...base, hasPartialWrite: isOwnPartial, isBlockedByPriorFailure: true }
  if (!blockingId || blockingId === operationId || root?.status === 'error') return { ...blocked, action: refresh }
  if (root?.status !== 'success') return { ...blocked, action: { ...refresh, checkingRoot: true } }

  const isRootPlain = root.state.syncStatus === 'failed' && isCancellable(root.state)
  const ownId = isOwnPartial ? undefined : operationId || undefined
  return {
    ...blocked,
    hasPartialWrite: isOwnPartial || root.state.syncPartial === true,
    action: isRootPlain ? cancel(blockingId, ownId) : refresh,
  }
}

/** The failed writes of the event and its series, those that block others first. */
export function collectSeriesFailedOperations(
  event: CalendarEvent,
  cachedLists: readonly (readonly CalendarEvent[])[],
  { failedOverlays, cancelledOperationIds }: SyncSnapshot,
): FailedOperation[] {
  const provider = providerOf(event)
  if (provider === undefined) return []
  const series = { provider, calendarId: event.calendarId ?? '', seriesId: seriesIdOf(event) }
  const base = { provider }
  const found = new Map<string, FailedOperation>()

  function add(failure: Omit<FailedOperation, 'provider'>): void {
    const operationId = failure.operationId.trim()
    if (operationId === '' || cancelledOperationIds.has(operationId)) return
    const known = found.get(operationId)
    found.set(operationId, {
      ...base,
      operationId,
      syncErrorCode: failure.syncErrorCode ?? known?.syncErrorCode,
      syncPartial: failure.syncPartial ?? known?.syncPartial,
      blockingOperationId: failure.blockingOperationId ?? known?.blockingOperationId,
    })
  }

  for (const listed of cachedLists.flat()) {
    const isRelated = belongsToSeries(listed, series) || matchesTarget(listed, clientTargetId(event))
    const { syncStatus, source, operationId } = listed
    if (syncStatus === 'failed' && source === provider && operationId && isRelated) add({ ...listed, operationId })
  }
  for (const overlay of failedOverlays) {
    const isOfSeries = overlay.seriesId !== undefined && overlay.seriesId === series.seriesId
    const isSameCalendar = overlay.calendarId === (event.calendarId?.trim() || 'primary')
    const isRelated = (isOfSeries && isSameCalendar) || matchesTarget(event, overlay.targetId)
    if (overlay.provider === provider && overlay.operationId && isRelated) {
      add({ ...overlay, operationId: overlay.operationId })
    }
  }
  return [...found.values()].sort((a, b) => Number(isBlocked(a)) - Number(isBlocked(b)))
}
