import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingDfuState } from '#shared/ring-domain/ring-snapshot'
import type { RingLinkEvent, RingLinkEventOf } from './link-events'
import type { RingLinkPhase, RingLinkState } from './link-state'

/** A reducer that ignores its event returns the very same state. */
export type RingLinkReducers = {
  readonly [Type in RingLinkEvent['type']]: (state: RingLinkState, event: RingLinkEventOf<Type>) => RingLinkState
}

/** Makes the next operation id the active one. */
export function beginOperation(state: RingLinkState, buildPhase: (opId: number) => RingLinkPhase): RingLinkState {
  const opId = state.nextOpId
  return { ...state, activeOpId: opId, nextOpId: opId + 1, phase: buildPhase(opId) }
}

/** Whether the link is still in the phase that this operation put it in. */
export function isPhaseOf<Kind extends RingLinkPhase['kind']>(
  phase: RingLinkPhase,
  kind: Kind,
  opId: number,
): phase is Extract<RingLinkPhase, { kind: Kind }> {
  return phase.kind === kind && 'opId' in phase && phase.opId === opId
}

export function enterError(state: RingLinkState, errorCode: RingErrorCode, armSlowReconnect: boolean): RingLinkState {
  const slowReconnectArmed = armSlowReconnect && !state.manuallyDisconnected
  return { ...state, rssi: null, phase: { kind: 'error', errorCode, slowReconnectArmed } }
}

export function isDfuInProgress({ status }: RingDfuState): boolean {
  return status === 'downloading' || status === 'flashing'
}

export function clearInProgressDfuState(state: RingLinkState): RingLinkState {
  return isDfuInProgress(state.dfuState) ? { ...state, dfuState: { status: 'idle' } } : state
}
