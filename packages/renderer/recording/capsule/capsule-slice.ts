import type { LocalRecordingSnapshot } from '../engine/custody/snapshot'
import type { RecordingSessionSnapshot } from '../engine/session/session-state'
import { canMarkRecording, durationLimitStage, isContentConfirmed, isSavingRecording } from '../engine/snapshot-rules'

export type RecordingCapsuleSlice = ReturnType<typeof buildRecordingCapsuleSlice>
export type CaptureSlice = ReturnType<typeof buildCaptureSlice>

/** The facts that the capsule shows, so that it does not render with every stored frame. */
export function buildRecordingCapsuleSlice(snapshot: LocalRecordingSnapshot) {
  const { phase, interrupted, abandon, captions } = snapshot
  return {
    phase,
    interrupted,
    durationLimitReached: durationLimitStage(snapshot) === 'reached',
    abandonState: abandon && (abandon.cleared ? ('cleared' as const) : ('clearing' as const)),
    saving: isSavingRecording(snapshot),
    contentConfirmed: isContentConfirmed(snapshot),
    canMark: canMarkRecording(snapshot),
    hasCaptions: captions.segments.length > 0,
  }
}

export function buildCaptureSlice({ phase, startGate }: RecordingSessionSnapshot) {
  return {
    canStart: startGate.kind === 'open',
    captureError: phase.kind === 'error' ? phase.error.code : null,
    // System audio alone can keep a recording going.
    isMicrophoneLive: 'tracks' in phase && phase.tracks.microphone?.status === 'live',
  }
}

export function isSameSlice<Slice extends object | null>(last: Slice, next: Slice): boolean {
  return JSON.stringify(last) === JSON.stringify(next)
}
