import type { HelperStatus } from '#main/native-helpers/helper-process'
import {
  canRunHotkeyChild,
  type HotkeyCoordinatorEffect,
  type HotkeyCoordinatorState,
  NO_LISTENER_REPORT,
  selectHotkeyHealthSnapshot,
} from './hotkey-coordinator-state'
import {
  buildApplyPolicyPayload,
  type ControlledExitReason,
  HOTKEY_SUPERVISOR_BACKOFF_MS,
  type HotkeyOverlay,
} from './hotkey-protocol'

/** The transition for one event while it is being built: the state so far and the ordered effects. */
export interface TransitionDraft {
  readonly previous: HotkeyCoordinatorState
  state: HotkeyCoordinatorState
  readonly effects: HotkeyCoordinatorEffect[]
}

export function change(draft: TransitionDraft, changes: Partial<HotkeyCoordinatorState>): void {
  draft.state = { ...draft.state, ...changes }
}

function areHelperStatusesEqual(left: HelperStatus, right: HelperStatus): boolean {
  const messageOf = (status: HelperStatus) => ('message' in status ? status.message : undefined)
  return left.kind === right.kind && messageOf(left) === messageOf(right)
}

/** Reports the listener's health if this event has changed it. */
export function reportHealth({ previous, state, effects }: TransitionDraft): void {
  const isSame =
    areHelperStatusesEqual(previous.listenerStatus, state.listenerStatus) &&
    previous.secureInput === state.secureInput &&
    previous.fnSystemSuppression === state.fnSystemSuppression &&
    previous.tapTier === state.tapTier &&
    previous.childRunning === state.childRunning
  if (!isSame) effects.push({ type: 'health_changed', snapshot: selectHotkeyHealthSnapshot(state) })
}

function resolveEffectiveOverlay({ interactive, desired, captureTimeoutMs }: HotkeyCoordinatorState): HotkeyOverlay {
  switch (interactive.kind) {
    case 'capture': {
      const { nativeCaptureId: captureId, slot, allowSlotConflict } = interactive
      const overlay = { kind: 'capture', captureId, slot, timeoutMs: captureTimeoutMs } as const
      return allowSlotConflict ? { ...overlay, allowSlotConflict } : overlay
    }
    case 'probe':
      return { kind: 'probe', probeId: interactive.probeId }
    case 'none':
      return desired.overlay
  }
}

/** Sends the listener its chords and mode, unless they are unchanged. */
export function writePolicyIfChanged(draft: TransitionDraft): void {
  const { state } = draft
  const { childProcessId: processId } = state
  if (state.disposed || processId === null || !state.childRunning) return

  const payload = buildApplyPolicyPayload(state.desired.slots, resolveEffectiveOverlay(state))
  const json = JSON.stringify(payload)
  if (json === state.lastSentPolicyPayloadJson) return
  const revision = state.policyRevision + 1
  draft.effects.push({ type: 'write_policy', processId, command: { type: 'apply_policy', revision, ...payload } })
  change(draft, { policyRevision: revision, lastSentPolicyPayloadJson: json })
}

export function clearReadyReset(draft: TransitionDraft): void {
  if (draft.state.readyResetArmed) draft.effects.push({ type: 'clear_ready_reset_timer' })
  change(draft, { readyResetArmed: false })
}

export function clearTimers(draft: TransitionDraft): void {
  if (draft.state.backoffPending) draft.effects.push({ type: 'clear_backoff_timer' })
  change(draft, { backoffPending: false })
  clearReadyReset(draft)
}

export function requestSpawn(draft: TransitionDraft): void {
  clearTimers(draft)
  const processId = draft.state.nextChildProcessId + 1
  draft.effects.push({ type: 'spawn_child', processId })
  change(draft, {
    nextChildProcessId: processId,
    childProcessId: processId,
    childRunning: false,
    permissionErrorSeenOnChild: false,
    lastSentPolicyPayloadJson: null,
  })
}

/** Schedules the next attempt. There is no limit: the shortcut must eventually recover by itself. */
export function scheduleBackoff(
  draft: TransitionDraft,
  exitCode: number | null,
  controlledExitReason: ControlledExitReason | null,
): void {
  const { desired, blockedByPermission, consecutiveFailures, backoffPending } = draft.state
  if (!canRunHotkeyChild(desired) || blockedByPermission) return
  if (backoffPending) draft.effects.push({ type: 'clear_backoff_timer' })
  const attempt = consecutiveFailures + 1
  const last = HOTKEY_SUPERVISOR_BACKOFF_MS.length - 1
  const delayMs = HOTKEY_SUPERVISOR_BACKOFF_MS[Math.min(consecutiveFailures, last)] ?? 0
  draft.effects.push({ type: 'schedule_backoff_timer', delayMs, attempt, exitCode, controlledExitReason })
  change(draft, { consecutiveFailures: attempt, backoffPending: true })
}

/** The process has exited: forget what was sent to it and what it reported. */
export function forgetChild(draft: TransitionDraft): void {
  change(draft, {
    ...NO_LISTENER_REPORT,
    childProcessId: null,
    childRunning: false,
    lastSentPolicyPayloadJson: null,
  })
}
