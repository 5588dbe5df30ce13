import { randomUUID } from 'node:crypto'
import type { MainLogger } from '#main/lib/logger'
import type { ScreenRect, SelectionAnchor } from '#shared/voice-input-domain/selection-context'
import type { PlacementTracker, PlacementWatchHandle } from '../ports/text-services'
import type { SelectionObservation } from './helper-requests'
import {
  type PlacementInvalidation,
  SELECTION_OBSERVATION_REASONS,
  type SelectionObservationReason,
} from './native-transaction-protocol'
import type { NativeTransactionTransport } from './native-transaction-transport'

const PLACEMENT_REFRESH_INTERVAL_MS = 250
/** A single late answer is not a reason to send the card to the bottom of the screen. */
const MAX_CONSECUTIVE_PLACEMENT_TIMEOUTS = 2

export interface PlacementResolution {
  readonly anchor: SelectionAnchor | null
  readonly sourceRect: ScreenRect | null
  readonly observeReason: SelectionObservationReason
}

type PlacementTransport = Pick<
  NativeTransactionTransport,
  | 'observeSelection'
  | 'releaseObservation'
  | 'retainPlacementWatch'
  | 'releasePlacementWatch'
  | 'onPlacementInvalidated'
>

interface WatchOptions {
  readonly transport: PlacementTransport
  readonly log: MainLogger
  readonly observationId: string | undefined
  getOverlayWindowIds(): readonly number[]
  onResolved(placement: PlacementResolution): void
  onStopped(): void
}

function toObservationReason({ reason }: SelectionObservation): SelectionObservationReason {
  return SELECTION_OBSERVATION_REASONS.find((known) => known === reason) ?? 'unknown'
}

/** Follows one selection on screen, until it is lost from sight or the card is gone. */
function watchSelection(options: WatchOptions): PlacementWatchHandle {
  const { transport, log, observationId, onResolved } = options
  const watchId = randomUUID()
  let isActive = false
  let isStopped = false
  /** The selection was lost once, and the card stays at the bottom. */
  let isAtBottom = false
  let last: PlacementResolution | null = null
  let timeouts = 0
  let probe: AbortController | null = null
  let refresh: NodeJS.Timeout | undefined

  transport.retainPlacementWatch(watchId)
  const offInvalidated = transport.onPlacementInvalidated(handleInvalidation)
  void runProbe()

  function releaseKeepAlive(): void {
    transport.releasePlacementWatch(watchId)
    offInvalidated()
  }

  function cancelProbing(): void {
    clearTimeout(refresh)
    refresh = undefined
    probe?.abort()
    probe = null
  }

  function logPlacement(elapsedMs: number, { observeReason, anchor }: PlacementResolution): void {
    const anchorQuality = anchor?.quality ?? 'none'
    log.info('voice-input', 'voice input timing', {
      phase: 'popup_placement',
      elapsedMs,
      observeReason,
      anchorQuality,
    })
  }

  function resolve(placement: PlacementResolution, elapsedMs: number): void {
    const isFirst = last === null
    last = placement
    if (placement.anchor === null) {
      isAtBottom = true
      releaseKeepAlive()
    }
    if (isFirst || placement.anchor === null) logPlacement(elapsedMs, placement)
    onResolved(placement)
  }

  async function runProbe(): Promise<void> {
    if (isStopped || isAtBottom) return
    cancelProbing()
    const startedAt = performance.now()
    const isPeriodic = isActive
    const current = new AbortController()
    probe = current
    const observation = await transport.observeSelection(
      { observationId, watch: isPeriodic, ownOverlayWindowIds: options.getOverlayWindowIds() },
      current.signal,
    )
    if (probe !== current) return
    probe = null

    const { anchor, sourceRect } = observation
    const observeReason = toObservationReason(observation)
    if (anchor) timeouts = 0
    else if (last !== null && isPeriodic && observeReason === 'geometry-timeout') {
      timeouts += 1
      if (timeouts < MAX_CONSECUTIVE_PLACEMENT_TIMEOUTS) {
        scheduleRefresh()
        return
      }
    }
    resolve({ anchor, sourceRect, observeReason }, performance.now() - startedAt)
    scheduleRefresh()
  }

  function scheduleRefresh(): void {
    if (isStopped || isAtBottom || !isActive || refresh || probe) return
    refresh = setTimeout(runProbe, PLACEMENT_REFRESH_INTERVAL_MS)
  }

  function handleInvalidation(invalidated: string, kind: PlacementInvalidation): void {
    if (isStopped || isAtBottom || last === null || invalidated !== observationId) return
    // The text itself was found, so its place can be asked for again; a gesture's place cannot.
    if (kind === 'geometry' && last.anchor?.quality !== 'gesture') return
    cancelProbing()
    const observeReason = kind === 'geometry' ? 'geometry-unavailable' : 'source-changed'
    resolve({ anchor: null, sourceRect: last.sourceRect, observeReason }, 0)
  }

  return {
    setActivity(activity) {
      const isWanted = activity === 'active'
      if (isStopped || isWanted === isActive) return
      isActive = isWanted
      if (!isWanted) cancelProbing()
      else if (!isAtBottom) {
        timeouts = 0
        void runProbe()
      }
    },
    stop() {
      if (isStopped) return
      isStopped = true
      cancelProbing()
      if (!isAtBottom) releaseKeepAlive()
      options.onStopped()
      if (observationId !== undefined) transport.releaseObservation(observationId)
    },
  }
}

/** Finds the selection on screen for the result card, and keeps the card beside it. */
export function createPlacementTracker(transport: PlacementTransport, log: MainLogger): PlacementTracker {
  const watches = new Map<PlacementWatchHandle, string | undefined>()

  return {
    watch(observationId, getOverlayWindowIds, onResolved) {
      const watch = watchSelection({
        transport,
        log,
        observationId,
        getOverlayWindowIds,
        onResolved,
        onStopped: () => watches.delete(watch),
      })
      watches.set(watch, observationId)
      return watch
    },
    release(observationId) {
      const concerned = [...watches].filter(([, watched]) => watched === observationId)
      for (const [watch] of concerned) watch.stop()
      if (concerned.length === 0) transport.releaseObservation(observationId)
    },
  }
}
