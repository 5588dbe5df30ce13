export const VOICE_INPUT_SHORTCUT_CANCEL_REASONS = ['chord_disambiguated', 'system_wake', 'session_active'] as const
export type VoiceInputShortcutCancelReason = (typeof VOICE_INPUT_SHORTCUT_CANCEL_REASONS)[number]

/** Why capturing a chord in the settings ended without one. The first five can come from the key listener itself. */
export const VOICE_INPUT_SHORTCUT_CAPTURE_CANCEL_REASONS = [
  'escape',
  'timeout',
  'external',
  'tap_interrupted',
  'superseded',
  'window_blur',
  'window_closed',
  'renderer_gone',
  'app_blur',
  'listener_stopped',
] as const
export type VoiceInputShortcutCaptureCancelReason = (typeof VOICE_INPUT_SHORTCUT_CAPTURE_CANCEL_REASONS)[number]

export const VOICE_INPUT_SHORTCUT_CAPTURE_ERROR_CODES = [
  'accessibility_not_ready',
  'listener_not_ready',
  'voice_input_disabled',
  'unsupported_platform',
  'capture_already_active',
  'capture_cancelled',
  'capture_failed',
] as const
export type VoiceInputShortcutCaptureErrorCode = (typeof VOICE_INPUT_SHORTCUT_CAPTURE_ERROR_CODES)[number]

/** Whether the system's own use of the Fn key is held back. */
export const VOICE_INPUT_FN_SYSTEM_SUPPRESSION_STATUSES = ['not_needed', 'active', 'unavailable'] as const
export type VoiceInputFnSystemSuppressionStatus = (typeof VOICE_INPUT_FN_SYSTEM_SUPPRESSION_STATUSES)[number]

/** The level at which the key listener taps keyboard events. */
export const VOICE_INPUT_TAP_TIERS = ['hid', 'session'] as const
export type VoiceInputTapTier = (typeof VOICE_INPUT_TAP_TIERS)[number]

export const VOICE_INPUT_SHORTCUT_PROBE_CONFLICT_REASONS = ['input_source_switched'] as const
export type VoiceInputShortcutProbeConflictReason = (typeof VOICE_INPUT_SHORTCUT_PROBE_CONFLICT_REASONS)[number]

const MAX_UINT64_ACTIVATION_TIMESTAMP = 2n ** 64n - 1n

/**
 * The moment of a key press as the system counts it, an unsigned 64-bit number in decimal digits. It travels as text
 * from the key listener to the text helper, since a floating-point number would round it.
 */
export type VoiceInputActivationTimestamp = string

export function isVoiceInputActivationTimestamp(value: unknown): value is VoiceInputActivationTimestamp {
  return typeof value === 'string' && /^[0-9]{1,20}$/.test(value) && BigInt(value) <= MAX_UINT64_ACTIVATION_TIMESTAMP
}
