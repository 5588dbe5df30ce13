import type { VoiceInputRingPurpose } from '#shared/voice-input-domain/session-events'
import {
  canStartVoiceInput,
  getPendingUnsupportedHandoff,
  isHold,
  isLatchedMicrophone,
  isRecordingLike,
  isVoiceInputBusy,
} from '#shared/voice-input-domain/session-selectors'
import type { ShortcutSlotId } from '#shared/voice-input-domain/shortcut-chord'
import type { HotkeyGestureEvent, HotkeyHandoffEvent } from '../ports/key-services'
import type { SessionContext } from './session-context'
import type { TakeControl } from './take-control'

/** Entry points for keys and ring: which input may start or stop a take, and with which source. */
export interface SessionInputs {
  handleHotkeyGesture(event: HotkeyGestureEvent): void
  handleHandoffEvent(event: HotkeyHandoffEvent): void
  handleFnDown(atMs: number, slot?: ShortcutSlotId, activationTimestamp?: string): boolean
  handleFnUp(atMs: number): boolean
  /** `performanceStartedAtMs` is on the monotonic clock. */
  requestRingRecordingStart(atMs: number, performanceStartedAtMs: number, purpose: VoiceInputRingPurpose): boolean
  requestRingRecordingStop(atMs: number): boolean
}

export interface SessionInputsOptions {
  readonly take: TakeControl
  isAuthenticated(): boolean
  setFrontmostApp(name: string, bundleId?: string): void
}

export function createSessionInputs(context: SessionContext, options: SessionInputsOptions): SessionInputs {
  const { take, isAuthenticated, setFrontmostApp } = options
  const { dispatch, getState } = context

  const isListening = () => !context.isInactive() && isAuthenticated()
  const isRecording = () => isRecordingLike(getState().session.kind)

  function reject(atMs: number): false {
    dispatch({ type: 'INPUT_REJECTED', atMs })
    return false
  }

  function handleFnDown(atMs: number, slot: ShortcutSlotId = 'dictation', activationTimestamp?: string): boolean {
    if (!isListening() || (slot === 'assistant' && !context.getSettings().askEntryPointsEnabled)) return false
    if (isVoiceInputBusy(getState()) || take.getOwner() === 'ring') return reject(atMs)

    const press = () => dispatch({ type: 'FN_DOWN', atMs, slot, activationTimestamp })
    if (getState().session.kind === 'thinking') {
      // The press only ends the request; the next one speaks.
      press()
      return false
    }
    const source = take.findSource('microphone')
    if (source === null) return false
    const isStarting = canStartVoiceInput(getState())
    if (isStarting) take.claim(source)
    press()
    return isStarting || isLatchedMicrophone(getState().session)
  }

  function handleFnUp(atMs: number): boolean {
    if (take.getOwner() !== 'microphone') return false
    const wasRecording = isRecording()
    dispatch({ type: 'FN_UP', atMs })
    // Who spoke for long may not have seen the hint that came meanwhile.
    if (isLatchedMicrophone(getState().session)) dispatch({ type: 'HANDS_FREE_BEGAN', atMs })
    return wasRecording
  }

  function handleShortcutCancelled({ ts, reason }: Extract<HotkeyGestureEvent, { type: 'shortcut_cancelled' }>): void {
    const { session } = getState()
    if (take.getOwner() !== 'microphone' || !isHold(session)) return
    context.logInfo('shortcut cancelled', { reason, sessionKind: session.kind })
    dispatch({ type: 'SHORTCUT_CANCELLED', atMs: ts, reason })
  }

  function handleLatchedFinish(atMs: number): void {
    if (!isListening()) return
    if (take.getOwner() === 'ring') reject(atMs)
    else if (isLatchedMicrophone(getState().session)) dispatch({ type: 'RECORDING_TOGGLE_REQUESTED', atMs })
  }

  return {
    handleFnDown,
    handleFnUp,
    handleHotkeyGesture(event) {
      if (context.isInactive()) return
      const { ts: atMs } = event
      switch (event.type) {
        case 'shortcut_down':
          if (event.appName !== undefined) setFrontmostApp(event.appName, event.bundleId)
          handleFnDown(atMs, event.slot, event.activationTimestamp)
          break
        case 'shortcut_up':
          handleFnUp(atMs)
          break
        case 'shortcut_cancelled':
          handleShortcutCancelled(event)
          break
        case 'mode_toggle': {
          const { activationTimestamp, initialChord } = event
          dispatch({ type: 'SPACE_TOGGLE_REQUESTED', atMs, activationTimestamp, initialChord })
          break
        }
        case 'latched_finish':
          if (event.sessionEpoch === getState().sessionSeq) handleLatchedFinish(atMs)
          break
        case 'escape_pressed':
          if (event.sessionEpoch === getState().sessionSeq) dispatch({ type: 'ESCAPE_PRESSED', atMs })
          break
      }
    },
    handleHandoffEvent(event) {
      const state = getState()
      const handoff = getPendingUnsupportedHandoff(state)
      if (context.isInactive() || !handoff || state.toast?.id !== event.handoffEpoch) return
      const { ts: atMs } = event
      if (event.type === 'handoff_down') dispatch({ type: 'UNSUPPORTED_HANDOFF_SHORTCUT_DOWN', atMs })
      if (!handoff.shortcutArmed) return
      switch (event.type) {
        case 'handoff_disarmed':
          dispatch({ type: 'UNSUPPORTED_HANDOFF_SHORTCUT_DISARMED', atMs })
          break
        case 'handoff_up':
          dispatch({ type: 'UNSUPPORTED_HANDOFF_SHORTCUT_UP', atMs, confirmed: event.confirmed })
          break
        case 'handoff_confirm':
          dispatch({ type: 'UNSUPPORTED_HANDOFF_CONFIRMED', atMs, sessionId: handoff.sessionId })
          break
      }
    },
    requestRingRecordingStart(atMs, performanceStartedAtMs, purpose) {
      if (!isListening()) return false
      const state = getState()
      if (isVoiceInputBusy(state)) return reject(atMs)
      const request = () => dispatch({ type: 'RING_RECORDING_REQUESTED', atMs, purpose })
      if (state.session.kind === 'thinking') {
        request()
        return false
      }
      const source = take.findSource('ring')
      if (source === null || take.getOwner() !== null || !canStartVoiceInput(state)) return false
      take.claim(source)
      take.workflow.markRingStart(performanceStartedAtMs)
      request()
      return true
    },
    requestRingRecordingStop(atMs) {
      if (take.getOwner() !== 'ring' || !isRecording()) return false
      dispatch({ type: 'RECORDING_TOGGLE_REQUESTED', atMs })
      return true
    },
  }
}
