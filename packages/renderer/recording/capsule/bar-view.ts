import * as texts from '#renderer/messages/recording'
import { recordingPaused } from '#renderer/messages/recording-status'
import type { LocalRecordingPageState } from '../engine/page/page-state'
import { isResumableFailureCode } from '../engine/recording-failure'
import type { CaptureSlice, RecordingCapsuleSlice } from './capsule-slice'
import { describeRecordingFailure } from './failure-copy'

export type RecordingBarLead =
  | { readonly kind: 'loading' | 'glyph' }
  | { readonly kind: 'clock'; readonly liveCapture: boolean }
  | { readonly kind: 'phrase'; readonly text: string }

export type RecordingBarTrail =
  /** "retry" saves again after a storage failure. */
  | {
      readonly kind: 'controls'
      readonly action: 'pause' | 'resume' | 'retry' | null
      readonly disabled?: boolean
      /** Offers to open the microphone again while system audio goes on. */
      readonly canReconnect?: boolean
    }
  | { readonly kind: 'status'; readonly text: string; readonly loading?: boolean }
  | { readonly kind: 'start' | 'cancel' | 'prepare' | 'retry' }
  | { readonly kind: 'finished'; readonly canExport: boolean }

export interface RecordingBarNote {
  readonly text: string
  readonly tone?: 'attention'
}

export interface RecordingBarView {
  readonly lead: RecordingBarLead
  readonly trail: RecordingBarTrail
  readonly note?: RecordingBarNote
}

const attention = (text: string): RecordingBarNote => ({ text, tone: 'attention' })

const describeBlock = (reason: string) => (reason === 'in-use' ? texts.recordingInUse() : texts.recordingUnavailable())

export function isPagePreparing(state: LocalRecordingPageState): boolean {
  if (state.kind !== 'ready') return state.kind === 'preparing'
  return state.recording === null && (state.starting === true || state.newRecording === 'checking')
}

function deriveEmptyView(state: LocalRecordingPageState, { canStart }: CaptureSlice): RecordingBarView {
  if (isPagePreparing(state)) {
    return { lead: { kind: 'loading' }, note: { text: texts.recordingWaiting() }, trail: { kind: 'cancel' } }
  }
  const lead = { kind: 'glyph' } as const
  const refusal = (text: string): RecordingBarView => ({ lead, note: attention(text), trail: { kind: 'prepare' } })
  if (state.kind === 'identity') return { lead, trail: { kind: 'status', text: texts.recordingIdentity() } }
  if (state.kind === 'blocked') return refusal(describeBlock(state.reason))
  if (state.kind === 'ready' && state.newRecording === 'unavailable') {
    return refusal(state.creationIssue ? texts.recordingStorageFull() : texts.recordingUnavailable())
  }
  return { lead, trail: canStart ? { kind: 'start' } : { kind: 'status', text: texts.recordingNeedsAccess() } }
}

function resolveRecordingBarTrail(
  slice: RecordingCapsuleSlice,
  { canStart, hasLostMicrophone }: CaptureSlice,
): RecordingBarTrail {
  const { phase, failureCode, abandonState } = slice
  if (failureCode !== null && !isResumableFailureCode(failureCode)) {
    return phase === 'sealed' || abandonState ? { kind: 'retry' } : { kind: 'controls', action: 'retry' }
  }
  if (abandonState) {
    return {
      kind: 'status',
      text: abandonState === 'cleared' ? texts.recordingDiscarded() : texts.recordingDiscarding(),
    }
  }
  if (slice.saving) return { kind: 'status', text: texts.recordingSaving(), loading: true }
  if (phase === 'sealed') return { kind: 'finished', canExport: slice.hasAudio }
  if (slice.durationLimitReached || (phase === 'starting' && !slice.startBlocked))
    return { kind: 'controls', action: null }
  if (phase === 'recording') return { kind: 'controls', action: 'pause', canReconnect: hasLostMicrophone }
  return { kind: 'controls', action: 'resume', disabled: slice.interrupted && !canStart }
}

function describeSourceFailure({ microphoneError, systemError }: CaptureSlice): RecordingBarNote | undefined {
  if (microphoneError === 'capture-failed') return attention(texts.recordingMicFailed())
  if (microphoneError) return attention(describeRecordingFailure(microphoneError))
  if (systemError === 'capture-failed') return attention(texts.recordingSystemUnavailable())
  return systemError ? attention(describeRecordingFailure(systemError)) : undefined
}

function describeRecordingBarNote(slice: RecordingCapsuleSlice, capture: CaptureSlice): RecordingBarNote | undefined {
  const failure = slice.failureCode ?? (slice.phase === 'error' ? capture.captureError : null)
  if (failure) return attention(describeRecordingFailure(failure))
  if (slice.phase === 'sealed' || slice.saving || slice.abandonState) return undefined
  if (slice.startBlocked) return attention(describeBlock(slice.startBlocked))
  if (slice.durationLimitReached) return attention(texts.recordingLimitReached())
  if (slice.interrupted) return { text: texts.recordingInterrupted() }
  if (slice.pauseReason === 'system-sleep') return attention(texts.recordingPausedBySleep())
  if (slice.pauseReason === 'screen-locked') return attention(texts.recordingPausedByLock())
  const sourceFailure = describeSourceFailure(capture)
  if (slice.phase === 'starting') return sourceFailure ?? { text: texts.recordingWaiting() }
  if (slice.phase !== 'paused') return sourceFailure
  return capture.microphoneError ? sourceFailure : { text: recordingPaused() }
}

/** Everything that the bar shows. Every state offers a way on. */
export function deriveRecordingBarView(
  state: LocalRecordingPageState,
  slice: RecordingCapsuleSlice | null,
  capture: CaptureSlice,
): RecordingBarView {
  if (slice === null) return deriveEmptyView(state, capture)
  const trail = resolveRecordingBarTrail(slice, capture)
  const lead: RecordingBarLead =
    trail.kind === 'finished'
      ? { kind: 'phrase', text: slice.hasAudio ? texts.recordingKept() : texts.recordingNothingRecorded() }
      : { kind: 'clock', liveCapture: slice.phase === 'recording' && capture.microphoneError === null }
  return { lead, trail, note: describeRecordingBarNote(slice, capture) }
}
