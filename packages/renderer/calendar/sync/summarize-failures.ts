import type { CalendarEvent } from '../model/calendar-event'
import {
  type FailedOperation,
  isBlocked,
  isCancellable,
  type RootProbe,
  resolveSyncFailure,
  type SyncFailure,
} from './sync-failure'

interface FailureSummary {
  readonly syncFailure: SyncFailure | null
  /** Everything that a repair has to give up, in that order. */
  readonly operations: readonly FailedOperation[]
}

function listOperations(
  event: CalendarEvent,
  failsItself: boolean,
  seriesFailures: readonly FailedOperation[],
  root: RootProbe | undefined,
): FailedOperation[] {
  const [{ provider } = { provider: event.source === 'outlook' ? 'outlook' : 'google' } as const] = seriesFailures
  const listed = [...seriesFailures]
  if (root?.status === 'success' && root.state.syncStatus === 'failed') {
    listed.unshift({ ...root.state, operationId: root.operationId, provider })
  }
  const { operationId } = event
  if (failsItself && operationId) listed.push({ ...event, operationId, provider })
  return [...new Map(listed.map((operation) => [operation.operationId, operation])).values()]
}

/** Joins the failed write of an event with those of its series: an event can be stuck because another one failed. */
export function summarizeFailures(
  event: CalendarEvent,
  failsItself: boolean,
  seriesFailures: readonly FailedOperation[],
  root: RootProbe | undefined,
): FailureSummary {
  const own = failsItself ? resolveSyncFailure(event, root) : null
  const operations = listOperations(event, failsItself, seriesFailures, root)
  const provider = own?.provider ?? operations[0]?.provider
  if (provider === undefined || (own?.action.kind === 'refresh' && own.action.checkingRoot)) {
    return { syncFailure: own, operations }
  }
  const hasPartialWrite = own?.hasPartialWrite === true || operations.some(({ syncPartial }) => syncPartial)
  const isBlockedByPriorFailure = own?.isBlockedByPriorFailure ?? true
  const canCancel = !hasPartialWrite && (own?.action.kind === 'cancel' || operations.some(isCancellable))
  // A blocked write is free once the one that blocks it is gone.
  const cancelOperationIds = operations
    .toSorted((a, b) => Number(isBlocked(a)) - Number(isBlocked(b)))
    .map(({ operationId }) => operationId)
  const action = canCancel
    ? ({ kind: 'cancel', provider, cancelOperationIds } as const)
    : ({ kind: 'refresh', provider } as const)
  return { syncFailure: { ...own, provider, hasPartialWrite, isBlockedByPriorFailure, action }, operations }
}
