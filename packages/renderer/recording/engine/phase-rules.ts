/*
 * Answers questions about a recording's phase, pauses and sources without changing anything, and
 * offers a one-time wait on a store. The phase predicates build on `isTrackPhase`, and
 * `canStartCapture` builds on the same plan that lists the sources to open, so an allowed start
 * has at least one source.
 */
import type { ReadableStore } from '#renderer/foundation/browser/external-store'
import type { Off } from '#shared/state/disposables'
import type { CapturePlan, PlannedSource } from './session/session-events'
import type {
  PauseReason,
  RecordingPhase,
  RecordingSessionState,
  RecordingSources,
  SourceTracks,
  TrackPhase,
} from './session/session-state'

export function isTrackPhase(phase: RecordingPhase): phase is TrackPhase {
  return phase.kind === 'starting' || phase.kind === 'recording' || phase.kind === 'paused'
}

/** While this holds, the core refuses to relaunch the application. */
export function isActivePhase(phase: RecordingPhase): boolean {
  return isTrackPhase(phase) || phase.kind === 'draining'
}

/**
 * A pause lets the machine sleep, although `isActivePhase` still counts it as active.
 */
export function keepsAwake({ kind }: RecordingPhase): boolean {
  return kind === 'starting' || kind === 'recording' || kind === 'draining'
}

export function isSuspensionPause(reason: PauseReason | null | undefined): boolean {
  return reason === 'system-sleep' || reason === 'screen-locked'
}

export function isDurationLimitPause(reason: PauseReason | null | undefined): boolean {
  return reason === 'duration-limit'
}

/** A pause during which the sources are closed. */
export function isClosedPause(phase: RecordingPhase): boolean {
  return phase.kind === 'paused' && phase.pauseReason !== undefined
}

/**
 * One source that has not failed is enough. Without tracks the answer is false.
 */
export function hasUsableTrack(tracks: SourceTracks): boolean {
  return Object.values(tracks).some(({ status }) => status !== 'failed')
}

/** The enabled sources that can open now. */
export function buildCapturePlan({ microphone, system }: RecordingSources): CapturePlan {
  const sources: PlannedSource[] = []
  if (microphone.enabled) sources.push({ source: 'microphone', deviceId: microphone.deviceId })
  // Enabled but unavailable system audio is left out without an error. With the microphone off as
  // well, the plan is empty and `canStartCapture` returns false.
  if (system.enabled && system.availability.kind === 'available') sources.push({ source: 'system' })
  return { sources }
}

export function canStartCapture({ startGate, sources }: RecordingSessionState): boolean {
  return startGate.kind === 'open' && buildCapturePlan(sources).sources.length > 0
}

export function shouldAutoEnableSystemAudio({ phase, sources: { system } }: RecordingSessionState): boolean {
  return isTrackPhase(phase) && !system.enabled && system.availability.kind === 'available'
}

/** Calls back once, with the first snapshot that matches. Returns a function that cancels the wait. */
export function waitForSnapshot<Snapshot>(
  store: ReadableStore<Snapshot>,
  matches: (snapshot: Snapshot) => boolean,
  onMatch: (snapshot: Snapshot) => void,
): Off {
  let isWaiting = true
  const unsubscribe = store.subscribe(check)

  function cancel(): void {
    isWaiting = false
    unsubscribe()
  }

  function check(): void {
    const snapshot = store.getSnapshot()
    if (!isWaiting || !matches(snapshot)) return
    // Cancelling comes first, so a store change made inside `onMatch` cannot trigger a second
    // call.
    cancel()
    onMatch(snapshot)
  }

  // The store may match already and never change again. In that case `onMatch` runs before the
  // caller has received the cancel function.
  check()
  return cancel
}
