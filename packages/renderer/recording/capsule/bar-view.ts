import * as texts from '#renderer/messages/recording'
import { recordingPaused } from '#renderer/messages/recording-status'
import type { LocalRecordingPageState } from '../engine/page/page-state'
import type { RecordingNotice } from '../notices/notice-catalogue'
import { describeRecordingNotice } from '../notices/notice-copy'
import type { CaptureSlice, RecordingCapsuleSlice } from './capsule-slice'
import { describeRecordingFailure } from './failure-copy'
import type { RecordingPanel } from './use-recording-panels'

export type RecordingBarLead =
  { readonly kind: 'loading' | 'glyph' | 'saved' } | { readonly kind: 'clock'; readonly liveCapture: boolean }

export type RecordingBarTrail =
  | { readonly kind: 'controls'; readonly action: 'pause' | 'resume' | null; readonly disabled?: boolean }
  | { readonly kind: 'status'; readonly text: string; readonly loading?: boolean }
  | { readonly kind: 'start' | 'cancel' | 'finished' }

export interface RecordingBarNote {
  readonly text: string
  readonly tone?: 'attention'
}

export interface RecordingBarView {
  readonly lead: RecordingBarLead
  readonly trail: RecordingBarTrail
  readonly note?: RecordingBarNote
  /** There is something to show in a panel. */
  readonly expandable?: boolean
}

export interface RecordingBarFacts {
  readonly state: LocalRecordingPageState
  /** Null without a recording. */
  readonly slice: RecordingCapsuleSlice | null
  readonly capture: CaptureSlice
  readonly notice: RecordingNotice | null
  readonly panel: RecordingPanel | null
}

export function isPagePreparing(state: LocalRecordingPageState): boolean {
  if (state.kind !== 'ready') return state.kind === 'preparing'
  return state.recording === null && (state.starting === true || state.newRecording === 'checking')
}

function deriveEmptyView(state: LocalRecordingPageState, { canStart }: CaptureSlice): RecordingBarView {
  if (isPagePreparing(state)) {
    return { lead: { kind: 'loading' }, note: { text: texts.recordingWaiting() }, trail: { kind: 'cancel' } }
  }
  const lead = { kind: 'glyph' } as const
  if (state.kind === 'identity') return { lead, trail: { kind: 'status', text: texts.recordingIdentity() } }
  return { lead, trail: canStart ? { kind: 'start' } : { kind: 'status', text: texts.recordingNeedsAccess() } }
}

function resolveRecordingBarTrail(slice: RecordingCapsuleSlice, { canStart }: CaptureSlice): RecordingBarTrail {
  const { phase, abandonState } = slice
  if (abandonState) {
    return {
      kind: 'status',
      text: abandonState === 'cleared' ? texts.recordingDiscarded() : texts.recordingDiscarding(),
    }
  }
  if (phase === 'sealed') return { kind: 'finished' }
  if (slice.saving) return { kind: 'status', text: texts.recordingSaving(), loading: true }
  if (slice.durationLimitReached || phase === 'starting') return { kind: 'controls', action: null }
  if (phase === 'recording') return { kind: 'controls', action: 'pause' }
  return { kind: 'controls', action: 'resume', disabled: slice.interrupted && !canStart }
}

function describeRecordingBarNote(
  slice: RecordingCapsuleSlice,
  facts: RecordingBarFacts,
): RecordingBarNote | undefined {
  const { capture, notice, panel } = facts
  const isSaidAbove = notice?.placement === 'above-capsule' && notice.id !== 'interrupted'
  if (isSaidAbove || slice.saving || slice.abandonState) return undefined
  if (slice.phase === 'error' && capture.captureError) {
    return { text: describeRecordingFailure(capture.captureError), tone: 'attention' }
  }
  if (slice.interrupted) return { text: texts.recordingInterrupted(), tone: 'attention' }
  if (slice.phase === 'starting') return { text: texts.recordingWaiting() }
  if (slice.phase === 'paused') return { text: recordingPaused() }
  // An empty captions panel says by itself that they are offline.
  const isSaidInPanel = panel === 'captions' && !slice.hasCaptions
  return notice && !isSaidInPanel ? { text: describeRecordingNotice(notice).title } : undefined
}

/** Everything that the bar shows. The states that it has no answer to are those in which a notice replaces it. */
export function deriveRecordingBarView(facts: RecordingBarFacts): RecordingBarView {
  const { state, slice, capture, notice } = facts
  if (slice === null) return deriveEmptyView(state, capture)
  const trail = resolveRecordingBarTrail(slice, capture)
  const liveCapture = slice.phase === 'recording' && capture.isMicrophoneLive && notice?.id !== 'mic-no-input'
  const lead: RecordingBarLead = slice.contentConfirmed ? { kind: 'saved' } : { kind: 'clock', liveCapture }
  const expandable = slice.abandonState === null && (slice.phase !== 'sealed' || slice.hasCaptions)
  return { lead, trail, expandable, note: describeRecordingBarNote(slice, facts) }
}
