import type { LocalRecordingSnapshot } from '../engine/custody/snapshot'
import type { RecordingSessionSnapshot, SourceTrack } from '../engine/session/session-state'
import { durationLimitStage, hasExportableAudio, isSavingRecording } from '../engine/snapshot-rules'

export type RecordingCapsuleSlice = ReturnType<typeof buildRecordingCapsuleSlice>
export type CaptureSlice = ReturnType<typeof buildCaptureSlice>

/** The facts that the capsule shows, so that it does not render with every stored frame. */
export function buildRecordingCapsuleSlice(snapshot: LocalRecordingSnapshot) {
  const { phase, pauseReason, failureCode, startBlocked, interrupted, abandon } = snapshot
  return {
    phase,
    pauseReason,
    failureCode,
    startBlocked,
    interrupted,
    durationLimitReached: durationLimitStage(snapshot) === 'reached',
    abandonState: abandon && (abandon.cleared ? ('cleared' as const) : ('clearing' as const)),
    saving: isSavingRecording(snapshot),
    hasAudio: hasExportableAudio(snapshot),
  }
}

const failureOf = (track: SourceTrack | undefined) => (track?.status === 'failed' ? track.error.code : null)

/** A source can fail while the other keeps the recording going. */
export function buildCaptureSlice({ phase, startGate }: RecordingSessionSnapshot) {
  const tracks = 'tracks' in phase ? phase.tracks : {}
  return {
    canStart: startGate.kind === 'open',
    captureError: phase.kind === 'error' ? phase.error.code : null,
    microphoneError:
      tracks.microphone?.status === 'reacquiring' ? ('mic-device-lost' as const) : failureOf(tracks.microphone),
    hasLostMicrophone: tracks.microphone?.status === 'failed',
    systemError: failureOf(tracks.system),
  }
}

export function isSameSlice<Slice extends object | null>(last: Slice, next: Slice): boolean {
  return JSON.stringify(last) === JSON.stringify(next)
}
