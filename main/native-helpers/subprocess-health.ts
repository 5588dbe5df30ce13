/*
 * Reduces the raw conditions of voice input to three independent states: the feature as a whole,
 * its key listener and its rings. Each resolver is a pure chain of checks in which the first match
 * wins, so the order of the checks is the order of precedence. A second summary gives the same
 * kind of result when there are no readings to go by.
 */
import type { HelperStatus } from './helper-process'

export interface VoiceInputSubprocessHealth {
  readonly voiceInputState: 'unsupported' | 'surface-unavailable' | 'running' | 'stopped'
  readonly hotkeyListenerState: 'inactive' | 'failed' | 'degraded' | 'healthy'
  readonly ringServiceState:
    | 'disabled'
    | 'idle'
    | 'upgrading'
    | 'scanning'
    | 'connecting'
    | 'reconnecting'
    | 'connected'
}

/** What the summary reads of the ring fleet's snapshot. */
export interface RingHealthSnapshot {
  /**
   * The states are plain strings here, so a value that the resolver does not know causes no type
   * error and simply matches none of its checks.
   */
  readonly rings: readonly { readonly connectionState: string; readonly dfuState: { readonly status: string } }[]
  readonly pairingFlow: { readonly stage: string }
}

export interface VoiceInputSubprocessHealthInput {
  readonly supported: boolean
  readonly running: boolean
  readonly runtimeFailure: 'surface-unavailable' | null
  /** Whether the key listener is meant to run now. */
  readonly hotkeyActive: boolean
  readonly hotkeyHealth: {
    readonly status: HelperStatus
    readonly running: boolean
    readonly fnSystemSuppression: 'not_needed' | 'active' | 'unavailable'
  }
  /**
   * When this is left out, it counts as 'granted' and does not degrade the listener.
   */
  readonly accessibilityReading?: string
  readonly ringEnabled: boolean
  readonly ringSnapshot: RingHealthSnapshot | null
}

function resolveVoiceInputState(input: VoiceInputSubprocessHealthInput): VoiceInputSubprocessHealth['voiceInputState'] {
  if (!input.supported) return 'unsupported'
  // A recorded failure hides the `running` flag, whatever that says.
  if (input.runtimeFailure !== null) return input.runtimeFailure
  return input.running ? 'running' : 'stopped'
}

function resolveHotkeyListenerState(
  input: VoiceInputSubprocessHealthInput,
): VoiceInputSubprocessHealth['hotkeyListenerState'] {
  const { hotkeyHealth, accessibilityReading = 'granted' } = input
  const { kind } = hotkeyHealth.status
  // A listener that is not meant to run is not reported as broken. This comes first, so even a
  // missing program counts as 'inactive' while the hotkey is off.
  if (!input.supported || !input.running || !input.hotkeyActive || kind === 'taken') return 'inactive'
  // Checked before the permissions, because a missing program with accessibility denied has to be
  // 'failed' and not 'degraded'.
  if (kind === 'missing_binary' || kind === 'error') return 'failed'
  // One of these is enough, even if the listener itself reports 'ready'.
  if (
    kind === 'permission_error' ||
    kind === 'starting' ||
    !hotkeyHealth.running ||
    accessibilityReading !== 'granted' ||
    hotkeyHealth.fnSystemSuppression === 'unavailable'
  ) {
    return 'degraded'
  }
  // Only 'ready' and 'idle' can get this far, so 'inactive' here means 'idle'.
  return kind === 'ready' ? 'healthy' : 'inactive'
}

export function resolveRingServiceState(
  ringEnabled: boolean,
  snapshot: RingHealthSnapshot | null,
): VoiceInputSubprocessHealth['ringServiceState'] {
  if (!ringEnabled) return 'disabled'
  if (snapshot === null) return 'idle'
  const { stage } = snapshot.pairingFlow
  // All rings are pooled, so a single ring in a state is enough for it to count. With one ring
  // online and another reconnecting, the result is 'reconnecting'.
  const states = new Set(snapshot.rings.map((ring) => ring.connectionState))
  const updates = new Set(snapshot.rings.map((ring) => ring.dfuState.status))
  if (states.has('updating_firmware') || updates.has('downloading') || updates.has('flashing')) return 'upgrading'
  if (stage === 'scanning') return 'scanning'
  if (stage === 'connecting' || stage === 'rebinding' || states.has('connecting')) return 'connecting'
  if (states.has('reconnecting')) return 'reconnecting'
  // A ring that is being renamed still counts as connected. No rings, or only unknown states, give
  // 'idle'.
  return states.has('online') || states.has('renaming') ? 'connected' : 'idle'
}

/** The state of voice input's processes, as the diagnostics report shows it. */
export function summarizeVoiceInputSubprocessHealth(
  input: VoiceInputSubprocessHealthInput,
): VoiceInputSubprocessHealth {
  return {
    voiceInputState: resolveVoiceInputState(input),
    hotkeyListenerState: resolveHotkeyListenerState(input),
    ringServiceState: resolveRingServiceState(input.ringEnabled, input.ringSnapshot),
  }
}

/**
 * Matches what the full summary gives for input that is not running, has no runtime failure and
 * has no ring snapshot.
 */
export function summarizeInactiveVoiceInputSubprocessHealth(
  supported: boolean,
  ringEnabled: boolean,
): VoiceInputSubprocessHealth {
  return {
    voiceInputState: supported ? 'stopped' : 'unsupported',
    hotkeyListenerState: 'inactive',
    ringServiceState: ringEnabled ? 'idle' : 'disabled',
  }
}
