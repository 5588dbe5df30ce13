import {
  isAnswerOverdue,
  isDesktopAskAiTranscribing,
  isDesktopAssistantInserting,
  isLatchedSessionEscapeCancelable,
  isRecordingLike,
  isRingAsk,
  isRingAskOrSubmission,
  resolveShouldShowCancel,
} from './session-selectors'
import type { VoiceInputState } from './session-state'
import type { CapsuleVisual } from './voice-input-snapshot-schema'

function resolveOutlineTone(state: VoiceInputState): CapsuleVisual['outlineTone'] {
  const { session, mode, contextCapture } = state
  if (isRingAskOrSubmission(session)) return 'ring-iridescent'
  if (!state.assistantEnabled) return 'none'
  switch (session.kind) {
    case 'thinking':
      return session.intent.kind === 'selection' ? 'selection-blue' : 'none'
    case 'inserting':
      return session.intent === 'assistant' && session.result.kind === 'rewrite' ? 'selection-blue' : 'none'
    case 'preparing_hold':
    case 'recording_hold':
    case 'preparing_latched':
    case 'recording_latched':
    case 'transcribing':
    case 'retryable_error':
      return mode === 'askAi' && contextCapture.status === 'readable' ? 'selection-blue' : 'none'
    default:
      return 'none'
  }
}

function resolveWaveformTone(state: VoiceInputState): CapsuleVisual['waveformTone'] {
  return isLatchedSessionEscapeCancelable(state) ? 'blue' : 'light'
}

function resolveBrainTone(state: VoiceInputState): CapsuleVisual['brainTone'] {
  const { session, assistantEnabled, mode } = state
  if (isRingAsk(session)) return 'highlight'
  const isAsking = mode === 'askAi' || session.kind === 'thinking' || isDesktopAssistantInserting(state)
  if (assistantEnabled && isAsking) return 'highlight'
  return isRecordingLike(session.kind) ? 'muted' : 'hidden'
}

export function resolveBrainHighlight(state: VoiceInputState): boolean {
  const { session, assistantEnabled, mode } = state
  if (isRingAskOrSubmission(session) || session.kind === 'thinking') return true
  return isDesktopAssistantInserting(state) || (assistantEnabled && mode === 'askAi')
}

const HIDDEN: CapsuleVisual = {
  visible: false,
  phase: 'hidden',
  width: 72,
  height: 40,
  outlineTone: 'none',
  waveformTone: 'light',
  brainTone: 'hidden',
  showCancel: false,
  cancelOffsetX: -49,
  showWaveform: false,
  waveformOffsetX: 0,
  showProgress: false,
  progressTrackWidth: 48,
  progressOffsetX: 0,
  brainOffsetX: 29,
  statusKind: 'none',
}
const IDLE: CapsuleVisual = { ...HIDDEN, waveformOffsetX: -20 }
const RESULT_CARD: CapsuleVisual = { ...HIDDEN, phase: 'result-card' }
const RETRYABLE_ERROR: CapsuleVisual = {
  ...HIDDEN,
  visible: true,
  phase: 'retryable-error',
  width: 164,
  statusKind: 'retryable-error',
}
const WORKING: CapsuleVisual = {
  ...HIDDEN,
  visible: true,
  phase: 'transcribing',
  cancelOffsetX: -40.5,
  showProgress: true,
  statusKind: 'transcribing',
}
/** The answer takes long, and the user may cancel it. */
const OVERDUE: CapsuleVisual = { ...WORKING, width: 108, showCancel: true, cancelOffsetX: -34, progressOffsetX: 12 }
/** The AI is at work: the brain stands at the right, and the track makes room for the cancel button. */
const ASSISTANT_WORKING: CapsuleVisual = {
  ...WORKING,
  width: 129,
  brainTone: 'highlight',
  showCancel: true,
  progressTrackWidth: 41,
  brainOffsetX: 40.5,
}
const ASSISTANT_INSERTING: CapsuleVisual = {
  ...ASSISTANT_WORKING,
  showCancel: false,
  progressTrackWidth: 73,
  progressOffsetX: -16,
}
const THINKING: CapsuleVisual = { ...ASSISTANT_WORKING, phase: 'thinking', statusKind: 'thinking' }

function projectRecording(state: VoiceInputState): CapsuleVisual {
  const outlineTone = resolveOutlineTone(state)
  const showCancel = resolveShouldShowCancel(state)
  return {
    ...HIDDEN,
    visible: true,
    phase: 'recording',
    width: (showCancel ? 146 : 106) + (outlineTone === 'none' ? 0 : 8),
    outlineTone,
    waveformTone: resolveWaveformTone(state),
    brainTone: resolveBrainTone(state),
    showCancel,
    showWaveform: true,
    waveformOffsetX: showCancel ? 0 : -20,
    brainOffsetX: showCancel ? 49 : 29,
    statusKind: 'recording',
  }
}

function projectWorking(state: VoiceInputState): CapsuleVisual {
  const outlineTone = resolveOutlineTone(state)
  if (isDesktopAskAiTranscribing(state)) return { ...ASSISTANT_WORKING, outlineTone }
  if (isDesktopAssistantInserting(state)) return { ...ASSISTANT_INSERTING, outlineTone }
  const working = isAnswerOverdue(state) ? OVERDUE : WORKING
  return { ...working, outlineTone, width: working.width + (outlineTone === 'none' ? 0 : 8) }
}

export function projectCapsuleVisual(state: VoiceInputState): CapsuleVisual {
  switch (state.session.kind) {
    case 'idle':
      return IDLE
    case 'error':
      return HIDDEN
    case 'recoverable_result':
      return RESULT_CARD
    case 'retryable_error':
      return { ...RETRYABLE_ERROR, outlineTone: resolveOutlineTone(state) }
    case 'preparing_hold':
    case 'recording_hold':
    case 'preparing_latched':
    case 'recording_latched':
      return projectRecording(state)
    case 'transcribing':
    case 'inserting':
    case 'submitting':
      return projectWorking(state)
    case 'thinking':
      return { ...THINKING, outlineTone: resolveOutlineTone(state) }
  }
}
