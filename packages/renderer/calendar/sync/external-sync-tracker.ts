/*
 * Keeps the state of writes to external calendars in one snapshot: what is under way, settled,
 * failed or given up. A write is staged, sent, and then either closed from its answer or handed to
 * the follower, whose events lead back into settle or recordFailure. Fetched lists come in through
 * ingest, which adopts pending writes it does not know and ends previews that the lists have
 * caught up with. The canceller and the backfill of rewritten series work on the same snapshot. It
 * is changed before the user is told, so whoever reacts to a notice finds the new state.
 */
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import { createDeferred } from '#shared/async/deferred'
import { API_CODE } from '#shared/backend-api/codes'
import type { DayRange } from '#shared/calendar-domain/day'
import type { ExternalCommand } from '../data/external-commands'
import type { CalendarEvent, ExternalProvider } from '../model/calendar-event'
import { isPreview } from '../model/event-identity'
import type { SettledFact } from './apply-settled-fact'
import { createOperationCanceller } from './cancel-operations'
import type { ExternalCalendarApi, OperationState } from './external-calendar-api'
import {
  createOperationFollower,
  type FollowedOperation,
  type FollowerOptions,
  type WriteEnd,
} from './operation-follower'
import { createSeriesBackfill } from './series-backfill'
import { toFailedOverlay, toHydratedTarget, toSettledFact, toSettledOperation } from './settle-operation'
import {
  withCancelled,
  withFailure,
  withHydratedLocks,
  withIntent,
  withoutIntent,
  withoutItem,
  withPreviewsEnded,
  withServerFailures,
  withSettled,
} from './snapshot-changes'
import { isSeriesBackfillPending } from './sync-overlay'
import {
  type ActiveIntent,
  EMPTY_SNAPSHOT,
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
  /** The provider refused a change or a new event; or the event still shows the change, with a way to take it back. */
  | (ProviderNotice<'error'> & { readonly failure: 'change-refused' | 'event-refused' | 'repairable' })

export type WriteOutcome = { readonly phase: WriteEnd } | { readonly phase: 'polling'; readonly end: Promise<WriteEnd> }

interface TrackerOptions extends FollowerOptions {
  readonly api: ExternalCalendarApi
  now(): number
  notify(notice: SyncNotice): void
  /** Removes the notices of an operation that was given up. */
  dismiss(operationId: string): void
  /** Refetches the external events on screen. */
  refetch(): void
  applyFact(fact: SettledFact): void
}

export type ExternalSyncTracker = ReturnType<typeof createExternalSyncTracker>

/** Sends one account's writes to external calendars and follows each until it is settled. */
export function createExternalSyncTracker(options: TrackerOptions) {
  const { api, limits, now, notify, refetch } = options
  const snapshot = createExternalStore<SyncSnapshot>(EMPTY_SNAPSHOT)
  // Ids of adopted writes that have ended. A list that was fetched earlier may still show one as
  // pending, and without this set it would be adopted and asked about again.
  const endedHydrated = new Set<string>()
  const backfill = createSeriesBackfill({
    limits,
    now,
    refetch,
    settledOperations: () => snapshot.get().settledOperations.values(),
    // No event list is at hand here, so nothing counts as delivered and just the previews past
    // their time are ended.
    onExpired() {
      endPreviews(() => false)
      refetch()
    },
  })
  const follower = createOperationFollower(options, {
    onSlow,
    onSettled(operation, state) {
      // The snapshot is brought up to date first, so that whoever awaits the end finds it so.
      settle(operation, state)
      operation.onEnd?.('synced')
    },
    onFailed: (operation, state) => operation.onEnd?.(recordFailure(operation, state)),
  })

  const update = (change: (current: SyncSnapshot) => SyncSnapshot) => snapshot.set(change(snapshot.get()))

  const findIntent = (id: string) => snapshot.get().activeIntents.find(({ operationId }) => operationId === id)

  function stage({ request: _, ...intent }: ExternalCommand): ActiveIntent {
    const staged = { ...intent, phase: 'submitting' } as ActiveIntent
    update(withIntent(staged))
    return staged
  }

  async function send(command: ExternalCommand): Promise<OperationState> {
    const { deleteEvent, upsertEvent } = api
    try {
      // An answer of null becomes an empty state, which execute reads as through.
      return (await (command.kind === 'delete' ? deleteEvent(command.request) : upsertEvent(command.request))) ?? {}
    } catch (error) {
      // This error means that the backend has taken the write, so it is followed like a pending
      // one.
      if (getBusinessCode(error) === API_CODE.externalWriteAccepted) return { syncStatus: 'pending' }
      update(withoutIntent(command.operationId))
      // It may have been stored, and only its answer was lost.
      refetch()
      throw error
    }
  }

  /** Rejects when the backend did not take the write. What becomes of it later is told by notices. */
  async function execute(command: ExternalCommand, texts: SyncTexts): Promise<WriteOutcome> {
    const staged = stage(command)
    const answer = await send(command)
    const { syncStatus, operationId = command.operationId } = answer
    const intent: ActiveIntent = { ...staged, operationId, serverEvent: answer.event, phase: 'fast-polling' }
    const operation = { target: { ...intent, origin: 'interactive' }, intent } as const
    // The backend may answer with an operation id of its own. The intent was staged under the
    // command's id, so that one is passed along for the replacement.
    update(withIntent(intent, command.operationId))

    if (syncStatus === 'pending' || syncStatus === 'retrying') {
      notify({ kind: 'pending', operationId, message: texts.pending })
      const end = createDeferred<WriteEnd>()
      follower.follow({ ...operation, syncedText: texts.synced, onEnd: end.resolve })
      return { phase: 'polling', end: end.promise }
    }
    if (syncStatus === 'failed' || syncStatus === 'cancelled') return { phase: recordFailure(operation, answer) }
    // No syncedText is passed, so there is no 'synced' notice: the caller learns of it from the
    // returned phase.
    settle(operation, answer)
    return { phase: 'synced' }
  }

  function onSlow({ target: { operationId, provider, origin } }: FollowedOperation): void {
    const intent = findIntent(operationId)
    if (intent !== undefined) update(withIntent({ ...intent, phase: 'slow-polling' }))
    refetch()
    if (origin === 'interactive') notify({ kind: 'slow', operationId, provider })
  }

  function settle({ target, syncedText, ...operation }: FollowedOperation, state: OperationState): void {
    const { operationId, provider, origin } = target
    // Must be read before the update below removes the intent. If a later change of the same event
    // has replaced it, this answer is old: after a rename to 'Rehearsal' and then to 'Concert',
    // the fact of the first would bring 'Rehearsal' back.
    const isOutdated = origin === 'interactive' && findIntent(operationId) === undefined
    const intent = findIntent(operationId) ?? operation.intent
    const keepsPreview =
      (intent?.kind === 'update' && intent.keepSeriesPreview) || (state.event !== undefined && isPreview(state.event))
    // The text waits until the preview ends, because the backend may not list the rewritten series
    // yet. A partial write is told at once.
    const isDeferred = keepsPreview && origin === 'interactive' && !state.syncPartial
    const settled = toSettledOperation(target, intent, state, {
      settledAt: keepsPreview ? now() : undefined,
      deferredSyncedToast: isDeferred ? syncedText : undefined,
    })
    if (origin === 'hydrated') endedHydrated.add(operationId)
    // The backfill reads settledOperations from the snapshot, so this comes before its restart and
    // schedule.
    update(withSettled(settled, target, limits.rememberedOperations))
    if (keepsPreview) backfill.restart()
    backfill.schedule()
    const fact = isOutdated ? null : toSettledFact(target, intent, state)
    if (fact !== null) options.applyFact(fact)
    refetch()
    if (origin !== 'interactive') return
    if (state.syncPartial) notify({ kind: 'partial', operationId, provider })
    else if (syncedText !== undefined && !isDeferred) notify({ kind: 'synced', operationId, message: syncedText })
  }

  function recordFailure({ target, ...operation }: FollowedOperation, state: OperationState): WriteEnd {
    const { operationId, provider, origin, lockKey } = target
    const intent = findIntent(operationId) ?? operation.intent
    if (origin === 'hydrated') endedHydrated.add(operationId)
    update((current) => ({
      ...withoutIntent(operationId)(current),
      hydratedLocks: withoutItem(current.hydratedLocks, lockKey),
    }))
    // A write that was given up is no failure: its notices are removed and no error is shown.
    if (state.syncStatus === 'cancelled') {
      options.dismiss(operationId)
      refetch()
      return 'refused'
    }
    // A partial write has left something at the provider, and a blocked one waits behind another,
    // so neither is plain. The code may come as text, hence Number; a missing one gives NaN, which
    // equals nothing.
    const isPlain = !state.syncPartial && Number(state.syncErrorCode) !== API_CODE.externalWriteBlocked
    const leavesNothing = origin === 'interactive' && isPlain
    if (leavesNothing) {
      // It changed nothing, so the user has nothing to repair. If this fails, the next fetch shows it as failed.
      const cancelled = api.queryOperation({ provider, operationId, operationAction: 'cancel' })
      // Not awaited: the failure is told at once, and the refetch follows whether the cancelling
      // worked or not.
      cancelled.catch(() => {}).finally(refetch)
    } else {
      const seriesLock = seriesIdOfLock(lockKey) === undefined ? undefined : lockKey
      update(withFailure(toFailedOverlay(target, intent, state), seriesLock))
      refetch()
    }
    const refusal = intent?.kind === 'create' ? 'event-refused' : 'change-refused'
    const failure = leavesNothing ? refusal : 'repairable'
    if (origin === 'interactive') notify({ kind: 'error', operationId, provider, failure })
    return leavesNothing ? 'refused' : 'failed'
  }

  /** Compares what was just fetched with what the page waits for, and adopts the pending writes of others. */
  function ingest(events: readonly CalendarEvent[], range: DayRange): void {
    // Adopting comes first, because hydratedLocks below is read from the writes that the follower
    // has running.
    for (const event of events) if (isAdoptable(event)) follower.follow({ target: toHydratedTarget(event) })
    update(withServerFailures(events))
    update(withHydratedLocks(follower.hydratedLocks()))
    endPreviews((settled) => {
      const { anchorDay } = settled
      // The end of the range is exclusive: with a to of '2024-05-13', an anchor on that day is
      // outside. For an anchor outside, the list cannot show whether the series has arrived, so
      // the preview stays unless its time is up.
      const isInRange = anchorDay === undefined || (range.from <= anchorDay && anchorDay < range.to)
      return isInRange && !isSeriesBackfillPending(settled, events)
    })
  }

  function isAdoptable({ syncStatus, operationId }: CalendarEvent): boolean {
    if (operationId === undefined || (syncStatus !== 'pending' && syncStatus !== 'retrying')) return false
    const { settledOperations, cancelledOperationIds } = snapshot.get()
    const isEnded = [settledOperations, cancelledOperationIds, endedHydrated].some((known) => known.has(operationId))
    // A write with an intent was made on this page and is already taken care of by execute or the
    // follower.
    return !isEnded && findIntent(operationId) === undefined
  }

  /** Ends the previews that the backend has caught up with, and those that waited too long. */
  function endPreviews(isDelivered: (settled: SettledOperation) => boolean): void {
    // Delivered or not, a preview ends once it has lasted for previewExpiryMs: settled at 0 with a
    // limit of 60 000, it ends at 60 000 and not at 59 999.
    const ended = [...snapshot.get().settledOperations.values()].filter(
      (settled) =>
        settled.keepSeriesPreview &&
        (isDelivered(settled) || now() - (settled.settledAt ?? 0) >= limits.previewExpiryMs),
    )
    update(withPreviewsEnded(ended))
    // Here the text held back by settle is finally said, also when the preview merely ran out of
    // time.
    for (const { operationId, deferredSyncedToast: message } of ended) {
      if (message !== undefined) notify({ kind: 'synced', operationId, message })
    }
    backfill.schedule()
  }

  return {
    snapshot,
    /** Shows a write that waits for its turn. */
    stage: (command: ExternalCommand) => void stage(command),
    execute,
    ingest,

    /** Rejects, with nothing changed here, when the backend does not give the writes up. */
    cancelOperations: createOperationCanceller(api, (operationIds) => {
      // The ids are remembered, so that ingest does not adopt a cancelled write from a list that
      // still shows it as pending.
      update(withCancelled(operationIds, limits.rememberedOperations))
      operationIds.forEach(options.dismiss)
    }),

    /** The state of an operation, or null when it cannot be told. */
    async probe(provider: ExternalProvider, operationId: string): Promise<OperationState | null> {
      try {
        return await api.queryOperation({ provider, operationId })
      } catch {
        return null
      }
    },

    dispose(): void {
      follower.dispose()
      backfill.stop()
    },
  }
}
