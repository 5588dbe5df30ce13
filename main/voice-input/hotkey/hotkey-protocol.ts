/*
 * Defines the messages exchanged with the keyboard listener process and translates in both
 * directions. An incoming line is parsed as JSON, matched against a schema per family and then
 * reshaped, so that callers get chords instead of raw keys, fixed error texts, and ordinary
 * gestures for most handoff lines. In the other direction, the user's shortcut slots are validated
 * and turned into the policy payload. The remaining functions interpret listener states and exit
 * codes. Nothing here keeps state, so results depend on the arguments alone.
 */
import { z } from 'zod'
import type { HelperStatus } from '#main/native-helpers/helper-process'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import type { HotkeyOverlay as SessionOverlay } from '#shared/voice-input-domain/hotkey-overlay'
import {
  isVoiceInputActivationTimestamp,
  VOICE_INPUT_FN_SYSTEM_SUPPRESSION_STATUSES,
  VOICE_INPUT_SHORTCUT_CANCEL_REASONS,
  VOICE_INPUT_SHORTCUT_PROBE_CONFLICT_REASONS,
  VOICE_INPUT_TAP_TIERS,
} from '#shared/voice-input-domain/key-listener-vocabulary'
import {
  DEFAULT_DICTATION_SHORTCUT,
  SHORTCUT_KEYS,
  SHORTCUT_SLOT_IDS,
  SHORTCUT_SPEC_REJECTION_REASONS,
  type ShortcutKey,
  type ShortcutSlotId,
  type VoiceInputActivationShortcut,
  type VoiceInputShortcutSlots,
  validateShortcutSpec,
} from '#shared/voice-input-domain/shortcut-chord'

export const FN_LISTENER_BINARY = 'macos-fn-listener'

/** The delay before the listener is started again after its first, second ... failure in a row; the last one stays. */
export const HOTKEY_SUPERVISOR_BACKOFF_MS = [1000, 2000, 5000, 15_000, 30_000] as const
/** After a listener has been ready this long, its failure count is reset. */
export const HOTKEY_SUPERVISOR_STABLE_RESET_MS = 15_000
export const HOTKEY_CAPTURE_TIMEOUT_MS = 30_000

const NATIVE_FN_LISTENER_CONTROLLED_EXIT_CODES = {
  tapTimeoutReenableFailed: 10,
  tapDisabledByUserInput: 11,
  tapWakeReenableFailed: 12,
} as const
const PERMISSION_EXIT_CODES: readonly (number | null)[] = [2, 3]

const NATIVE_LISTENER_STATUS_STATES = ['starting', 'ready', 'tap_disabled', 'tap_recovered', 'stopped'] as const
const NATIVE_LISTENER_STATUS_REASONS = ['timeout', 'user_input', 'system_wake', 'session_active', 'query'] as const
const NATIVE_CAPTURE_CANCEL_REASONS = ['escape', 'timeout', 'external', 'tap_interrupted', 'superseded'] as const
const NATIVE_PERMISSION_ERROR_KINDS = ['accessibility', 'event_tap'] as const

/** Users read these, whatever the listener itself says about the error. */
export const NATIVE_PERMISSION_ERROR_MESSAGES = {
  accessibility: 'Accessibility permission is required.',
  event_tap: 'Failed to create macOS keyboard event tap.',
} as const satisfies Record<(typeof NATIVE_PERMISSION_ERROR_KINDS)[number], string>

/** The mode sent to the listener: the session's, or that of a page that captures or tests a chord. */
export type HotkeyOverlay =
  | SessionOverlay
  | {
      readonly kind: 'capture'
      readonly captureId: string
      readonly slot: ShortcutSlotId
      readonly timeoutMs: number
      readonly allowSlotConflict?: true
    }
  | { readonly kind: 'probe'; readonly probeId: string }

export interface ApplyPolicyPayload {
  readonly slots: {
    readonly dictation: readonly ShortcutKey[]
    readonly assistant: readonly ShortcutKey[] | null
  }
  readonly overlay: HotkeyOverlay
}

export type HotkeyCommand =
  | ({ readonly type: 'apply_policy'; readonly revision: number } & ApplyPolicyPayload)
  | { readonly type: 'query_status' | 'shutdown' }

/**
 * Whole numbers from 0 up: 4 passes, while -1 and 4.5 make the whole line invalid.
 */
const epoch = z.int().nonnegative()
const slot = z.enum(SHORTCUT_SLOT_IDS)
const ts = z.number()
/**
 * What a key press may tell about itself. These fields may be absent, but a present value of the
 * wrong kind fails the line: an appName of 7 drops the event, not just the field.
 */
const press = {
  activationTimestamp: z.string().refine(isVoiceInputActivationTimestamp).optional(),
  appName: z.string().optional(),
  bundleId: z.string().optional(),
}

const gesture = { family: z.literal('gesture'), ts }
/**
 * The type field picks the schema. Zod objects strip unknown keys, so a listener that sends extra
 * fields still gets through without them reaching callers. Finish and escape carry the epoch of a
 * session, which lets a late one be told from the current one.
 */
const gestureSchema = z.discriminatedUnion('type', [
  z.object({ ...gesture, type: z.literal('shortcut_down'), slot, initialMode: slot, ...press }),
  z.object({ ...gesture, type: z.literal('shortcut_up'), slot }),
  z.object({
    ...gesture,
    type: z.literal('shortcut_cancelled'),
    slot,
    reason: z.enum(VOICE_INPUT_SHORTCUT_CANCEL_REASONS),
  }),
  z.object({
    ...gesture,
    type: z.literal('mode_toggle'),
    slot,
    activationTimestamp: press.activationTimestamp,
    initialChord: z.boolean().optional(),
  }),
  z.object({ ...gesture, type: z.literal('latched_finish'), slot, sessionEpoch: epoch, ...press }),
  z.object({ ...gesture, type: z.literal('escape_pressed'), sessionEpoch: epoch }),
])

const handoff = { family: z.literal('handoff'), ts, slot, handoffEpoch: epoch }
const handoffSchema = z.discriminatedUnion('type', [
  z.object({ ...handoff, type: z.literal('handoff_confirm'), ...press }),
  z.object({ ...handoff, type: z.literal('handoff_down'), ...press }),
  z.object({ ...handoff, type: z.literal('handoff_up') }),
  z.object({ ...handoff, type: z.literal('handoff_disarmed') }),
])

const capture = { family: z.literal('capture'), ts, slot, captureId: z.string().min(1) }
/**
 * Preview keys must come from the known list, so one unknown key drops the line. Completed keys
 * are taken as plain strings here, because validateShortcutSpec judges them afterwards together
 * with the chord as a whole.
 */
const captureSchema = z.discriminatedUnion('type', [
  z.object({ ...capture, type: z.literal('capture_preview'), keys: z.array(z.enum(SHORTCUT_KEYS)) }),
  z.object({ ...capture, type: z.literal('capture_completed'), keys: z.array(z.string()) }),
  z.object({ ...capture, type: z.literal('capture_rejected'), reason: z.enum(SHORTCUT_SPEC_REJECTION_REASONS) }),
  z.object({ ...capture, type: z.literal('capture_cancelled'), reason: z.enum(NATIVE_CAPTURE_CANCEL_REASONS) }),
])

const probe = { family: z.literal('probe'), ts, probeId: z.string().min(1) }
const probeSchema = z.discriminatedUnion('type', [
  z.object({ ...probe, type: z.enum(['probe_down', 'probe_up']) }),
  z.object({
    ...probe,
    type: z.literal('probe_conflict'),
    reason: z.enum(VOICE_INPUT_SHORTCUT_PROBE_CONFLICT_REASONS),
  }),
])

const permissionErrorKind = z.enum(NATIVE_PERMISSION_ERROR_KINDS)
const healthSchema = z.discriminatedUnion('type', [
  z.object({
    family: z.literal('health'),
    ts,
    type: z.literal('status'),
    state: z.enum(NATIVE_LISTENER_STATUS_STATES),
    reason: z.enum(NATIVE_LISTENER_STATUS_REASONS).optional(),
    secureInput: z.boolean().optional(),
    fnSystemSuppression: z.enum(VOICE_INPUT_FN_SYSTEM_SUPPRESSION_STATUSES).optional(),
    tapTier: z.enum(VOICE_INPUT_TAP_TIERS).optional(),
  }),
  z.object({
    family: z.literal('health'),
    ts,
    type: z.literal('permission_error'),
    kind: permissionErrorKind,
    permission: permissionErrorKind.optional(),
    message: z.string().optional(),
  }),
])

/**
 * The family literals differ between the five schemas, so a line can match at most one of them and
 * their order does not matter for the result.
 */
const daemonLineSchema = z.union([gestureSchema, handoffSchema, captureSchema, probeSchema, healthSchema])
type DaemonLine = z.infer<typeof daemonLineSchema>

export type HotkeyGestureEvent = Extract<DaemonLine, { family: 'gesture' }>
/**
 * Confirm alone is left as a handoff event, since the parser turns the other three types into
 * gestures.
 */
export type HotkeyHandoffEvent = Extract<DaemonLine, { type: 'handoff_confirm' }>
export type HotkeyCaptureEvent =
  | Exclude<Extract<DaemonLine, { family: 'capture' }>, { type: 'capture_completed' }>
  | (Omit<Extract<DaemonLine, { type: 'capture_completed' }>, 'keys'> & {
      readonly shortcut: VoiceInputActivationShortcut
    })
export type HotkeyProbeEvent = Extract<DaemonLine, { family: 'probe' }>
export type HotkeyStatusEvent = Extract<DaemonLine, { type: 'status' }>
/**
 * The message is required here although the listener may omit it, because the parser fills it in
 * by kind.
 */
export type HotkeyPermissionErrorEvent = Omit<Extract<DaemonLine, { type: 'permission_error' }>, 'permission'> & {
  readonly message: string
}

/** A validated event from the listener. */
export type HotkeyDaemonEvent =
  | HotkeyGestureEvent
  | HotkeyHandoffEvent
  | HotkeyCaptureEvent
  | HotkeyProbeEvent
  | HotkeyStatusEvent
  | HotkeyPermissionErrorEvent

/** Reads one line of the listener. Lines that are not valid event are dropped, one by one. */
export function parseHotkeyDaemonEvent(line: string): HotkeyDaemonEvent | undefined {
  // Null stands for broken JSON as well as for a line that fits no schema; both become undefined
  // for the caller.
  const event = parseJsonAs(daemonLineSchema, line)
  if (event === null) return undefined
  // A listener may tell apart the keys that are held while an offer stands. Who speaks then dictates as ever.
  if (event.type === 'handoff_down') {
    // The epoch is taken out so that the result has the plain shape of a shortcut_down. With slot
    // dictation, initialMode becomes dictation too, as that gesture needs a mode and handoff lines
    // have none.
    const { handoffEpoch: _, ...rest } = event
    return { ...rest, family: 'gesture', type: 'shortcut_down', initialMode: event.slot }
  }
  // Disarming also ends the press, so a shortcut_down made from handoff_down can get its matching
  // shortcut_up either way.
  if (event.type === 'handoff_up' || event.type === 'handoff_disarmed')
    return { family: 'gesture', type: 'shortcut_up', ts: event.ts, slot: event.slot }
  if (event.type === 'capture_completed') {
    const { keys, ...rest } = event
    // The chord from the result is passed on, not the raw keys: duplicates are gone and the order
    // is fixed. An invalid chord drops the event, so whoever waits for this capture hears nothing
    // from this line.
    const result = validateShortcutSpec(keys)
    return result.valid ? { ...rest, shortcut: result.chord } : undefined
  }
  if (event.type === 'permission_error') {
    const { permission: _, ...rest } = event
    return { ...rest, message: NATIVE_PERMISSION_ERROR_MESSAGES[event.kind] }
  }
  return event
}

/** The policy sent to the listener. An invalid chord is replaced by Fn, or by no assistant chord. */
export function buildApplyPolicyPayload(slots: VoiceInputShortcutSlots, overlay: HotkeyOverlay): ApplyPolicyPayload {
  const dictation = validateShortcutSpec(slots.dictationShortcut)
  const dictationChord = dictation.valid ? dictation.chord : DEFAULT_DICTATION_SHORTCUT
  // Compared with the dictation chord that is really sent, after any replacement. If dictation is
  // invalid and becomes Fn, an assistant chord of Fn is refused as a duplicate and sent as null. A
  // null assistant slot skips validation and stays null.
  const assistant =
    slots.assistantShortcut && validateShortcutSpec(slots.assistantShortcut, { otherSlot: dictationChord })
  return {
    slots: { dictation: [...dictationChord.keys], assistant: assistant?.valid ? [...assistant.chord.keys] : null },
    overlay,
  }
}

/**
 * Reduces the listener's states to a helper status. A recovered tap counts as ready, and a
 * disabled one is an error even though its message says that it is recovering. A stop is idle, not
 * an error.
 */
export function mapNativeStatusToHelperStatus(
  state: HotkeyStatusEvent['state'],
  reason: HotkeyStatusEvent['reason'],
): HelperStatus {
  switch (state) {
    case 'starting':
      return { kind: 'starting' }
    case 'ready':
    case 'tap_recovered':
      return { kind: 'ready' }
    case 'tap_disabled': {
      const cause = reason ?? 'timeout'
      return { kind: 'error', message: `Activation shortcut event tap disabled (${cause}) and is recovering.` }
    }
    case 'stopped':
      return { kind: 'idle' }
  }
}

export type ControlledExitReason =
  'tap_timeout_reenable_failed' | 'tap_disabled_by_user_input' | 'tap_wake_reenable_failed'

/** The listener also exits on purpose when only a new process can restore its event tap. */
export function classifyNativeFnListenerControlledExit(code: number | null): ControlledExitReason | undefined {
  // Codes outside the table, and null for a process ended by a signal, give undefined. For
  // example, 11 gives tap_disabled_by_user_input, while 2 gives undefined and is recognised by
  // isPermissionExitCode instead.
  switch (code) {
    case NATIVE_FN_LISTENER_CONTROLLED_EXIT_CODES.tapTimeoutReenableFailed:
      return 'tap_timeout_reenable_failed'
    case NATIVE_FN_LISTENER_CONTROLLED_EXIT_CODES.tapDisabledByUserInput:
      return 'tap_disabled_by_user_input'
    case NATIVE_FN_LISTENER_CONTROLLED_EXIT_CODES.tapWakeReenableFailed:
      return 'tap_wake_reenable_failed'
    default:
      return undefined
  }
}

export function isPermissionExitCode(code: number | null): boolean {
  return PERMISSION_EXIT_CODES.includes(code)
}
