import type { MicrophoneGate } from '#renderer/foundation/browser/microphone'
import type { SystemAudioAvailability } from '#shared/ipc/recording-capture'
import type { SuspendReason } from '#shared/ipc/system'
import { FRAME_MS } from '../limits'
import type { RecordingFailure } from '../recording-failure'

export type SourceName = 'microphone' | 'system'

export type SourceTrack =
  | { readonly status: 'live' | 'reacquiring' }
  | { readonly status: 'failed'; readonly error: RecordingFailure; readonly hasNeverOpened?: boolean }

/** A source without a track has not opened yet. */
export type SourceTracks = Readonly<Partial<Record<SourceName, SourceTrack>>>

export type PauseReason = SuspendReason | 'duration-limit'

export type TrackPhase =
  | { readonly kind: 'starting'; readonly tracks: SourceTracks; readonly resuming: boolean }
  | { readonly kind: 'recording'; readonly tracks: SourceTracks }
  /** With a reason the sources are closed; without one they stay open. */
  | { readonly kind: 'paused'; readonly tracks: SourceTracks; readonly pauseReason?: PauseReason }

export type RecordingPhase =
  TrackPhase | { readonly kind: 'idle' | 'draining' } | { readonly kind: 'error'; readonly error: RecordingFailure }

export interface MicrophoneDevice {
  readonly deviceId: string
  readonly label: string
  readonly isDefault: boolean
  readonly groupId?: string
  readonly unavailableReason?: 'lid-closed'
}

export type SystemAvailability = SystemAudioAvailability | { readonly kind: 'unknown' }

export interface RecordingSources {
  readonly microphone: {
    readonly enabled: boolean
    /** Null chooses automatically. */
    readonly deviceId: string | null
    readonly devices: readonly MicrophoneDevice[]
  }
  readonly system: { readonly enabled: boolean; readonly availability: SystemAvailability }
}

export interface RecordingSessionState {
  readonly phase: RecordingPhase
  readonly sources: RecordingSources
  readonly pipelineDirectory: string | null
  readonly storage: { readonly kind: 'probing' | 'ready' | 'unavailable' }
  /** The recording that owns capture. */
  readonly activeRecordingId: string | null
  /** Frames of the active recording that were handed to the disk. */
  readonly frames: number
  readonly startGate: MicrophoneGate
  readonly language: string | null
  readonly translateTo: string | null
}

export interface RecordingSessionSnapshot extends RecordingSessionState {
  readonly activeMs: number
}

export function createInitialSessionState(): RecordingSessionState {
  return {
    phase: { kind: 'idle' },
    sources: {
      microphone: { enabled: true, deviceId: null, devices: [] },
      system: { enabled: true, availability: { kind: 'unknown' } },
    },
    pipelineDirectory: null,
    storage: { kind: 'probing' },
    activeRecordingId: null,
    frames: 0,
    startGate: { kind: 'open' },
    language: null,
    translateTo: null,
  }
}

export function toSessionSnapshot(state: RecordingSessionState): RecordingSessionSnapshot {
  return { ...state, activeMs: state.frames * FRAME_MS }
}
