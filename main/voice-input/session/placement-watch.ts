import type { PlacementActivity, PlacementTracker, PlacementWatchHandle } from '../ports/text-services'
import type { SessionContext } from './session-context'

/** Keeps the result card beside the selection it came from. */
export interface PlacementWatch {
  start(observationId: string | undefined): void
  stop(): void
  setActivity(sessionId: string, activity: PlacementActivity): void
  /** Releases an observation, unless its watch already has. */
  releaseObservation(observationId: string): void
  /** Puts the card where it stays when the screen may no longer be observed. */
  abandon(): void
}

interface ActiveWatch {
  readonly sessionId: string | null
  readonly observationId: string | undefined
  readonly handle: PlacementWatchHandle
}

export function createPlacementWatch(
  context: SessionContext,
  tracker: PlacementTracker,
  getOverlayWindowIds: () => readonly number[],
): PlacementWatch {
  let active: ActiveWatch | null = null
  /** Grows with every start and stop; a placement counts only while its watch is the latest. */
  let generation = 0
  let releasedObservationId: string | undefined

  function stop(): void {
    generation += 1
    if (!active) return
    const { handle, observationId } = active
    active = null
    releasedObservationId = observationId
    handle.stop()
  }

  return {
    start(observationId) {
      stop()
      const token = generation
      const sessionId = context.getState().sessionId
      const handle = tracker.watch(observationId, getOverlayWindowIds, ({ anchor, sourceRect }) => {
        if (generation !== token) return
        context.dispatch({
          type: 'POPUP_PLACEMENT_RESOLVED',
          atMs: context.now(),
          sessionId: sessionId ?? undefined,
          placement: { status: 'ready', anchor, sourceRect },
        })
      })
      // The first placement may arrive synchronously and close the card.
      if (generation === token) active = { sessionId, observationId, handle }
      else handle.stop()
    },
    stop,
    setActivity(sessionId, activity) {
      if (active?.sessionId !== sessionId) return
      if (activity === 'stopped') stop()
      else active.handle.setActivity(activity)
    },
    releaseObservation(observationId) {
      if (observationId !== releasedObservationId) tracker.release(observationId)
    },
    abandon() {
      if (!active) return
      const { sessionId } = active
      stop()
      const { session } = context.getState()
      const placement = session.kind === 'recoverable_result' ? session.placement : null
      context.dispatch({
        type: 'POPUP_PLACEMENT_RESOLVED',
        atMs: context.now(),
        sessionId: sessionId ?? undefined,
        placement: {
          status: 'ready',
          anchor: null,
          sourceRect: placement?.status === 'ready' ? placement.sourceRect : null,
        },
      })
    },
  }
}
