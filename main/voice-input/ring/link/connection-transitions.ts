import { toRingScanErrorCode } from '#shared/ring-domain/scan-failure'
import { mergeCandidateFields } from './link-identity'
import {
  buildFreshOnlinePhase,
  buildOfflinePhase,
  DEFAULT_FIRMWARE_META,
  isInPhase,
  type RingLinkPhase,
  type RingLinkState,
} from './link-state'
import { DEFAULT_RING_LINK_TIMING } from './link-timing'
import {
  beginOperation,
  clearInProgressDfuState,
  enterError,
  isDfuInProgress,
  type RingLinkReducers,
} from './transition-steps'

function withoutConnection(state: RingLinkState): RingLinkState {
  return { ...clearInProgressDfuState(state), rssi: null, sessionActive: false }
}

function dismissPhaseError({ phase, manuallyDisconnected }: RingLinkState): RingLinkPhase {
  if (phase.kind === 'error')
    return buildOfflinePhase(manuallyDisconnected, { slowReconnectArmed: phase.slowReconnectArmed })
  return 'errorCode' in phase && phase.errorCode !== null ? { ...phase, errorCode: null } : phase
}

export const connectionTransitions = {
  BEGIN_CONNECT(state, event) {
    const { attempt = 1, terminalErrorCode = 'RING_DISCONNECTED' } = event
    const { maxAttempts = DEFAULT_RING_LINK_TIMING.fastReconnectMaxAttempts } = event
    const merged = {
      ...clearInProgressDfuState(mergeCandidateFields(state, event.candidate)),
      manuallyDisconnected: false,
    }
    return beginOperation(merged, (opId) =>
      event.isReconnect
        ? { kind: 'reconnecting', opId, attempt, maxAttempts, terminalErrorCode }
        : { kind: 'connecting', opId, targetBluetoothId: merged.bluetoothId ?? '' },
    )
  },

  COMPLETE_HANDSHAKE(state, { opId, connectedBluetoothId, firmwareVersion, hardwareVersion, battery }) {
    if (opId !== state.activeOpId) return state
    const connectionGeneration = state.connectionGeneration + 1
    return {
      ...state,
      ...battery,
      connectionGeneration,
      bluetoothId: connectedBluetoothId,
      firmwareVersion,
      hardwareVersion: hardwareVersion ?? state.hardwareVersion,
      firmwareMeta: DEFAULT_FIRMWARE_META,
      pendingRenameName: null,
      manuallyDisconnected: false,
      phase: buildFreshOnlinePhase(opId, {
        connectionGeneration,
        connectedBluetoothId,
        firmwareVersion,
        hardwareVersion,
      }),
    }
  },

  ENTER_FAST_RECONNECT(state, { attempt, maxAttempts, terminalErrorCode }) {
    const lost = { ...clearInProgressDfuState(state), rssi: null, manuallyDisconnected: false }
    return beginOperation(lost, (opId) => ({ kind: 'reconnecting', opId, attempt, maxAttempts, terminalErrorCode }))
  },

  MARK_CONNECT_ERROR(state, { opId, errorCode, armSlowReconnect }) {
    if (opId !== state.activeOpId || !canMarkConnectError(state)) return state
    return enterError(state, errorCode, armSlowReconnect)
  },

  BEGIN_MANUAL_DISCONNECT(state) {
    const leaving = { ...withoutConnection(state), manuallyDisconnected: true }
    return beginOperation(leaving, (opId) => ({ kind: 'disconnecting', opId }))
  },

  COMPLETE_MANUAL_DISCONNECT(state, { opId }) {
    if (opId !== state.activeOpId) return state
    return { ...state, rssi: null, manuallyDisconnected: true, phase: { kind: 'manually_disconnected' } }
  },

  RADIO_BLOCKED(state, { blocker }) {
    const { phase, manuallyDisconnected } = state
    const errorCode = toRingScanErrorCode(blocker)
    const isInBlockedPhase = manuallyDisconnected
      ? phase.kind === 'manually_disconnected'
      : phase.kind === 'naturally_offline' && phase.errorCode === errorCode && !phase.slowReconnectArmed
    if (isInBlockedPhase && state.rssi === null && !state.sessionActive && !isDfuInProgress(state.dfuState))
      return state
    return beginOperation(withoutConnection(state), () => buildOfflinePhase(manuallyDisconnected, { errorCode }))
  },

  RADIO_RECOVERED(state) {
    // The user can connect a ring before the next probe notices that Bluetooth is back. That attempt or connection
    // stays: a connected ring does not advertise, so no scan would find it again.
    const isUsingRadio = isInPhase(state, 'connecting', 'reconnecting', 'online', 'renaming', 'updating_firmware')
    return state.manuallyDisconnected || isUsingRadio ? state : { ...state, phase: buildOfflinePhase(false) }
  },

  DISMISS_ERROR(state) {
    const phase = dismissPhaseError(state)
    const hasFailedUpdate = state.dfuState.status === 'failed'
    if (phase === state.phase && !hasFailedUpdate && state.pendingRenameName === null) return state
    return { ...state, phase, pendingRenameName: null, dfuState: hasFailedUpdate ? { status: 'idle' } : state.dfuState }
  },

  DESTROY: (state) => beginOperation(withoutConnection(state), () => ({ kind: 'destroyed' })),
} satisfies Partial<RingLinkReducers>

export function canMarkConnectError(state: RingLinkState): boolean {
  return !state.manuallyDisconnected && isInPhase(state, 'naturally_offline', 'connecting', 'reconnecting')
}
