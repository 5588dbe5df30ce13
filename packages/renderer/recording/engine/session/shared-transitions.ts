import { buildCapturePlan } from '../phase-rules'
import type { RecordingEffect, SessionTransition } from './session-events'
import type { RecordingPhase, RecordingSessionState, RecordingSources } from './session-state'

export function withState(state: RecordingSessionState, ...effects: RecordingEffect[]): SessionTransition {
  return { state, effects }
}

export function toPhase(
  state: RecordingSessionState,
  phase: RecordingPhase,
  ...effects: RecordingEffect[]
): SessionTransition {
  return { state: { ...state, phase }, effects }
}

export function withSource<Name extends keyof RecordingSources>(
  state: RecordingSessionState,
  name: Name,
  patch: Partial<RecordingSources[Name]>,
): RecordingSessionState {
  return { ...state, sources: { ...state.sources, [name]: { ...state.sources[name], ...patch } } }
}

export function startSources(state: RecordingSessionState, resuming: boolean): SessionTransition {
  const plan = buildCapturePlan(state.sources)
  return toPhase(state, { kind: 'starting', tracks: {}, resuming }, { type: 'open_pipeline', plan })
}

export function stopCapture(state: RecordingSessionState): SessionTransition {
  return toPhase(state, { kind: 'draining' }, { type: 'drain_and_close_pipeline' })
}

export function releaseCapture(state: RecordingSessionState): SessionTransition {
  return toPhase({ ...state, activeRecordingId: null, pipelineDirectory: null, frames: 0 }, { kind: 'idle' })
}
