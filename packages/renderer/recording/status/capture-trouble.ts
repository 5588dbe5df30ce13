import type { RecordingSessionState } from '../engine/session/session-state'

/** The recording has stopped, paused or lost its microphone without the user asking for it. */
export function hasCaptureTrouble({ phase }: RecordingSessionState): boolean {
  if (phase.kind === 'paused' && phase.pauseReason !== undefined) return true
  return phase.kind === 'error' || ('tracks' in phase && phase.tracks.microphone?.status === 'failed')
}
