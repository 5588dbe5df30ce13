import { getBusinessCode, HttpError } from '#renderer/foundation/http/request-errors'
import type { BackgroundSyncReporter } from '#renderer/foundation/telemetry/background-sync-reporter'
import { API_CODE } from '#shared/backend-api/codes'
import type { SyncLimits } from '../limits'
import type { ExternalProvider } from '../model/calendar-event'
import { describeTransientFailure } from './describe-transient-failure'
import type { ExternalCalendarApi, OperationState } from './external-calendar-api'
import type { ActiveIntent, OperationTarget } from './sync-snapshot'

/** Of a refused write nothing is left; a failed one waits for its repair. */
export type WriteEnd = 'synced' | 'refused' | 'failed'

export interface FollowedOperation {
  readonly target: OperationTarget
  readonly intent?: ActiveIntent
  /** Said when it is through. */
  readonly syncedText?: string
  onEnd?(end: WriteEnd): void
}

export interface FollowerOptions {
  readonly api: Pick<ExternalCalendarApi, 'queryOperation'>
  readonly limits: SyncLimits
  readonly monitor: Pick<BackgroundSyncReporter, 'recordSuccess' | 'recordTransientFailure'>
  /** Ends early when the provider reports a change, or the window is seen again. Returns how long it waited. */
  wait(ms: number, provider: ExternalProvider, signal: AbortSignal): Promise<number>
}

interface FollowerEvents {
  onSlow(operation: FollowedOperation): void
  onSettled(operation: FollowedOperation, state: OperationState): void
  onFailed(operation: FollowedOperation, state: OperationState): void
}

/** Asks the backend about operations until each has ended: often at first, then at long intervals. */
export function createOperationFollower({ api, limits, monitor, wait }: FollowerOptions, events: FollowerEvents) {
  const running = new Map<string, { readonly target: OperationTarget; readonly abort: AbortController }>()

  /** An operation is followed once. */
  function follow(operation: FollowedOperation): void {
    const { operationId } = operation.target
    if (running.has(operationId)) return
    const abort = new AbortController()
    running.set(operationId, { target: operation.target, abort })
    void askUntilEnd(operation, abort.signal).finally(() => {
      if (!abort.signal.aborted) running.delete(operationId)
    })
  }

  async function askUntilEnd(operation: FollowedOperation, signal: AbortSignal): Promise<void> {
    const { fastDelaysMs, fastBudgetMs, slowIntervalMs } = limits
    const { provider } = operation.target
    let elapsedMs = 0
    for (const delayMs of fastDelaysMs) {
      if (elapsedMs >= fastBudgetMs) break
      elapsedMs += await wait(Math.min(delayMs, fastBudgetMs - elapsedMs), provider, signal)
      if (signal.aborted || (await ask(operation, signal))) return
    }
    events.onSlow(operation)
    do await wait(slowIntervalMs, provider, signal)
    while (!signal.aborted && !(await ask(operation, signal)))
  }

  /** Returns true when there is nothing left to ask. */
  async function ask(operation: FollowedOperation, signal: AbortSignal): Promise<boolean> {
    const { provider, operationId } = operation.target
    let state: OperationState
    try {
      state = await api.queryOperation({ provider, operationId }, signal)
    } catch (error) {
      return signal.aborted || endsWith(operation, error)
    }
    if (signal.aborted) return true
    monitor.recordSuccess()
    const { syncStatus } = state
    if (syncStatus === 'synced' || state.syncDeleted) events.onSettled(operation, state)
    else if (syncStatus === 'failed' || syncStatus === 'cancelled') events.onFailed(operation, state)
    else return false
    return true
  }

  function endsWith(operation: FollowedOperation, error: unknown): boolean {
    // The session is over, and with it everything that could be asked.
    if (error instanceof HttpError && error.status === 401) return true
    const code = getBusinessCode(error)
    if (code === undefined || code === API_CODE.tooManyRequests) {
      const failure = describeTransientFailure(error)
      if (failure) monitor.recordTransientFailure(error, { ...failure, pendingCount: running.size })
      return false
    }
    const message = error instanceof Error ? error.message : undefined
    const isGone = code === API_CODE.notFound || /not found/i.test(message ?? '')
    if (operation.target.origin === 'hydrated' && isGone) events.onSettled(operation, {})
    else events.onFailed(operation, { syncStatus: 'failed', syncErrorCode: code, syncError: message })
    return true
  }

  return {
    follow,

    /** The locks of the writes that this page did not make. */
    hydratedLocks: () =>
      [...running.values()].flatMap(({ target }) => (target.origin === 'hydrated' ? target.lockKey : [])),

    dispose(): void {
      for (const { abort } of running.values()) abort.abort()
      running.clear()
    },
  }
}
