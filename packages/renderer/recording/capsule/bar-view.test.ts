/*
 * Checks that the bar explains a troubled recording and still offers a way on. Each case overrides
 * a few fields of a healthy recording and a healthy capture, then names the trail it expects. The
 * shared expectation is that a note with some text appears and the lead does not claim live
 * capture.
 */
import { expect, test } from 'vitest'
import { deriveRecordingBarView } from './bar-view'
import type { CaptureSlice, RecordingCapsuleSlice } from './capsule-slice'

/**
 * The baseline has nothing wrong with it, so the overridden fields alone account for a case's
 * result.
 */
const RECORDING: RecordingCapsuleSlice = {
  phase: 'recording',
  pauseReason: null,
  failureCode: null,
  startBlocked: null,
  interrupted: false,
  durationLimitReached: false,
  abandonState: null,
  saving: false,
  hasAudio: true,
}
const HEALTHY: CaptureSlice = {
  canStart: true,
  captureError: null,
  microphoneError: null,
  hasLostMicrophone: false,
  systemError: null,
}
/**
 * The phase and the flag are set together, and the duration limit case builds on both.
 */
const INTERRUPTED = { phase: 'interrupted', interrupted: true } as const

// The columns are the name, changes to the recording, changes to the capture, and the trail. The
// trail is matched in part, so a case lists just the fields it is about.
test.each<[string, Partial<RecordingCapsuleSlice>, Partial<CaptureSlice>, object]>([
  ['an interruption', INTERRUPTED, {}, { action: 'resume', disabled: false }],
  ['an interruption behind the permission window', INTERRUPTED, { canStart: false }, { disabled: true }],
  ['the duration limit', { ...INTERRUPTED, durationLimitReached: true }, {}, { kind: 'controls', action: null }],
  ['a full disk', { phase: 'error', failureCode: 'storage-full' }, {}, { kind: 'controls', action: 'retry' }],
  ['a lost microphone', { phase: 'error', failureCode: 'mic-device-lost' }, {}, { action: 'resume' }],
  [
    'a lost microphone beside live system audio',
    {},
    { microphoneError: 'mic-device-lost', hasLostMicrophone: true },
    { action: 'pause', canReconnect: true },
  ],
  [
    'a failed discard',
    { phase: 'error', abandonState: 'clearing', failureCode: 'persist-failed' },
    {},
    { kind: 'retry' },
  ],
])('the bar explains %s and offers what can still be done', (_, slice, capture, trail) => {
  // The phase is still 'recording' when a microphone is lost beside system audio, yet
  // `liveCapture` must be false there too.
  const view = deriveRecordingBarView({ kind: 'idle' }, { ...RECORDING, ...slice }, { ...HEALTHY, ...capture })
  expect(view).toMatchObject({ lead: { liveCapture: false }, note: { text: expect.any(String) }, trail })
})
