import { assertNever } from '#shared/state/assert-never'
import { MAX_RECORDING_FRAMES } from '../limits'
import { buildCapturePlan, hasUsableTrack, isClosedPause, isDurationLimitPause, isTrackPhase } from '../phase-rules'
import type { CommandRejection, RecordingSessionCommand, SessionTransition } from './session-events'
import type { RecordingSessionState } from './session-state'
import { releaseCapture, startSources, stopCapture, toPhase, withSource, withState } from './shared-transitions'

type State = RecordingSessionState

export function reduceRecordingCommand(state: State, command: RecordingSessionCommand): SessionTransition {
  const { phase } = state
  switch (command.type) {
    case 'configure-sources':
      return phase.kind === 'idle' ? configureSources(state, command.microphone, command.system) : reject(state)
    case 'select-microphone-device':
      return selectMicrophone(state, command.deviceId)
    case 'set-system-audio':
      return setSystemAudio(state, command.enabled)
    case 'set-language':
      return withState(command.language === state.language ? state : { ...state, language: command.language })
    case 'set-translate':
      return withState(command.language === state.translateTo ? state : { ...state, translateTo: command.language })
    case 'set-start-gate':
      return withState(
        reasonOf(command.gate) === reasonOf(state.startGate) ? state : { ...state, startGate: command.gate },
      )
    case 'pause':
      if (phase.kind !== 'recording') return reject(state)
      return toPhase(state, { kind: 'paused', tracks: phase.tracks }, { type: 'pause_pipeline' })
    case 'resume':
      return resume(state)
    case 'stop':
      return isTrackPhase(phase) ? stopCapture(state) : reject(state)
    case 'dismiss-error':
      return phase.kind === 'error' ? releaseCapture(state) : reject(state)
    default:
      return assertNever(command)
  }
}

function reject(state: State, rejection: CommandRejection = 'invalid-phase'): SessionTransition {
  return { state, effects: [], rejection }
}

function reasonOf(gate: State['startGate']): string | null {
  return gate.kind === 'blocked' ? gate.reason : null
}

function configureSources(
  state: State,
  wanted: false | { readonly deviceId?: string | null },
  hasSystem: boolean,
): SessionTransition {
  const { microphone, system } = state.sources
  const enabled = wanted !== false
  const deviceId = wanted === false || wanted.deviceId === undefined ? microphone.deviceId : wanted.deviceId
  if (enabled === microphone.enabled && deviceId === microphone.deviceId && hasSystem === system.enabled) {
    return withState(state)
  }
  return withState(withSource(withSource(state, 'microphone', { enabled, deviceId }), 'system', { enabled: hasSystem }))
}

function selectMicrophone(state: State, deviceId: string | null): SessionTransition {
  const { phase } = state
  if (phase.kind === 'draining') return reject(state)
  const selected = withSource(state, 'microphone', { deviceId })
  const reopen = { type: 'reopen_microphone', deviceId } as const
  if (phase.kind === 'starting')
    return state.sources.microphone.enabled ? withState(selected, reopen) : withState(selected)
  if (!isTrackPhase(phase) || phase.tracks.microphone === undefined || isClosedPause(phase)) return withState(selected)
  if (phase.tracks.microphone.status === 'live') return withState(selected, reopen)
  return toPhase(selected, { ...phase, tracks: { ...phase.tracks, microphone: { status: 'reacquiring' } } }, reopen)
}

function setSystemAudio(state: State, enabled: boolean): SessionTransition {
  const { phase, sources } = state
  if (phase.kind !== 'idle' && !isTrackPhase(phase)) return reject(state)
  if (enabled === sources.system.enabled) return withState(state)
  const next = withSource(state, 'system', { enabled })
  if (!isTrackPhase(phase)) return withState(next)
  if (enabled && sources.system.availability.kind !== 'available') return withState(state)
  if (isClosedPause(phase)) return withState(next)

  const effect = { type: 'set_system_capture', enabled } as const
  if (enabled) return withState(next, effect)
  const { system, ...tracks } = phase.tracks
  return toPhase(next, { ...phase, tracks }, effect)
}

function resume(state: State): SessionTransition {
  const { phase } = state
  if (phase.kind !== 'paused') return reject(state)
  if (isDurationLimitPause(phase.pauseReason) || state.frames >= MAX_RECORDING_FRAMES) {
    return reject(state, 'duration-limit')
  }
  if (!isClosedPause(phase) && hasUsableTrack(phase.tracks)) {
    const resumed = toPhase(state, { kind: 'recording', tracks: phase.tracks }, { type: 'resume_pipeline' })
    if (phase.tracks.microphone?.status !== 'failed') return resumed
    // System audio alone kept the recording going, so the microphone gets another try.
    const retried = selectMicrophone(resumed.state, state.sources.microphone.deviceId)
    return withState(retried.state, ...resumed.effects, ...retried.effects)
  }
  if (buildCapturePlan(state.sources).sources.length === 0) return reject(state, 'no-startable-source')
  return startSources(state, true)
}
