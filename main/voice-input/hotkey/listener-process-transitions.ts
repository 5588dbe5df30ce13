import { canRunHotkeyChild, type HotkeyCoordinatorEvent, NO_LISTENER_REPORT } from './hotkey-coordinator-state'
import {
  classifyNativeFnListenerControlledExit,
  isPermissionExitCode,
  NATIVE_PERMISSION_ERROR_MESSAGES,
} from './hotkey-protocol'
import { interrupt, interruptUnwanted } from './interactive-transitions'
import {
  change,
  clearReadyReset,
  clearTimers,
  forgetChild,
  reportHealth,
  requestSpawn,
  scheduleBackoff,
  type TransitionDraft,
  writePolicyIfChanged,
} from './transition-draft'

type EventOf<Type extends HotkeyCoordinatorEvent['type']> = Extract<HotkeyCoordinatorEvent, { type: Type }>

const NO_FAILURES = { permissionErrorSeenOnChild: false, blockedByPermission: false, consecutiveFailures: 0 } as const
const STDIN_FAILED = { kind: 'error', message: 'Activation shortcut listener stdin failed.' } as const

function stopChild(draft: TransitionDraft): void {
  const { childProcessId: processId } = draft.state
  if (processId !== null) draft.effects.push({ type: 'stop_child', processId })
}

export function reconcile(draft: TransitionDraft, { desired }: EventOf<'RECONCILE'>): void {
  if (canRunHotkeyChild(desired)) {
    change(draft, { desired })
    const { childProcessId, backoffPending, blockedByPermission } = draft.state
    if (childProcessId === null && !backoffPending && !blockedByPermission) requestSpawn(draft)
    else writePolicyIfChanged(draft)
    return
  }
  clearTimers(draft)
  change(draft, { desired })
  interruptUnwanted(draft)
  stopChild(draft)
  draft.effects.push({ type: 'release_keys' })
  draft.effects.push({ type: 'flush_status_queries', secureInput: false })
  forgetChild(draft)
  change(draft, {
    ...NO_FAILURES,
    listenerStatus: { kind: 'idle' },
    consumedSessionEpoch: null,
    consumedHandoffEpoch: null,
  })
  reportHealth(draft)
}

/** Until the other application ends, or its voice keyboard is switched off. */
export function waitForKeys(draft: TransitionDraft, { holder }: EventOf<'KEYS_TAKEN'>): void {
  change(draft, { listenerStatus: { kind: 'taken', message: holder } })
  reportHealth(draft)
}

export function confirmSpawn(draft: TransitionDraft, { helperBinaryPath }: EventOf<'CHILD_SPAWNED'>): void {
  change(draft, {
    ...NO_LISTENER_REPORT,
    childRunning: true,
    helperBinaryPath,
    listenerStatus: { kind: 'starting' },
    permissionErrorSeenOnChild: false,
    lastSentPolicyPayloadJson: null,
  })
  writePolicyIfChanged(draft)
  reportHealth(draft)
}

/** No timer follows: a program that is missing is looked for again when something else happens. */
export function rejectSpawn(draft: TransitionDraft, { reason }: EventOf<'CHILD_SPAWN_REJECTED'>): void {
  forgetChild(draft)
  if (reason === 'missing_binary') {
    const message = 'The macOS activation shortcut listener binary was not found.'
    change(draft, { listenerStatus: { kind: 'missing_binary', message }, helperBinaryPath: null })
  } else {
    const message = 'Native activation shortcut listener is only supported on macOS.'
    change(draft, { listenerStatus: { kind: 'error', message } })
  }
  reportHealth(draft)
}

/** The process is kept: its exit, which always follows, decides what happens next. */
export function failInput(draft: TransitionDraft): void {
  clearReadyReset(draft)
  change(draft, { ...NO_LISTENER_REPORT, listenerStatus: STDIN_FAILED })
  interrupt(draft, 'listenerLost')
  reportHealth(draft)
}

/** The next policy is written whole, with a new revision. */
export function failPolicyWrite(draft: TransitionDraft): void {
  clearReadyReset(draft)
  draft.effects.push({ type: 'flush_status_queries', secureInput: false })
  change(draft, { ...NO_LISTENER_REPORT, lastSentPolicyPayloadJson: null, listenerStatus: STDIN_FAILED })
  interrupt(draft, 'listenerLost')
  reportHealth(draft)
}

function loseChild(draft: TransitionDraft): void {
  clearReadyReset(draft)
  draft.effects.push({ type: 'flush_status_queries', secureInput: false })
  forgetChild(draft)
}

export function failSpawn(draft: TransitionDraft): void {
  loseChild(draft)
  scheduleBackoff(draft, null, null)
  change(draft, { listenerStatus: { kind: 'error', message: 'Activation shortcut listener process failed.' } })
  reportHealth(draft)
  interrupt(draft, 'listenerLost')
}

export function closeChild(draft: TransitionDraft, { code, signal }: EventOf<'CHILD_CLOSED'>): void {
  const { permissionErrorSeenOnChild, listenerStatus } = draft.state
  loseChild(draft)
  if (!canRunHotkeyChild(draft.state.desired)) {
    change(draft, { listenerStatus: { kind: 'idle' } })
    interruptUnwanted(draft)
    reportHealth(draft)
    return
  }
  if (permissionErrorSeenOnChild || isPermissionExitCode(code)) {
    const message = NATIVE_PERMISSION_ERROR_MESSAGES.accessibility
    change(draft, {
      blockedByPermission: true,
      listenerStatus:
        listenerStatus.kind === 'permission_error' ? listenerStatus : { kind: 'permission_error', message },
    })
    reportHealth(draft)
    interrupt(draft, 'permission')
    return
  }
  const reason = classifyNativeFnListenerControlledExit(code)
  const message = reason
    ? `Activation shortcut listener exited for Tap recovery (${reason}, code=${code})`
    : `Activation shortcut listener exited (code=${code} signal=${signal})`
  scheduleBackoff(draft, code, reason ?? null)
  change(draft, { listenerStatus: { kind: 'error', message } })
  reportHealth(draft)
  interrupt(draft, 'listenerLost')
}

export function endBackoff(draft: TransitionDraft): void {
  change(draft, { backoffPending: false })
  const { disposed, desired, blockedByPermission, childProcessId } = draft.state
  if (!disposed && canRunHotkeyChild(desired) && !blockedByPermission && childProcessId === null) requestSpawn(draft)
}

export function endReadyWindow(draft: TransitionDraft): void {
  const { disposed, desired, childProcessId, listenerStatus } = draft.state
  const isStable = !disposed && canRunHotkeyChild(desired) && childProcessId !== null && listenerStatus.kind === 'ready'
  change(draft, isStable ? { readyResetArmed: false, consecutiveFailures: 0 } : { readyResetArmed: false })
}

/** The user is back: a pending restart happens at once. */
export function wake(draft: TransitionDraft, { trigger }: EventOf<'WAKE_OR_FOCUS'>): void {
  const { desired, blockedByPermission, childProcessId: processId, childRunning, backoffPending } = draft.state
  if (!canRunHotkeyChild(desired) || blockedByPermission) return
  if (processId === null) {
    if (backoffPending) draft.effects.push({ type: 'clear_backoff_timer' })
    change(draft, { backoffPending: false })
    const message = 'Hotkey wake/focus 0ms recovery'
    draft.effects.push({ type: 'add_breadcrumb', message, level: 'info', data: { trigger } })
    requestSpawn(draft)
  } else if (trigger !== 'app-window-focus' && childRunning) {
    draft.effects.push({ type: 'write_query_status', processId })
  }
}

export function restart(draft: TransitionDraft): void {
  clearTimers(draft)
  change(draft, { ...NO_FAILURES, lastSentPolicyPayloadJson: null })
  if (!canRunHotkeyChild(draft.state.desired)) return
  interrupt(draft, 'restart')
  if (draft.state.childProcessId !== null) {
    stopChild(draft)
    draft.effects.push({ type: 'flush_status_queries', secureInput: false })
  }
  requestSpawn(draft)
}

export function dispose(draft: TransitionDraft): void {
  clearTimers(draft)
  change(draft, { disposed: true })
  interrupt(draft, 'dispose')
  stopChild(draft)
  draft.effects.push({ type: 'release_keys' })
  draft.effects.push({ type: 'flush_status_queries', secureInput: false })
  forgetChild(draft)
  change(draft, { listenerStatus: { kind: 'idle' } })
  reportHealth(draft)
}
