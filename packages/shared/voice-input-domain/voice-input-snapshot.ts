import { projectCapsuleVisual, resolveBrainHighlight } from './capsule-visual'
import type { VoiceInputResult } from './result-card'
import {
  getPendingUnsupportedHandoff,
  isAskSelectionReady,
  isCardSurfaceSession,
  isDurationLimitTranscribing,
  isLatchedMicrophone,
  resolveActiveShortcut,
  resolveActiveSlot,
} from './session-selectors'
import type { VoiceInputState } from './session-state'
import type { HudVariant, VoiceInputSnapshot } from './voice-input-snapshot-schema'

const NO_CARD: VoiceInputSnapshot['popup'] = {
  placement: null,
  presentationVersion: 0,
  visible: false,
  result: null,
  titleKind: null,
  reason: null,
  notice: null,
  feedback: null,
}

function getHudVariant(state: VoiceInputState): HudVariant {
  switch (state.session.kind) {
    case 'preparing_hold':
    case 'recording_hold':
      return isAskSelectionReady(state) ? 'ask-recording' : 'recording'
    case 'preparing_latched':
    case 'recording_latched':
      return isAskSelectionReady(state) ? 'ask-recording' : 'recording-extended'
    case 'transcribing':
    case 'inserting':
    case 'submitting':
      return 'transcribing'
    case 'thinking':
      return 'thinking'
    case 'retryable_error':
      return 'retryable-error'
    default:
      return 'idle-pill'
  }
}

export function resolvePopupTitleKind(result: VoiceInputResult): 'dictation' | 'assistant' {
  return result.kind === 'dictation' ? 'dictation' : 'assistant'
}

function projectHud(state: VoiceInputState): VoiceInputSnapshot['hud'] {
  const { session } = state
  const visual = projectCapsuleVisual(state)
  return {
    busyFeedbackVersion: 0,
    presentationVersion: 0,
    visible: visual.visible,
    variant: getHudVariant(state),
    mode: state.mode,
    outlineTone: visual.outlineTone,
    showBlueOutline: visual.outlineTone === 'selection-blue',
    showCancel: visual.showCancel,
    brainHighlight: resolveBrainHighlight(state),
    waveformTone: visual.waveformTone,
    progress: session.kind === 'transcribing' || session.kind === 'thinking' ? session.progress : null,
    partialText: session.kind === 'transcribing' && session.partialText !== '' ? session.partialText : null,
    toolStage: session.kind === 'thinking' ? session.toolStage : null,
    durationLimitTranscribing: isDurationLimitTranscribing(state),
    handsFree: isLatchedMicrophone(session),
    retryableError:
      session.kind === 'retryable_error'
        ? { entryId: session.entryId, failure: session.failure, attemptCount: session.attemptCount }
        : null,
    visual,
  }
}

function projectPopup({ session, toast }: VoiceInputState): VoiceInputSnapshot['popup'] {
  if (!isCardSurfaceSession(session)) return NO_CARD
  return {
    placement: session.placement,
    presentationVersion: 0,
    visible: true,
    result: session.result,
    titleKind: resolvePopupTitleKind(session.result),
    reason: session.reason,
    notice: session.notice ?? null,
    feedback: toast,
  }
}

function projectUnsupportedHandoffSnapshot(state: VoiceInputState): VoiceInputSnapshot['unsupportedHandoff'] {
  const { session } = state
  if (session.kind === 'submitting' && session.source === 'desktop_handoff') {
    return { shortcutArmed: false, submitting: true }
  }
  const pending = getPendingUnsupportedHandoff(state)
  return pending && { shortcutArmed: pending.shortcutArmed, submitting: false }
}

function clampLevel(level: number): number {
  return Number.isFinite(level) ? Math.min(1, Math.max(0, level)) : 0
}

/** Display, busy counter, presentation versions and runtime failure are filled in by those who know them. */
export function toVoiceInputSnapshot(state: VoiceInputState, audioLevel = 0, historyRevision = 0): VoiceInputSnapshot {
  const popup = projectPopup(state)
  return {
    runtimeFailure: null,
    sessionId: state.sessionId,
    sessionDisplayId: null,
    sessionKind: state.session.kind,
    mode: state.mode,
    hud: projectHud(state),
    popup,
    // An open card shows the toast itself.
    toast: popup.visible ? null : state.toast,
    activeSlot: resolveActiveSlot(state),
    activeShortcut: resolveActiveShortcut(state),
    activationShortcut: state.dictationShortcut,
    unsupportedHandoff: projectUnsupportedHandoffSnapshot(state),
    diagnostics: state.diagnostics,
    audioLevel: clampLevel(audioLevel),
    historyRevision,
  }
}
