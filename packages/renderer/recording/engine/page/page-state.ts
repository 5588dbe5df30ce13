/*
 * Describes the page as a union told apart by `kind`, and flattens a state into a plain summary.
 * The summary carries the recording's id in place of its handle, and null where an optional fault
 * or issue is absent.
 */
import type { PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import type { LocalRecordingHandle } from '../custody/handle'
import type { FaultReference } from '../recording-failure'
import type { StoreUnavailableReason } from '../store/store-errors'

export interface ReadyPageState {
  readonly kind: 'ready'
  readonly owner: RecordingOwner
  readonly channels: PcmChannels
  /** The recording that the page shows. */
  readonly recording: LocalRecordingHandle | null
  /** Whether a new recording may be created. */
  readonly newRecording: 'checking' | 'ready' | 'unavailable'
  /**
   * Both creation fields are cleared when a check begins. A quota error sets the fault and the
   * issue, any other error only the fault.
   */
  readonly creationFault?: FaultReference
  readonly creationIssue?: 'quota-exceeded'
  readonly starting?: boolean
}

export type LocalRecordingPageState =
  /** "identity": the owner is not known yet. "idle": nothing is selected. */
  | { readonly kind: 'identity' | 'preparing' | 'idle' }
  | ReadyPageState
  | { readonly kind: 'blocked'; readonly reason: StoreUnavailableReason | 'resources'; readonly fault?: FaultReference }

export function summarizeLocalPageState(state: LocalRecordingPageState | null) {
  if (state === null) return null
  const { kind } = state
  // The test is on `state.kind` because checking the destructured `kind` would not narrow `state`
  // for the compiler.
  if (state.kind === 'blocked')
    return { kind, blockReason: state.reason, reason: state.reason, fault: state.fault ?? null }
  if (state.kind !== 'ready') return { kind, blockReason: null }
  const { channels, recording, newRecording, starting = false, creationIssue = null, creationFault = null } = state
  // The more specific issue wins: "unavailable" with a quota issue gives "quota-exceeded",
  // "unavailable" alone gives "new-recording-unavailable", and "checking" gives null.
  const blockReason = creationIssue ?? (newRecording === 'unavailable' ? 'new-recording-unavailable' : null)
  const recordingId = recording?.id ?? null
  return { kind, blockReason, channels, recordingId, newRecording, starting, creationIssue, fault: creationFault }
}
