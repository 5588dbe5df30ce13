import { armHandoff } from './assistant-transitions'
import { startProcessing } from './recording-transitions'
import type { VoiceInputContextCapture } from './selection-context'
import { SESSION_EXIT_EFFECTS } from './session-effects'
import type { VoiceInputEventOf } from './session-events'
import { isHold } from './session-selectors'
import type { VoiceInputDiagnostics, VoiceInputState } from './session-state'
import { toIdleState, touch, type VoiceInputTransition, withState } from './shared-transitions'
import { areShortcutSlotsEqual } from './shortcut-chord'

type SettingsUpdatedEvent = VoiceInputEventOf<'SETTINGS_UPDATED'>
type ListenerStatusEvent = VoiceInputEventOf<'NATIVE_LISTENER_STATUS_CHANGED'>

/** A selection read by copying may no longer be written over once the user has switched that way off. */
function revokeCompatibleTargetIfDisabled(
  capture: VoiceInputContextCapture,
  compatibleSelectionRead: boolean | undefined,
): VoiceInputContextCapture {
  if (compatibleSelectionRead !== false || capture.status !== 'readable') return capture
  if (capture.targetKind !== 'compatible_selection') return capture
  return { ...capture, targetKind: 'read_only', targetTokenId: null }
}

function resolveAskEntryPoints(event: SettingsUpdatedEvent): boolean {
  if (event.askEntryPointsEnabled !== undefined) return event.askEntryPointsEnabled
  return event.assistantEnabled && event.assistantShortcut !== null
}

function withoutHandoffOffer(state: VoiceInputState): VoiceInputState {
  return state.toast?.kind === 'compose_unsupported' ? { ...state, toast: null } : state
}

export function handleSettingsUpdated(state: VoiceInputState, event: SettingsUpdatedEvent): VoiceInputTransition {
  const { atMs, assistantEnabled, selectionAutoTriggerEnabled, dictationPostProcessLevel } = event
  const askEntryPointsEnabled = resolveAskEntryPoints(event)
  const dictationShortcut = event.dictationShortcut ?? event.activationShortcut ?? state.dictationShortcut
  const assistantShortcut = event.assistantShortcut === undefined ? state.assistantShortcut : event.assistantShortcut
  const contextCapture = revokeCompatibleTargetIfDisabled(state.contextCapture, event.compatibleSelectionRead)

  const isUnchanged =
    contextCapture === state.contextCapture &&
    askEntryPointsEnabled === state.askEntryPointsEnabled &&
    assistantEnabled === state.assistantEnabled &&
    selectionAutoTriggerEnabled === state.selectionAutoTriggerEnabled &&
    dictationPostProcessLevel === state.dictationPostProcessLevel &&
    areShortcutSlotsEqual(state, { dictationShortcut, assistantShortcut })
  if (isUnchanged) return touch(state, atMs)

  const updated: VoiceInputState = {
    ...state,
    contextCapture,
    assistantEnabled,
    askEntryPointsEnabled,
    selectionAutoTriggerEnabled: assistantEnabled && selectionAutoTriggerEnabled,
    dictationPostProcessLevel,
    dictationShortcut,
    activationShortcut: dictationShortcut,
    assistantShortcut,
    nowMs: atMs,
  }
  if (!assistantEnabled) return leaveAssistant(updated, atMs)
  return withState(state.session.kind === 'idle' ? withoutHandoffOffer(toIdleState(updated, atMs)) : updated)
}

/** A dictation goes on without the assistant; what was asked of the assistant ends. */
function leaveAssistant(state: VoiceInputState, atMs: number): VoiceInputTransition {
  const { session, mode } = state
  const left = withoutHandoffOffer({ ...state, assistantTrigger: null, mode: 'dictation' })
  if (mode !== 'askAi') return withState(left)
  const isRunning = session.kind !== 'idle' && session.kind !== 'error'
  return withState(toIdleState(left, atMs), isRunning ? SESSION_EXIT_EFFECTS : [])
}

/** A listener at rest reports nothing, so what it said before no longer holds. */
function resolveDiagnostics(previous: VoiceInputDiagnostics, event: ListenerStatusEvent): VoiceInputDiagnostics {
  const isIdle = event.status.kind === 'idle'
  const restingSuppression = previous.fnSystemSuppression && 'not_needed'
  const fnSystemSuppression = event.fnSystemSuppression ?? (isIdle ? restingSuppression : previous.fnSystemSuppression)
  const tapTier = event.tapTier === undefined && !isIdle ? previous.tapTier : event.tapTier
  return {
    nativeListenerStatus: event.status,
    secureInput: event.secureInput ?? (!isIdle && previous.secureInput),
    ...(fnSystemSuppression && { fnSystemSuppression }),
    ...(tapTier && { tapTier }),
  }
}

/** Without the listener the chord's release cannot be detected, so a held take ends as if the key had been let go. */
export function handleNativeListenerStatusChanged(
  state: VoiceInputState,
  event: ListenerStatusEvent,
): VoiceInputTransition {
  const { status, atMs } = event
  const isInterrupted = status.kind === 'error' || status.kind === 'permission_error'
  const reported: VoiceInputState = {
    ...(isInterrupted ? armHandoff(state, false) : state),
    diagnostics: resolveDiagnostics(state.diagnostics, event),
    nowMs: atMs,
  }
  return isInterrupted && isHold(state.session) ? startProcessing(reported, atMs) : withState(reported)
}
