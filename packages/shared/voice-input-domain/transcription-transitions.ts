import { COMPOSE_MAX_SELECTED_TEXT_LENGTH, MAX_COMPOSE_INSTRUCTION_LENGTH } from './compose-request'
import { handleFailureTransition } from './failure-transitions'
import { isSelectionBasedAssistantTrigger } from './history-entry'
import type { VoiceInputResult } from './result-card'
import { RELEASE_SELECTION_EFFECTS, type VoiceInputEffect } from './session-effects'
import type { VoiceInputEventOf, VoiceInputTranscript } from './session-events'
import { isRingServerAskAi } from './session-selectors'
import type { TranscribingSession, TranscriptionPhase, VoiceInputCaptureInput, VoiceInputState } from './session-state'
import { COMPOSE_NO_OUTPUT_TOAST_MS, GIVE_UP_ANSWER_MS } from './session-timings'
import {
  canExplicitAssistantContinueWithoutSelection,
  completeToIdle,
  completeToIdleWithToast,
  completeUnattended,
  keepDurationLimit,
  setNow,
  showResultCard,
  toComposeSelectionTooLongTransition,
  touch,
  type VoiceInputTransition,
  withState,
} from './shared-transitions'

/** The final text of the take. A second one never replaces a text that is already held. */
export function handleTranscribeDone(state: VoiceInputState, event: VoiceInputTranscript): VoiceInputTransition {
  const { session } = state
  if (session.kind !== 'transcribing' || session.phase.kind !== 'recognizing') return withState(state)
  if (event.text.trim() === '') {
    return completeEmptyTranscriptTransition(state, event.atMs, session.input, event.localSilence)
  }
  return advanceRecognizedTranscript(state, event, event.atMs)
}

function withPhase(
  state: VoiceInputState,
  session: TranscribingSession,
  phase: TranscriptionPhase,
  atMs: number,
): VoiceInputState {
  return { ...state, session: { ...session, phase }, nowMs: atMs }
}

/** Waits for the selection, polishes the text, or decides what becomes of it. */
export function advanceRecognizedTranscript(
  state: VoiceInputState,
  transcript: VoiceInputTranscript,
  atMs: number,
): VoiceInputTransition {
  const { session } = state
  if (session.kind !== 'transcribing') return withState(state)
  if (!isRingServerAskAi(session.input)) {
    if (state.contextCapture.status === 'pending') {
      return withState(withPhase(state, session, { kind: 'awaiting_context', transcript }, atMs))
    }
    const { dictationLevel } = session.plan
    if (state.purpose === 'dictation' && transcript.appliedPostProcessLevel === 0 && dictationLevel > 0) {
      return withState(withPhase(state, session, { kind: 'polishing', transcript }, atMs), [
        { type: 'polish_dictation_transcript', polishLevel: dictationLevel },
      ])
    }
  }
  return finalizeTranscribedText(state, transcript.text, atMs, transcript.selectedTextLength)
}

export function handleDictationPolishCompleted(
  state: VoiceInputState,
  { atMs, sessionId, text }: VoiceInputEventOf<'DICTATION_POLISH_COMPLETED'>,
): VoiceInputTransition {
  const { session } = state
  if (session.kind !== 'transcribing' || session.phase.kind !== 'polishing') return withState(state)
  if (text.trim() !== '') return finalizeTranscribedText(state, text, atMs)
  return handleFailureTransition(state, {
    type: 'TRANSCRIPTION_FAILED',
    atMs,
    sessionId,
    code: 'TRANSCRIPTION_FAILED',
    message: 'Dictation polish returned no text.',
  })
}

/** Decides what the words are for. They are typed as they came; the AI gets them trimmed. */
function finalizeTranscribedText(
  state: VoiceInputState,
  text: string,
  atMs: number,
  selectedTextLength?: number,
): VoiceInputTransition {
  const { session, contextCapture } = state
  if (session.kind !== 'transcribing') return touch(state, atMs)
  const query = text.trim()
  if (query === '') return completeEmptyTranscriptTransition(state, atMs, session.input)
  if (isRingServerAskAi(session.input)) return submitRingQuestion(state, query, atMs)
  if (state.isUnattended) return completeUnattended(state, atMs)
  if (contextCapture.status === 'unreadable' || contextCapture.status === 'unknown') {
    // What is selected is not known, and typing might destroy it.
    const notice = contextCapture.status === 'unreadable' ? 'selection_unreadable' : 'context_unavailable'
    const dictation: VoiceInputState = { ...state, mode: 'dictation', purpose: 'dictation', assistantTrigger: null }
    return showResultCard(
      { ...dictation, contextPlacement: null },
      atMs,
      { kind: 'dictation', body: text },
      'not-delivered',
      notice,
    )
  }
  if (state.assistantEnabled && state.mode === 'askAi') {
    return askAssistant(state, session, text, atMs, selectedTextLength)
  }
  return withState(
    {
      ...state,
      session: {
        kind: 'inserting',
        result: { kind: 'dictation', body: text },
        intent: 'dictation',
        ...keepDurationLimit(session),
        ...(session.isGivenUp && { isLate: true }),
      },
      nowMs: atMs,
    },
    [{ type: 'paste_text', text, intent: 'current-focus' }],
  )
}

function submitRingQuestion(state: VoiceInputState, query: string, atMs: number): VoiceInputTransition {
  return withState(
    {
      ...state,
      toast: null,
      purpose: 'ring_ask',
      contextPlacement: null,
      session: { kind: 'submitting', query, source: 'ring' },
      nowMs: atMs,
    },
    [{ type: 'submit_server_askai', query }],
  )
}

function askAssistant(
  state: VoiceInputState,
  session: TranscribingSession,
  text: string,
  atMs: number,
  selectedTextLength: number | undefined,
): VoiceInputTransition {
  const { contextCapture, purpose, assistantTrigger } = state
  const query = text.trim()
  const usesSelection =
    purpose === 'selection_rewrite' ||
    isSelectionBasedAssistantTrigger(assistantTrigger) ||
    contextCapture.status === 'readable'
  if (query.length > MAX_COMPOSE_INSTRUCTION_LENGTH) {
    const result: VoiceInputResult = usesSelection
      ? { kind: 'rewrite', body: text, instruction: text }
      : { kind: 'assistant', body: text }
    return showResultCard(state, atMs, result, 'not-delivered', 'instruction_too_long')
  }
  const selectionLength =
    contextCapture.status === 'readable' ? contextCapture.selectedText.length : (selectedTextLength ?? 0)
  if (usesSelection && selectionLength > COMPOSE_MAX_SELECTED_TEXT_LENGTH) {
    return toComposeSelectionTooLongTransition(state, atMs)
  }
  const intent = usesSelection ? 'selection' : 'question'
  return withState(
    {
      ...state,
      purpose: usesSelection ? 'selection_rewrite' : 'desktop_assistant',
      session: {
        kind: 'thinking',
        progress: 0,
        intent: { kind: intent },
        userQuery: query,
        trigger: assistantTrigger ?? 'query_toggle',
        toolStage: null,
        ...keepDurationLimit(session),
      },
      nowMs: atMs,
    },
    [{ type: 'start_ai_query', query, intent }],
  )
}

/** Nothing was said or understood. Only a user who waits for an answer is told. */
function completeEmptyTranscriptTransition(
  state: VoiceInputState,
  atMs: number,
  input: VoiceInputCaptureInput,
  localSilence = false,
): VoiceInputTransition {
  const isRing = input.source === 'ring'
  if (localSilence && !isRing) return completeToIdle(state, atMs)
  if (!isRingServerAskAi(input) && state.assistantEnabled && state.mode === 'askAi') {
    return completeToIdleWithToast(state, atMs, { kind: 'compose_no_instruction' }, COMPOSE_NO_OUTPUT_TOAST_MS)
  }
  return isRing ? completeToIdleWithToast(state, atMs, { kind: 'empty_recognition' }) : completeToIdle(state, atMs)
}

/** The selection was not read in time. A question goes on without it; a dictation must not overwrite it. */
export function handleContextCaptureWaitElapsed(state: VoiceInputState, atMs: number): VoiceInputTransition {
  const { contextCapture, session } = state
  if (contextCapture.status !== 'pending') return touch(state, atMs)
  const canContinue = canExplicitAssistantContinueWithoutSelection(contextCapture)
  const isAsking = canContinue && state.mode === 'askAi' && state.assistantEnabled
  const settled = setNow(
    {
      ...state,
      contextCapture: canContinue ? { status: 'none' } : { status: 'unknown', reason: 'capture-timeout' },
      contextPlacement: null,
      purpose: isAsking ? 'desktop_assistant' : state.purpose,
    },
    atMs,
  )
  if (session.kind !== 'transcribing' || session.phase.kind !== 'awaiting_context') {
    return withState(settled, RELEASE_SELECTION_EFFECTS)
  }
  const { text, selectedTextLength } = session.phase.transcript
  const decision = finalizeTranscribedText(settled, text, atMs, selectedTextLength)
  const isNew = ({ type }: VoiceInputEffect) => !RELEASE_SELECTION_EFFECTS.some((released) => released.type === type)
  return withState(decision.state, [...RELEASE_SELECTION_EFFECTS, ...decision.effects.filter(isNew)])
}

/** From now on the user may cancel the wait. The second time, the next words wait no longer, either. */
export function handleAnswerOverdue(state: VoiceInputState, atMs: number): VoiceInputTransition {
  const { session } = state
  if (session.kind !== 'transcribing' && session.kind !== 'submitting') return touch(state, atMs)
  if (session.isOverdue) return withState({ ...state, session: { ...session, isGivenUp: true }, nowMs: atMs })
  const event = { type: 'TIMER_FIRED', timerId: 'overdue-answer', atMs: atMs + GIVE_UP_ANSWER_MS } as const
  return withState({ ...state, session: { ...session, isOverdue: true }, nowMs: atMs }, [
    { type: 'schedule_timer', timerId: 'overdue-answer', delayMs: GIVE_UP_ANSWER_MS, event },
  ])
}

export function handlePartialTranscript(
  state: VoiceInputState,
  { atMs, text }: VoiceInputEventOf<'PARTIAL_TRANSCRIPT'>,
): VoiceInputTransition {
  if (state.session.kind !== 'transcribing') return touch(state, atMs)
  return withState({ ...state, session: { ...state.session, partialText: text }, nowMs: atMs })
}
