/*
 * Starts, advances and ends what a page can do with the listener: a capture, which records a
 * chord, or a probe, which tests one. Both live in the single interactive field, so one excludes
 * the other. The functions change the draft's state and push effects for what should happen
 * outside. A begin request is first checked for a refusal, then replaces what may be replaced and
 * writes the new policy; after that, listener events are accepted while their id fits. The state
 * is set before the policy is written, because the policy follows from it.
 */
import type {
  VoiceInputShortcutCaptureCancelReason,
  VoiceInputShortcutCaptureErrorCode,
} from '#shared/voice-input-domain/key-listener-vocabulary'
import { validateShortcutSpec } from '#shared/voice-input-domain/shortcut-chord'
import {
  type CaptureBeginEvent,
  type HotkeyCoordinatorState,
  NO_INTERACTIVE_SESSION,
  type ProbeBeginEvent,
  type ProbeStopReason,
} from './hotkey-coordinator-state'
import type { HotkeyCaptureEvent, HotkeyProbeEvent } from './hotkey-protocol'
import { evaluateShortcutCaptureReadiness } from './shortcut-capture-error'
import { change, type TransitionDraft, writePolicyIfChanged } from './transition-draft'

/** The error that a capture or probe ends with when it loses its listener. */
const INTERRUPTIONS = {
  permission: { capture: 'tap_interrupted', error: 'accessibility_not_ready', probe: 'interrupted' },
  switchedOff: { capture: 'listener_stopped', error: 'voice_input_disabled', probe: 'stopped' },
  listenerLost: { capture: 'tap_interrupted', error: 'listener_not_ready', probe: 'interrupted' },
  restart: { capture: 'listener_stopped', error: 'listener_not_ready', probe: 'interrupted' },
  dispose: { capture: 'listener_stopped', error: 'listener_not_ready', probe: 'stopped' },
} as const satisfies Record<
  string,
  {
    capture: VoiceInputShortcutCaptureCancelReason
    error: VoiceInputShortcutCaptureErrorCode
    probe: ProbeStopReason
  }
>

/**
 * Does nothing when no session runs, and at most one of the two calls acts, since a session has
 * one kind. The policy is left unwritten.
 */
export function interrupt(draft: TransitionDraft, cause: keyof typeof INTERRUPTIONS): void {
  const { capture, error, probe } = INTERRUPTIONS[cause]
  cancelCapture(draft, capture, { errorCode: error, syncPolicy: false })
  stopProbe(draft, probe, { syncPolicy: false })
}

/** Ends whatever a page does, since the listener is no longer wanted. */
export function interruptUnwanted(draft: TransitionDraft): void {
  // With desired.active still true, permission is taken as the cause; otherwise the capture is
  // refused because voice input is disabled.
  interrupt(draft, draft.state.desired.active ? 'permission' : 'switchedOff')
}

export function cancelCapture(
  draft: TransitionDraft,
  reason: VoiceInputShortcutCaptureCancelReason,
  options: { readonly syncPolicy: boolean; readonly errorCode?: VoiceInputShortcutCaptureErrorCode },
): void {
  const { interactive } = draft.state
  if (interactive.kind !== 'capture') return
  const { publicCaptureId, slot } = interactive
  const { errorCode: code = 'capture_cancelled' } = options

  // Clearing the session first means that the policy below is written without the capture, and
  // that a second cancel finds nothing to end.
  change(draft, { interactive: NO_INTERACTIVE_SESSION })
  draft.effects.push({ type: 'detach_capture_guardrails' })
  if (options.syncPolicy) writePolicyIfChanged(draft)
  const event = { type: 'capture_cancelled', captureId: publicCaptureId, slot, reason } as const
  // The reason goes along only with the general code. After a lost listener the request gets just
  // listener_not_ready, while the page's event still says tap_interrupted.
  const refusal = code === 'capture_cancelled' ? { code, reason } : { code }
  draft.effects.push({ type: 'send_capture_event', event }, { type: 'reject_capture', publicCaptureId, ...refusal })
}

export function stopProbe(
  draft: TransitionDraft,
  reason: ProbeStopReason,
  options: { readonly syncPolicy: boolean },
): void {
  const { interactive } = draft.state
  if (interactive.kind !== 'probe') return
  const event = { type: 'probe_stopped', probeId: interactive.probeId, reason } as const

  change(draft, { interactive: NO_INTERACTIVE_SESSION })
  draft.effects.push({ type: 'send_probe_event', event }, { type: 'detach_probe_guardrails' })
  if (options.syncPolicy) writePolicyIfChanged(draft)
}

/**
 * Returns null if the session may begin. The readiness of the listener comes first, so its error
 * wins over an aborted signal or a page that is gone. A running probe is no obstacle, nor is a
 * capture whose owner is destroyed; endSuperseded clears both.
 */
function findRefusal(state: HotkeyCoordinatorState, event: CaptureBeginEvent | ProbeBeginEvent) {
  const code = evaluateShortcutCaptureReadiness({
    isSupported: event.platformSupported,
    isSystemRunning: state.desired.active && !state.disposed,
    platformPermission: event.platformPermission,
    listenerStatus: state.listenerStatus,
    isListenerRunning: state.childRunning && event.stdinWritable,
  })
  if (code) return { code }
  if (event.type === 'CAPTURE_BEGIN' && event.signalAborted) {
    return { code: 'capture_cancelled', reason: 'external' } as const
  }
  if (event.ownerDestroyed) return { code: 'capture_cancelled', reason: 'renderer_gone' } as const
  const isTaken = state.interactive.kind === 'capture' && !event.activeCaptureOwnerDestroyed
  return isTaken ? ({ code: 'capture_already_active' } as const) : null
}

/** A new request takes the place of a probe, and of a capture whose page is gone. */
function endSuperseded(draft: TransitionDraft): void {
  // No policy is written in between: the caller does it once, after the new session is in place.
  cancelCapture(draft, 'renderer_gone', { syncPolicy: false })
  stopProbe(draft, 'stopped', { syncPolicy: false })
}

export function beginCapture(draft: TransitionDraft, event: CaptureBeginEvent): void {
  const refusal = findRefusal(draft.state, event)
  if (refusal) {
    draft.effects.push({ type: 'reject_new_capture', ...refusal })
    return
  }
  endSuperseded(draft)
  // Counting up keeps ids distinct: with captureSeq 4 the new capture is capture-5. Page and
  // listener share this id until a completed chord is refused.
  const captureSeq = draft.state.captureSeq + 1
  const id = `capture-${captureSeq}`
  const { slot, allowSlotConflict } = event
  draft.effects.push({ type: 'attach_capture_guardrails', publicCaptureId: id })
  change(draft, {
    captureSeq,
    interactive: { kind: 'capture', publicCaptureId: id, nativeCaptureId: id, slot, allowSlotConflict },
  })
  writePolicyIfChanged(draft)
}

export function beginProbe(draft: TransitionDraft, event: ProbeBeginEvent): void {
  const refusal = findRefusal(draft.state, event)
  if (refusal) {
    draft.effects.push({ type: 'reject_new_probe', ...refusal })
    return
  }
  endSuperseded(draft)
  const probeSeq = draft.state.probeSeq + 1
  const probeId = `probe-${probeSeq}`
  draft.effects.push({ type: 'attach_probe_guardrails', probeId })
  change(draft, { probeSeq, interactive: { kind: 'probe', probeId } })
  writePolicyIfChanged(draft)
}

/**
 * Validates the chord a second time, now against the other slot, which the parser does not know. A
 * valid chord ends the capture; a refused one is reported and the capture goes on. If the page
 * allows a conflict, the other slot is passed as null and not compared.
 */
function completeCapture(draft: TransitionDraft, event: HotkeyCaptureEvent & { type: 'capture_completed' }): void {
  const { interactive, desired, captureSeq } = draft.state
  if (interactive.kind !== 'capture') return
  const { publicCaptureId, slot, allowSlotConflict } = interactive
  const { dictationShortcut, assistantShortcut } = desired.slots
  const otherSlot = slot === 'dictation' ? assistantShortcut : dictationShortcut
  const result = validateShortcutSpec(event.shortcut, { otherSlot: allowSlotConflict ? null : otherSlot })

  if (result.valid) {
    const { chord: shortcut } = result
    change(draft, { interactive: NO_INTERACTIVE_SESSION })
    draft.effects.push({ type: 'detach_capture_guardrails' })
    writePolicyIfChanged(draft)
    draft.effects.push(
      { type: 'send_capture_event', event: { type: 'capture_completed', captureId: publicCaptureId, slot, shortcut } },
      { type: 'resolve_capture', publicCaptureId, shortcut },
    )
    return
  }
  // The listener has ended its capture. Under a new id it starts over, while for the page the capture goes on.
  rejectChord(draft, result.reason)
  // If the first capture is refused, the page keeps capture-1 while the listener gets capture-2,
  // and the next capture becomes capture-3. The new id also makes the policy differ from the last
  // one, so that it is written again.
  const nativeCaptureId = `capture-${captureSeq + 1}`
  change(draft, { captureSeq: captureSeq + 1, interactive: { ...interactive, nativeCaptureId } })
  writePolicyIfChanged(draft)
}

/**
 * Leaves the capture in place, so another chord can still be tried.
 */
function rejectChord(
  draft: TransitionDraft,
  reason: Extract<HotkeyCaptureEvent, { type: 'capture_rejected' }>['reason'],
): void {
  const { interactive } = draft.state
  if (interactive.kind !== 'capture') return
  const { publicCaptureId: captureId, slot } = interactive
  draft.effects.push(
    { type: 'log_capture_rejected', slot, reason },
    { type: 'send_capture_event', event: { type: 'capture_rejected', captureId, slot, reason } },
  )
}

export function applyCaptureEvent(draft: TransitionDraft, event: HotkeyCaptureEvent): void {
  const { interactive } = draft.state
  // Late events of an earlier run are dropped here. Once the listener's id has moved to capture-2,
  // a preview for capture-1 changes nothing.
  if (interactive.kind !== 'capture' || event.captureId !== interactive.nativeCaptureId) return
  const { publicCaptureId: captureId, slot } = interactive
  switch (event.type) {
    case 'capture_preview': {
      const preview = { type: event.type, captureId, slot, keys: [...event.keys] }
      draft.effects.push({ type: 'send_capture_event', event: preview })
      break
    }
    case 'capture_rejected':
      rejectChord(draft, event.reason)
      break
    case 'capture_completed':
      completeCapture(draft, event)
      break
    // The listener ended this capture itself but still runs, so the policy is written to take the
    // capture out of it.
    case 'capture_cancelled':
      cancelCapture(draft, event.reason, { syncPolicy: true })
      break
  }
}

export function applyProbeEvent(draft: TransitionDraft, event: HotkeyProbeEvent): void {
  const { interactive } = draft.state
  if (interactive.kind !== 'probe' || event.probeId !== interactive.probeId) return
  // The page gets the type, the probe id and a conflict's reason, without the listener's family
  // and timestamp.
  const { family: _, ts: _ts, ...told } = event
  draft.effects.push({ type: 'send_probe_event', event: told })
}
