import { buildFreshOnlinePhase } from './link-state'
import { beginOperation, enterError, isPhaseOf, type RingLinkReducers } from './transition-steps'

export const renameTransitions = {
  BEGIN_RENAME: (state, { requestedName, currentHandshake }) =>
    beginOperation({ ...state, pendingRenameName: requestedName }, (opId) => ({
      kind: 'renaming',
      opId,
      requestedName,
      liveBeforeDisconnect: currentHandshake,
    })),

  RENAME_OBSERVED_DISCONNECT(state, { opId }) {
    const { phase } = state
    if (!isPhaseOf(phase, 'renaming', opId)) return state
    return { ...state, rssi: null, phase: { ...phase, liveBeforeDisconnect: null } }
  },

  COMPLETE_RENAME_IN_PLACE(state, event) {
    const { phase } = state
    const name = event.name.trim()
    if (!isPhaseOf(phase, 'renaming', event.opId) || phase.liveBeforeDisconnect === null || name === '') return state
    return {
      ...state,
      name,
      pendingRenameName: null,
      phase: buildFreshOnlinePhase(event.opId, phase.liveBeforeDisconnect),
    }
  },

  RESTORE_ONLINE_AFTER_RENAME_TIMEOUT(state, { opId, errorCode }) {
    const { phase } = state
    if (!isPhaseOf(phase, 'renaming', opId) || phase.liveBeforeDisconnect === null) return state
    return {
      ...state,
      pendingRenameName: null,
      phase: buildFreshOnlinePhase(opId, phase.liveBeforeDisconnect, errorCode),
    }
  },

  FAIL_RENAME_AFTER_DISCONNECT: (state, { opId, armSlowReconnect }) =>
    opId === state.activeOpId ? enterError(state, 'RING_RENAME_FAILED', armSlowReconnect) : state,

  APPLY_CONFIRMED_NAME(state, event) {
    const name = event.name.trim()
    return isPhaseOf(state.phase, 'online', event.opId) && name !== '' && name !== state.name
      ? { ...state, name }
      : state
  },
} satisfies Partial<RingLinkReducers>
