import type { PendingContextCapture, VoiceInputContextCapture } from './selection-context'
import type { VoiceInputEffect } from './session-effects'
import type { VoiceInputEventOf } from './session-events'
import type { VoiceInputState } from './session-state'
import {
  canExplicitAssistantContinueWithoutSelection,
  type VoiceInputTransition,
  withState,
} from './shared-transitions'
import { advanceRecognizedTranscript } from './transcription-transitions'

type CaptureSettledEvent = VoiceInputEventOf<'SELECTION_CAPTURE_SETTLED'>

function resolveSettledCapture(
  pending: PendingContextCapture,
  { outcome, transportFailure }: CaptureSettledEvent,
): VoiceInputContextCapture {
  const isHelperLost = transportFailure === true && outcome.status === 'unknown'
  if (isHelperLost && canExplicitAssistantContinueWithoutSelection(pending)) return { status: 'none' }
  return outcome.status === 'readable' && outcome.selectedText === '' ? { status: 'none' } : outcome
}

/** What the selection, or its absence, makes of the take. */
function resolveTakeAfterCapture(
  state: VoiceInputState,
  capture: VoiceInputContextCapture,
): Pick<VoiceInputState, 'mode' | 'purpose' | 'assistantTrigger' | 'contextPlacement'> {
  const { mode, purpose, assistantTrigger } = state
  const isAskedFor = assistantTrigger === 'query_toggle'
  const mayRewrite =
    state.assistantEnabled && (state.selectionAutoTriggerEnabled || mode === 'askAi') && purpose !== 'ring_ask'
  if (capture.status === 'readable' && mayRewrite) {
    return {
      mode: 'askAi',
      purpose: 'selection_rewrite',
      assistantTrigger: isAskedFor ? 'query_toggle' : 'selection_auto',
      contextPlacement: capture.observation ?? null,
    }
  }
  if (capture.status !== 'none' && capture.status !== 'unobserved') {
    return { mode, purpose, assistantTrigger, contextPlacement: null }
  }
  if (mode === 'askAi' && isAskedFor) {
    return { mode, purpose: 'desktop_assistant', assistantTrigger, contextPlacement: null }
  }
  return { mode: 'dictation', purpose: 'dictation', assistantTrigger: null, contextPlacement: null }
}

export function handleSelectionCaptureSettled(
  state: VoiceInputState,
  event: CaptureSettledEvent,
): VoiceInputTransition {
  const pending = state.contextCapture
  if (pending.status !== 'pending' || pending.requestId !== event.requestId) return withState(state)
  const { atMs } = event
  const contextCapture = resolveSettledCapture(pending, event)
  const settled: VoiceInputState = {
    ...state,
    ...resolveTakeAfterCapture(state, contextCapture),
    contextCapture,
    nowMs: atMs,
  }
  const clearWait: VoiceInputEffect = { type: 'clear_timer', timerId: 'context-capture-wait' }
  const { session } = settled
  if (session.kind !== 'transcribing' || session.phase.kind !== 'awaiting_context') {
    return withState(settled, [clearWait])
  }
  const next = advanceRecognizedTranscript(settled, session.phase.transcript, atMs)
  return withState(next.state, [clearWait, ...next.effects])
}
