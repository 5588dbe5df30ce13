/*
 * Applies the events of the running listener to the coordinator's draft state, choosing a function
 * by the event's family. Gestures and handoffs are passed on if they fit the current overlay and
 * session, captures and probes go to the interactive transitions, and health events update the
 * listener's status and may end a session. Epochs that have been acted on are remembered in the
 * state, so that repeats have no effect.
 */
import type { HotkeyCoordinatorState } from './hotkey-coordinator-state'
import { NO_LISTENER_REPORT } from './hotkey-coordinator-state'
import {
  type HotkeyDaemonEvent,
  type HotkeyGestureEvent,
  type HotkeyHandoffEvent,
  type HotkeyPermissionErrorEvent,
  type HotkeyStatusEvent,
  mapNativeStatusToHelperStatus,
} from './hotkey-protocol'
import { applyCaptureEvent, applyProbeEvent, interrupt } from './interactive-transitions'
import { change, clearReadyReset, reportHealth, type TransitionDraft, writePolicyIfChanged } from './transition-draft'

function applyGesture(draft: TransitionDraft, event: HotkeyGestureEvent): void {
  const { interactive, desired, consumedSessionEpoch } = draft.state
  // A press during a capture or probe belongs to that session and starts nothing else. A
  // shortcut_up still passes, so a press begun earlier can end.
  if (event.type === 'shortcut_down' && interactive.kind !== 'none') return
  if (event.type === 'latched_finish' || event.type === 'escape_pressed') {
    const { overlay } = desired
    const isCurrent = overlay.kind === 'latched' && overlay.sessionEpoch === event.sessionEpoch
    // An epoch is used up once: after latched_finish for epoch 4, an escape_pressed for 4 is
    // dropped. So one latched session cannot be ended twice.
    if (!isCurrent || consumedSessionEpoch === event.sessionEpoch) return
    change(draft, { consumedSessionEpoch: event.sessionEpoch })
  }
  draft.effects.push({ type: 'emit_gesture', event })
}

function applyHandoff(draft: TransitionDraft, event: HotkeyHandoffEvent): void {
  const { interactive, desired, consumedHandoffEpoch } = draft.state
  const { overlay } = desired
  if (interactive.kind !== 'none') return
  // The offer must be the one that stands and not yet taken, so a repeated confirm for epoch 3 is
  // emitted once.
  if (overlay.kind !== 'handoff' || overlay.handoffEpoch !== event.handoffEpoch) return
  if (consumedHandoffEpoch === event.handoffEpoch) return
  change(draft, { consumedHandoffEpoch: event.handoffEpoch })
  draft.effects.push({ type: 'emit_handoff', event })
}

/** What the event leaves out stays as it was, unless the listener has stopped. */
function readReport(state: HotkeyCoordinatorState, event: HotkeyStatusEvent) {
  const known = event.state === 'stopped' ? NO_LISTENER_REPORT : state
  return {
    secureInput: event.secureInput ?? known.secureInput,
    fnSystemSuppression: event.fnSystemSuppression ?? known.fnSystemSuppression,
    tapTier: event.tapTier ?? known.tapTier,
  }
}

function applyStatus(draft: TransitionDraft, event: HotkeyStatusEvent): void {
  const report = readReport(draft.state, event)
  draft.effects.push({ type: 'flush_status_queries', secureInput: report.secureInput })
  change(draft, report)
  // An answer to a query refreshes the report but leaves listenerStatus, the reset timer and
  // sessions alone.
  if (event.reason === 'query') {
    reportHealth(draft)
    return
  }
  change(draft, { listenerStatus: mapNativeStatusToHelperStatus(event.state, event.reason) })

  if (event.state === 'tap_disabled' || event.state === 'tap_recovered') {
    const { secureInput, tapTier } = report
    draft.effects.push({
      type: 'add_breadcrumb',
      message: 'Hotkey event tap health transition',
      level: event.state === 'tap_disabled' ? 'warning' : 'info',
      data: { state: event.state, reason: event.reason ?? null, secureInput, tapTier },
    })
  }
  if (event.state === 'ready' || event.state === 'tap_recovered') {
    change(draft, { permissionErrorSeenOnChild: false, blockedByPermission: false })
    // Without earlier failures there is nothing to reset, and a timer that is already armed is not
    // armed again by a second ready.
    if (draft.state.consecutiveFailures > 0 && !draft.state.readyResetArmed) {
      draft.effects.push({ type: 'arm_ready_reset_timer' })
      change(draft, { readyResetArmed: true })
    }
    writePolicyIfChanged(draft)
  }
  // The time spent ready no longer counts towards the reset, and a running capture is refused with
  // listener_not_ready.
  if (event.state === 'tap_disabled') {
    clearReadyReset(draft)
    interrupt(draft, 'listenerLost')
  }
  reportHealth(draft)
}

function applyPermissionError(draft: TransitionDraft, { message }: HotkeyPermissionErrorEvent): void {
  clearReadyReset(draft)
  // What the listener reported before no longer holds, so the report goes back to the blank one. A
  // later ready or tap_recovered clears both flags.
  change(draft, {
    ...NO_LISTENER_REPORT,
    permissionErrorSeenOnChild: true,
    blockedByPermission: true,
    listenerStatus: { kind: 'permission_error', message },
  })
  reportHealth(draft)
  interrupt(draft, 'permission')
}

/** Acts on what the running listener reports. */
export function applyDaemonEvent(draft: TransitionDraft, event: HotkeyDaemonEvent): void {
  switch (event.family) {
    case 'gesture':
      applyGesture(draft, event)
      break
    case 'handoff':
      applyHandoff(draft, event)
      break
    case 'capture':
      applyCaptureEvent(draft, event)
      break
    case 'probe':
      applyProbeEvent(draft, event)
      break
    case 'health':
      if (event.type === 'status') applyStatus(draft, event)
      else applyPermissionError(draft, event)
      break
  }
}
