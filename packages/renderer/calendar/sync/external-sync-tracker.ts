import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { getBusinessCode, HttpError } from '#renderer/foundation/http/request-errors'
import type { BackgroundSyncReporter } from '#renderer/foundation/telemetry/background-sync-reporter'
import { API_CODE } from '#shared/backend-api/codes'
import type { OperationAction } from '#shared/backend-api/external-calendars'
import type { DayRange } from '#shared/calendar-domain/day'
import type { ExternalCommand } from '../data/external-commands'
import type { SyncLimits } from '../limits'
import type { CalendarEvent, ExternalProvider } from '../model/calendar-event'
import { clientTargetId, isPreview, providerOf, rawEventId } from '../model/event-identity'
import type { SettledFact } from './apply-settled-fact'
import { describeTransientFailure } from './describe-transient-failure'
import type { ExternalCalendarApi, OperationState } from './external-calendar-api'
import { followOperation } from './follow-operation'
import { createSeriesBackfill } from './series-backfill'
import { toFailedOverlay, toSettledFact, toSettledOperation } from './settle-operation'
import {
  keepIfEqual,
  withCancelled,
  withFailure,
  withIntent,
  withoutIntent,
  withoutItem,
  withServerFailures,
  withSettled,
} from './snapshot-changes'
import { isSeriesBackfillPending } from './sync-overlay'
import {
  type ActiveIntent,
  EMPTY_SNAPSHOT,
  lockKeyOf,
  normalizeCalendarId,
  type OperationTarget,
  type SettledOperation,
  type SyncSnapshot,
  seriesIdOfLock,
} from './sync-snapshot'

export interface SyncTexts {
  readonly pending: string
  readonly synced: string
}

interface NoticeOf<Kind> {
  readonly kind: Kind
  readonly operationId: string
}

interface ProviderNotice<Kind> extends NoticeOf<Kind> {
  readonly provider: ExternalProvider
}

export type SyncNotice =
  | (NoticeOf<'pending'> & { readonly message: string })
  | (NoticeOf<'synced'> & { readonly message: string })
  | ProviderNotice<'partial'>
  | ProviderNotice<'slow'>
  /** Repairable: the event still shows the change, with a way to take it back. */
  | (ProviderNotice<'error'> & { readonly isRepairable: boolean })

export interface WriteOutcome {
  /** Of a refused write nothing is left; a failed one waits for its repair. */
  readonly phase: 'polling' | 'synced' | 'refused' | 'failed'
  readonly operationId: string
}

export interface CancelRequest {
  readonly operationId: string
  readonly action: OperationAction
}

interface TrackerOptions {
  readonly api: ExternalCalendarApi
  readonly limits: SyncLimits
  readonly monitor: Pick<BackgroundSyncReporter, 'recordSuccess' | 'recordTransientFailure'>
  now(): number
  /** Ends early when the provider reports a change, or the window is seen again. Returns how long it waited. */
  wait(ms: number, provider: ExternalProvider, signal: AbortSignal): Promise<number>
  notify(notice: SyncNotice): void
  /** Removes the notices of an operation that was given up. */
  dismiss(operationId: string): void
  /** Refetches the external events on screen. */
  refetch(): void
  applyFact(fact: SettledFact): void
}

interface Tracked {
  readonly target: OperationTarget
  readonly intent?: ActiveIntent
  readonly syncedText?: string
}

export type ExternalSyncTracker = ReturnType<typeof createExternalSyncTracker>

/** Sends one account's writes to external calendars and follows each until it is settled. */
export function createExternalSyncTracker(options: TrackerOptions) {
  const { api, limits, monitor, now, notify, refetch } = options
  const snapshot = createExternalStore<SyncSnapshot>(EMPTY_SNAPSHOT)
  const polls = new Map<string, { readonly target: OperationTarget; readonly abort: AbortController }>()
  const endedHydrated = new Set<string>()
  const cancels = new Map<string, Promise<void>>()
  const backfill = createSeriesBackfill({ limits, now, refetch, onExpired: () => endPreviews(() => false) })

  const update = (change: (current: SyncSnapshot) => SyncSnapshot) => snapshot.set(change(snapshot.get()))

  function stage({ request: _, ...intent }: ExternalCommand): ActiveIntent {
    const staged = { ...intent, phase: 'submitting' } as ActiveIntent
    update(withIntent(staged))
    return staged
  }

  async function send(command: ExternalCommand): Promise<OperationState | null> {
    try {
      return await (command.kind === 'delete' ? api.deleteEvent(command.request) : api.upsertEvent(command.request))
    } catch (error) {
      if (getBusinessCode(error) === API_CODE.externalWriteAccepted) return { syncStatus: 'pending' }
      throw error
    }
  }

  /** Rejects when the backend did not take the write. Its later failure is a notice. */
  async function execute(command: ExternalCommand, texts: SyncTexts): Promise<WriteOutcome> {
    const staged = stage(command)
    let answer: OperationState
    try {
      answer = (await send(command)) ?? {}
    } catch (error) {
      update(withoutIntent(command.operationId))
      throw error
    }
    const { syncStatus, event: serverEvent } = answer
    const operationId = answer.operationId ?? command.operationId
    const intent: ActiveIntent = { ...staged, operationId, serverEvent, phase: 'fast-polling' }
    const { provider, calendarId, lockKey, targetId, rawEventId: rawId } = intent
    const target = {
      origin: 'interactive',
      provider,
      calendarId,
      operationId,
      lockKey,
      targetId,
      rawEventId: rawId,
    } as const
    update(withIntent(intent, command.operationId))

    if (syncStatus === 'pending' || syncStatus === 'retrying') {
      notify({ kind: 'pending', operationId, message: texts.pending })
      track({ target, intent, syncedText: texts.synced })
      return { phase: 'polling', operationId }
    }
    if (syncStatus === 'failed' || syncStatus === 'cancelled') {
      return { phase: recordFailure({ target, intent }, answer), operationId }
    }
    settle({ target, intent }, answer)
    return { phase: 'synced', operationId }
  }

  function track(tracked: Tracked): void {
    const { operationId, provider, origin } = tracked.target
    if (polls.has(operationId)) return
    const abort = new AbortController()
    const { signal } = abort
    polls.set(operationId, { target: tracked.target, abort })
    const isRunning = () => !signal.aborted && polls.get(operationId)?.abort === abort

    function onSlow(): void {
      const intent = snapshot.get().activeIntents.find((active) => active.operationId === operationId)
      if (intent !== undefined) update(withIntent({ ...intent, phase: 'slow-polling' }))
      refetch()
      if (origin === 'interactive') notify({ kind: 'slow', operationId, provider })
    }

    void followOperation({
      limits,
      signal,
      wait: (ms) => options.wait(ms, provider, signal),
      poll: () => poll(tracked, signal, isRunning),
      onSlow,
    }).finally(() => {
      if (polls.get(operationId)?.abort === abort) polls.delete(operationId)
    })
  }

  /** Returns true when there is nothing left to ask. */
  async function poll(tracked: Tracked, signal: AbortSignal, isRunning: () => boolean): Promise<boolean> {
    const { provider, operationId, origin } = tracked.target
    let state: OperationState
    try {
      state = await api.queryOperation({ provider, operationId }, signal)
    } catch (error) {
      if (!isRunning()) return true
      // The session has ended, and with it everything that could be asked.
      if (error instanceof HttpError && error.status === 401) return true
      const code = getBusinessCode(error)
      if (code === undefined || code === API_CODE.tooManyRequests) {
        const failure = describeTransientFailure(error)
        if (failure) monitor.recordTransientFailure(error, { ...failure, pendingCount: polls.size })
        return false
      }
      const message = error instanceof Error ? error.message : undefined
      const isGone = code === API_CODE.notFound || /not found/i.test(message ?? '')
      if (origin === 'hydrated' && isGone) settle(tracked, {})
      else recordFailure(tracked, { syncStatus: 'failed', syncErrorCode: code, syncError: message })
      return true
    }
    if (!isRunning()) return true
    monitor.recordSuccess()
    const { syncStatus } = state
    if (syncStatus === 'synced' || state.syncDeleted) settle(tracked, state)
    else if (syncStatus === 'failed' || syncStatus === 'cancelled') recordFailure(tracked, state)
    else return false
    return true
  }

  function currentIntent({ target, intent }: Tracked): ActiveIntent | undefined {
    return snapshot.get().activeIntents.find(({ operationId }) => operationId === target.operationId) ?? intent
  }

  function settle(tracked: Tracked, state: OperationState): void {
    const { target, syncedText } = tracked
    const { operationId, provider, origin, lockKey } = target
    const intent = currentIntent(tracked)
    const keepsPreview =
      (intent?.kind === 'update' && intent.keepSeriesPreview) || (state.event !== undefined && isPreview(state.event))
    const isDeferred = keepsPreview && origin === 'interactive' && !state.syncPartial
    const settled = toSettledOperation(target, intent, state, {
      settledAt: keepsPreview ? now() : undefined,
      deferredSyncedToast: isDeferred ? syncedText : undefined,
    })
    if (origin === 'hydrated') endedHydrated.add(operationId)
    update(withSettled(settled, lockKey, limits.rememberedOperations))
    if (keepsPreview) backfill.restart()
    backfill.schedule(snapshot.get().settledOperations.values())
    const fact = toSettledFact(target, intent, state)
    if (fact !== null) options.applyFact(fact)
    refetch()
    if (origin !== 'interactive') return
    if (state.syncPartial) notify({ kind: 'partial', operationId, provider })
    else if (syncedText !== undefined && !isDeferred) notify({ kind: 'synced', operationId, message: syncedText })
  }

  function recordFailure(tracked: Tracked, state: OperationState): 'refused' | 'failed' {
    const { target } = tracked
    const { operationId, provider, origin, lockKey } = target
    const intent = currentIntent(tracked)
    if (origin === 'hydrated') endedHydrated.add(operationId)
    update((current) => ({
      ...withoutIntent(operationId)(current),
      hydratedLocks: withoutItem(current.hydratedLocks, lockKey),
    }))
    if (state.syncStatus === 'cancelled') {
      options.dismiss(operationId)
      refetch()
      return 'refused'
    }
    const isPlain = !state.syncPartial && Number(state.syncErrorCode) !== API_CODE.externalWriteBlocked
    const leavesNothing = origin === 'interactive' && isPlain
    if (leavesNothing) {
      // It changed nothing, so the user has nothing to repair. If this fails, the next fetch shows it as failed.
      api
        .queryOperation({ provider, operationId, operationAction: 'cancel' })
        .catch(() => {})
        .finally(refetch)
    } else {
      const seriesLock = seriesIdOfLock(lockKey) === undefined ? undefined : lockKey
      update(withFailure(toFailedOverlay(target, intent, state), seriesLock))
      refetch()
    }
    if (origin === 'interactive') notify({ kind: 'error', operationId, provider, isRepairable: !leavesNothing })
    return leavesNothing ? 'refused' : 'failed'
  }

  async function cancelAll(provider: ExternalProvider, requests: readonly CancelRequest[]): Promise<void> {
    for (const { operationId, action } of requests) {
      await api.queryOperation({ provider, operationId, operationAction: action })
    }
    const ids = requests.map(({ operationId }) => operationId)
    update(withCancelled(ids, limits.rememberedOperations))
    ids.forEach(options.dismiss)
  }

  /** Gives failed writes up. Rejects, with nothing changed here, when the backend does not. */
  function cancelOperations(provider: ExternalProvider, requests: readonly CancelRequest[]): Promise<void> {
    const merged = mergeCancelRequests(requests)
    const key = JSON.stringify([provider, merged])
    const running = cancels.get(key)
    if (running !== undefined) return running
    const started = cancelAll(provider, merged).finally(() => cancels.delete(key))
    cancels.set(key, started)
    return started
  }

  /** Compares what was just fetched with what the page waits for, and adopts the pending writes of others. */
  function ingest(events: readonly CalendarEvent[], range: DayRange): void {
    for (const event of events) if (isAdoptable(event)) track({ target: toHydratedTarget(event) })
    const locks = [...polls.values()].flatMap(({ target }) => (target.origin === 'hydrated' ? target.lockKey : []))
    update((current) => {
      const next = withServerFailures(events)(current)
      const hydratedLocks = keepIfEqual(current.hydratedLocks, new Set(locks))
      const isSame =
        hydratedLocks === current.hydratedLocks &&
        next.failedOverlays === current.failedOverlays &&
        next.failedSeriesLocks === current.failedSeriesLocks
      return isSame ? current : { ...next, hydratedLocks }
    })
    endPreviews((settled) => {
      const { anchorDay } = settled
      const isInRange = anchorDay === undefined || (range.from <= anchorDay && anchorDay < range.to)
      return isInRange && !isSeriesBackfillPending(settled, events)
    })
  }

  function isAdoptable({ syncStatus, operationId }: CalendarEvent): boolean {
    const { settledOperations, cancelledOperationIds } = snapshot.get()
    return (
      operationId !== undefined &&
      (syncStatus === 'pending' || syncStatus === 'retrying') &&
      !settledOperations.has(operationId) &&
      !cancelledOperationIds.has(operationId) &&
      !endedHydrated.has(operationId) &&
      !snapshot.get().activeIntents.some((intent) => intent.operationId === operationId)
    )
  }

  /** Ends the previews that the backend has caught up with, and those that waited too long. */
  function endPreviews(isDelivered: (settled: SettledOperation) => boolean): void {
    const { settledOperations } = snapshot.get()
    const ended = [...settledOperations.values()].filter(
      (settled) =>
        settled.keepSeriesPreview &&
        (isDelivered(settled) || now() - (settled.settledAt ?? 0) >= limits.previewExpiryMs),
    )
    if (ended.length > 0) {
      const cleared = ended.map(({ keepSeriesPreview: _, ...settled }) => ({ ...settled, previewCleared: true }))
      const next = new Map(settledOperations)
      for (const settled of cleared) next.set(settled.operationId, settled)
      update((current) => ({ ...current, settledOperations: next }))
      for (const { operationId, deferredSyncedToast: message } of ended) {
        if (message !== undefined) notify({ kind: 'synced', operationId, message })
      }
    }
    backfill.schedule(snapshot.get().settledOperations.values())
  }

  return {
    snapshot,
    stage: (command: ExternalCommand) => void stage(command),
    discard: (operationId: string) => update(withoutIntent(operationId)),
    execute,
    ingest,
    cancelOperations,

    /** The state of an operation, or null when it cannot be told. */
    async probe(provider: ExternalProvider, operationId: string): Promise<OperationState | null> {
      try {
        return await api.queryOperation({ provider, operationId })
      } catch {
        return null
      }
    },

    dispose(): void {
      for (const { abort } of polls.values()) abort.abort()
      polls.clear()
      backfill.stop()
    },
  }
}

/** An operation is named once, with the action that also takes back what has reached the provider. */
function mergeCancelRequests(requests: readonly CancelRequest[]): CancelRequest[] {
  const actions = new Map<string, OperationAction>()
  for (const { operationId, action } of requests) {
    const id = operationId.trim()
    if (id !== '' && actions.get(id) !== 'cancel_after_reconcile') actions.set(id, action)
  }
  return [...actions].map(([operationId, action]) => ({ operationId, action }))
}

function toHydratedTarget(event: CalendarEvent): OperationTarget {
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
