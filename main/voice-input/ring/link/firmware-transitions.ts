import type { RingDfuState } from '#shared/ring-domain/ring-snapshot'
import { buildFreshOnlinePhase, type RingLinkPhase } from './link-state'
import { beginOperation, enterError, isPhaseOf, type RingLinkReducers } from './transition-steps'

type UpdatingPhase = Extract<RingLinkPhase, { kind: 'updating_firmware' }>

export function clampPercent(value: number): number {
  return Math.min(100, Math.max(0, Math.round(value)))
}

function describeProgress(
  stage: 'downloading' | 'flashing',
  {
    source,
    targetVersion,
    percent,
    dfuPhase,
  }: Pick<UpdatingPhase, 'source' | 'targetVersion' | 'percent' | 'dfuPhase'>,
): RingDfuState {
  const progress = { source, targetVersion, percent }
  return stage === 'flashing' ? { status: stage, ...progress, phase: dfuPhase } : { status: stage, ...progress }
}

export const firmwareTransitions = {
  BEGIN_DFU(state, { source, targetVersion, previousVersion, stage, currentHandshake }) {
    const progress = { source, targetVersion, percent: 0, dfuPhase: null }
    const liveBeforeFlash = stage === 'downloading' ? currentHandshake : null
    return beginOperation({ ...state, dfuState: describeProgress(stage, progress) }, (opId) => ({
      kind: 'updating_firmware',
      opId,
      ...progress,
      previousVersion,
      liveBeforeFlash,
    }))
  },

  /** The percentage never falls within a stage, and starts again when flashing begins. */
  ADVANCE_DFU_PROGRESS(state, event) {
    const { phase, dfuState } = state
    const { stage, dfuPhase } = event
    if (!isPhaseOf(phase, 'updating_firmware', event.opId)) return state
    const floor = stage === 'flashing' && dfuState.status === 'downloading' ? 0 : phase.percent
    const percent = Math.max(floor, clampPercent(event.percent))
    if (dfuState.status === stage && percent === phase.percent && dfuPhase === phase.dfuPhase) return state
    const next = { ...phase, percent, dfuPhase, liveBeforeFlash: stage === 'flashing' ? null : phase.liveBeforeFlash }
    return { ...state, dfuState: describeProgress(stage, next), phase: next }
  },

  /** A ring that is lost during the download has no connection to return to. */
  DFU_OBSERVED_DISCONNECT(state, { opId }) {
    const { phase } = state
    if (!isPhaseOf(phase, 'updating_firmware', opId) || phase.liveBeforeFlash === null) return state
    return { ...state, phase: { ...phase, liveBeforeFlash: null } }
  },

  FINISH_DFU_SUCCEEDED: (state, { source, previousVersion, currentVersion }) => ({
    ...state,
    dfuState: { status: 'succeeded', source, previousVersion, currentVersion },
  }),

  FAIL_DFU(state, { opId, source, code, percent, dfuPhase, restoreOnline }) {
    if (opId !== state.activeOpId) return state
    const { phase } = state
    const dfuState = { status: 'failed', source, code, percent: clampPercent(percent), phase: dfuPhase } as const
    if (restoreOnline && phase.kind === 'updating_firmware' && phase.liveBeforeFlash !== null) {
      return { ...state, dfuState, phase: buildFreshOnlinePhase(opId, phase.liveBeforeFlash, code) }
    }
    if (phase.kind === 'online') return { ...state, dfuState, phase: { ...phase, errorCode: code } }
    return enterError({ ...state, dfuState }, code, true)
  },

  UPDATE_FIRMWARE_META: (state, { patch }) => ({ ...state, firmwareMeta: { ...state.firmwareMeta, ...patch } }),
} satisfies Partial<RingLinkReducers>
