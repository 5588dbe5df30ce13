/*
 * Defines the vocabulary of the hotkey coordinator: the state it remembers, the events that may
 * change it and the effects that a change can ask for. Events go into the reducer together with
 * the state, and effects come out for the coordinator to run. The few functions here are pure: one
 * builds the starting state, one picks out what health listeners may see, and one decides if a
 * listener process is wanted. Process ids, capture ids and probe ids tie events and effects to the
 * process or page session they belong to.
 */
import type { HelperStatus } from '#main/native-helpers/helper-process'
import type { ShortcutCaptureEvent, ShortcutProbeEvent } from '#shared/ipc/voice-input'
import type {
  VoiceInputFnSystemSuppressionStatus,
  VoiceInputShortcutCaptureCancelReason,
  VoiceInputShortcutCaptureErrorCode,
  VoiceInputTapTier,
} from '#shared/voice-input-domain/key-listener-vocabulary'
import {
  DEFAULT_VOICE_INPUT_SHORTCUT_SLOTS,
  type ShortcutSlotId,
  type ShortcutSpecRejectionReason,
  type VoiceInputActivationShortcut,
} from '#shared/voice-input-domain/shortcut-chord'
import type { HotkeyDesiredState } from '../ports/key-services'
import {
  type ControlledExitReason,
  HOTKEY_CAPTURE_TIMEOUT_MS,
  type HotkeyCommand,
  type HotkeyDaemonEvent,
  type HotkeyGestureEvent,
  type HotkeyHandoffEvent,
} from './hotkey-protocol'
import type { PlatformHotkeyPermission } from './shortcut-capture-error'

/** A page that captures a chord, or tests the current one. Its mode takes precedence over the session's. */
export type HotkeyInteractiveSession =
  | { readonly kind: 'none' }
  | {
      /**
       * Two ids are needed because a page keeps waiting for one capture while the listener may be
       * given several in turn. Cancels are matched on the public id.
       */
      readonly kind: 'capture'
      /** The page's id for the capture; it never changes. */
      readonly publicCaptureId: string
      /** The listener's id for the capture. It changes when the listener has to start over. */
      readonly nativeCaptureId: string
      readonly slot: ShortcutSlotId
      readonly allowSlotConflict: boolean
    }
  | { readonly kind: 'probe'; readonly probeId: string }
export const NO_INTERACTIVE_SESSION: HotkeyInteractiveSession = { kind: 'none' }

/**
 * Everything the reducer may base a decision on. Real timers, open health queries and callers'
 * promises live in the coordinator, so fields such as `backoffPending` are only flags that must
 * agree with them.
 */
export interface HotkeyCoordinatorState {
  readonly disposed: boolean
  /**
   * What was last asked for from outside, as opposed to what runs now. `canRunHotkeyChild` reads
   * it.
   */
  readonly desired: HotkeyDesiredState
  /**
   * Fixed when the coordinator is created; without a choice there it is HOTKEY_CAPTURE_TIMEOUT_MS.
   */
  readonly captureTimeoutMs: number
  /** The last process id issued. Ids are never reused, so an old process cannot be mistaken for the current one. */
  readonly nextChildProcessId: number
  /** The process that is asked for or alive. */
  readonly childProcessId: number | null
  /**
   * Not the same as having a process id: after CHILD_EXITED this is false while the id still
   * stands, waiting for CHILD_CLOSED. Health queries are sent only while it is true.
   */
  readonly childRunning: boolean
  readonly helperBinaryPath: string | null
  readonly listenerStatus: HelperStatus
  /**
   * The last known value. `probeHealth` falls back to it when the listener cannot be asked or does
   * not answer in time.
   */
  readonly secureInput: boolean
  readonly fnSystemSuppression: VoiceInputFnSystemSuppressionStatus
  readonly tapTier: VoiceInputTapTier | null
  readonly permissionErrorSeenOnChild: boolean
  readonly blockedByPermission: boolean
  readonly consecutiveFailures: number
  readonly backoffPending: boolean
  readonly readyResetArmed: boolean
  readonly policyRevision: number
  /** The policy last sent to the current process; null forces the next one to be sent. */
  readonly lastSentPolicyPayloadJson: string | null
  readonly captureSeq: number
  readonly probeSeq: number
  readonly interactive: HotkeyInteractiveSession
  /** Epochs that a key has already ended. A second key for the same one does nothing. */
  readonly consumedSessionEpoch: number | null
  readonly consumedHandoffEpoch: number | null
}

/**
 * The part of the state that is shown outside. `status` and `running` are `listenerStatus` and
 * `childRunning` under shorter names; ids, counters and sessions stay inside.
 */
export type HotkeyHealthSnapshot = Pick<
  HotkeyCoordinatorState,
  'secureInput' | 'fnSystemSuppression' | 'tapTier' | 'helperBinaryPath'
> & { readonly status: HelperStatus; readonly running: boolean }

/** The conditions under which a page's request to capture or test a chord arrives. */
interface InteractiveRequest {
  /**
   * The coordinator reads these just before it dispatches the request, because the reducer sees
   * only its state and the event.
   */
  readonly platformSupported: boolean
  readonly platformPermission: PlatformHotkeyPermission
  readonly stdinWritable: boolean
  /**
   * False for a request without an owner page.
   */
  readonly ownerDestroyed: boolean
  /**
   * Concerns the page of the capture that is already running, not the page that now asks.
   */
  readonly activeCaptureOwnerDestroyed: boolean
}
export type CaptureBeginEvent = InteractiveRequest & {
  readonly type: 'CAPTURE_BEGIN'
  readonly slot: ShortcutSlotId
  readonly allowSlotConflict: boolean
  /**
   * True if the caller's abort signal had fired before the request was made; false without a
   * signal.
   */
  readonly signalAborted: boolean
}
export type ProbeBeginEvent = InteractiveRequest & { readonly type: 'PROBE_BEGIN' }
/**
 * Taken from the event sent to the page, so a reason added there is accepted here as well.
 */
export type ProbeStopReason = Extract<ShortcutProbeEvent, { type: 'probe_stopped' }>['reason']

/**
 * Events with a `processId` come from one listener process and are ignored once it is no longer
 * the current one. The others come from callers, pages, timers or the system, and have no process
 * to be checked against.
 */
export type HotkeyCoordinatorEvent =
  | { readonly type: 'RECONCILE'; readonly desired: HotkeyDesiredState }
  | { readonly type: 'KEYS_TAKEN'; readonly processId: number; readonly holder: string }
  | { readonly type: 'CHILD_SPAWNED'; readonly processId: number; readonly helperBinaryPath: string }
  | {
      readonly type: 'CHILD_SPAWN_REJECTED'
      readonly processId: number
      readonly reason: 'missing_binary' | 'unsupported_platform'
    }
  | { readonly type: 'DAEMON_EVENT'; readonly processId: number; readonly event: HotkeyDaemonEvent }
  | {
      readonly type: 'CHILD_STDIN_ERROR' | 'CHILD_EXITED' | 'CHILD_SPAWN_ERROR' | 'POLICY_WRITE_FAILED'
      readonly processId: number
    }
  | {
      /**
       * A process ended by a signal has no exit code: the test closes one with code null and
       * signal 'SIGKILL'.
       */
      readonly type: 'CHILD_CLOSED'
      readonly processId: number
      readonly code: number | null
      readonly signal: string | null
    }
  | { readonly type: 'BACKOFF_TIMER_FIRED' | 'READY_RESET_TIMER_FIRED' | 'RESTART' | 'DISPOSE' }
  | { readonly type: 'WAKE_OR_FOCUS'; readonly trigger: 'resume' | 'unlock-screen' | 'app-window-focus' }
  | CaptureBeginEvent
  | {
      readonly type: 'CAPTURE_CANCEL'
      /**
       * Left out to cancel whichever capture is running.
       */
      readonly publicCaptureId?: string
      readonly reason: VoiceInputShortcutCaptureCancelReason
      readonly syncPolicy: boolean
      readonly errorCode?: VoiceInputShortcutCaptureErrorCode
    }
  | ProbeBeginEvent
  | {
      readonly type: 'PROBE_STOP'
      /**
       * Left out to stop whichever probe is running, as `stopShortcutProbe` does.
       */
      readonly probeId?: string
      readonly reason?: ProbeStopReason
      readonly syncPolicy: boolean
    }

/**
 * Both values go unchanged into the `ShortcutCaptureError` that the caller receives.
 */
interface Refusal {
  readonly code: VoiceInputShortcutCaptureErrorCode
  readonly reason?: VoiceInputShortcutCaptureCancelReason
}

/**
 * Instructions as plain data, carried out by `runEffect` in the coordinator. The `reject_new_`
 * kinds answer the request whose event is being handled and so need no id, while `reject_capture`
 * and `resolve_capture` settle an earlier request by its public id.
 */
export type HotkeyCoordinatorEffect =
  | { readonly type: 'spawn_child' | 'stop_child' | 'write_query_status'; readonly processId: number }
  | {
      readonly type: 'write_policy'
      readonly processId: number
      readonly command: Extract<HotkeyCommand, { type: 'apply_policy' }>
    }
  | { readonly type: 'release_keys' }
  | { readonly type: 'flush_status_queries'; readonly secureInput: boolean }
  | { readonly type: 'health_changed'; readonly snapshot: HotkeyHealthSnapshot }
  | {
      /**
       * All fields except `type` are also logged as they stand. Attempt 1 is logged as a warning,
       * later ones as information.
       */
      readonly type: 'schedule_backoff_timer'
      readonly delayMs: number
      readonly attempt: number
      readonly exitCode: number | null
      readonly controlledExitReason: ControlledExitReason | null
    }
  | { readonly type: 'clear_backoff_timer' | 'arm_ready_reset_timer' | 'clear_ready_reset_timer' }
  | { readonly type: 'emit_gesture'; readonly event: HotkeyGestureEvent }
  | { readonly type: 'emit_handoff'; readonly event: HotkeyHandoffEvent }
  | {
      readonly type: 'add_breadcrumb'
      readonly message: string
      readonly level: 'info' | 'warning'
      readonly data: Readonly<Record<string, unknown>>
    }
  | {
      readonly type: 'log_capture_rejected'
      readonly slot: ShortcutSlotId
      readonly reason: ShortcutSpecRejectionReason
    }
  | { readonly type: 'attach_capture_guardrails'; readonly publicCaptureId: string }
  | { readonly type: 'detach_capture_guardrails' | 'detach_probe_guardrails' }
  | { readonly type: 'send_capture_event'; readonly event: ShortcutCaptureEvent }
  | {
      readonly type: 'resolve_capture'
      readonly publicCaptureId: string
      readonly shortcut: VoiceInputActivationShortcut
    }
  | ({ readonly type: 'reject_capture'; readonly publicCaptureId: string } & Refusal)
  | ({ readonly type: 'reject_new_capture' | 'reject_new_probe' } & Refusal)
  | { readonly type: 'attach_probe_guardrails'; readonly probeId: string }
  | { readonly type: 'send_probe_event'; readonly event: ShortcutProbeEvent }

/** The listener's environment as assumed until it reports. */
export const NO_LISTENER_REPORT = { secureInput: false, fnSystemSuppression: 'not_needed', tapTier: null } as const

/**
 * Nothing runs from this state: permission counts as given, but `active` is false, so a RECONCILE
 * that wants shortcuts has to come first.
 */
export function createInitialHotkeyCoordinatorState(
  captureTimeoutMs: number = HOTKEY_CAPTURE_TIMEOUT_MS,
): HotkeyCoordinatorState {
  // A counter at 0 means that no id has been issued. The first capture, for example, is known to
  // the listener as "capture-1".
  return {
    ...NO_LISTENER_REPORT,
    disposed: false,
    desired: {
      active: false,
      permissionAllowed: true,
      slots: DEFAULT_VOICE_INPUT_SHORTCUT_SLOTS,
      overlay: { kind: 'disabled' },
    },
    captureTimeoutMs,
    nextChildProcessId: 0,
    childProcessId: null,
    childRunning: false,
    helperBinaryPath: null,
    listenerStatus: { kind: 'idle' },
    permissionErrorSeenOnChild: false,
    blockedByPermission: false,
    consecutiveFailures: 0,
    backoffPending: false,
    readyResetArmed: false,
    policyRevision: 0,
    lastSentPolicyPayloadJson: null,
    captureSeq: 0,
    probeSeq: 0,
    interactive: NO_INTERACTIVE_SESSION,
    consumedSessionEpoch: null,
    consumedHandoffEpoch: null,
  }
}

/**
 * Builds a new object at each call, so two snapshots have to be compared by their fields and not
 * by identity.
 */
export function selectHotkeyHealthSnapshot(state: HotkeyCoordinatorState): HotkeyHealthSnapshot {
  const { listenerStatus: status, childRunning: running } = state
  const { secureInput, fnSystemSuppression, tapTier, helperBinaryPath } = state
  return { status, running, secureInput, fnSystemSuppression, tapTier, helperBinaryPath }
}

/** Whether the listener should run at all. */
export function canRunHotkeyChild({ active, permissionAllowed }: HotkeyDesiredState): boolean {
  // Both are required. The initial state has permission but is not active, which gives false.
  return active && permissionAllowed
}
