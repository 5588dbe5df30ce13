/*
 * Turns capture feedback and listener availability into the notices that the shortcut settings
 * show. One function serves a single field and the other serves both fields together. They divide
 * the work by status: field feedback appears only while the listener is ready, and in that state
 * the shared notice is limited to the Fn warning. Texts are kept as functions and called when a
 * notice is built, not when the module loads.
 */
import { permissionCheckAgain } from '#renderer/messages/permission'
import { uiListSeparator, uiRetry } from '#renderer/messages/ui'
import * as m from '#renderer/messages/voice-input-settings'
import type { VoiceInputFnSystemSuppressionStatus } from '#shared/voice-input-domain/key-listener-vocabulary'
import {
  SHORTCUT_AGNOSTIC_MODIFIER_KEYS,
  type ShortcutSpecRejectionReason,
} from '#shared/voice-input-domain/shortcut-chord'
import { formatActivationShortcut, getShortcutKeyLabels } from '../../shortcut-labels'
import type { ShortcutCaptureAvailability } from '../listener-availability'
import { openKeyboardSettings } from '../voice-keyboard-actions'
import type { ShortcutCaptureFeedback } from './capture-state'

/**
 * Without a sequence, as in the availability notices, the component falls back to 0 and marks no
 * replay.
 */
export interface ShortcutNotice {
  readonly tone: 'error' | 'warning'
  readonly message: string
  readonly action?: { readonly label: string; readonly onClick: () => void; readonly icon?: 'recheck' }
  readonly sequence?: number
}

/**
 * The full Record makes the compiler demand a text for each rejection reason, so the lookup needs
 * no fallback.
 */
const REJECTIONS: Readonly<Record<ShortcutSpecRejectionReason, () => string>> = {
  unsupported_key: m.voiceSettingsUnsupportedKey,
  missing_modifier: () =>
    m.voiceSettingsMissingModifier({
      keys: getShortcutKeyLabels(SHORTCUT_AGNOSTIC_MODIFIER_KEYS).join(uiListSeparator()),
    }),
  // The key name goes through the same formatter as a recorded chord, so the message and the field
  // spell it alike.
  fn_combo_not_supported: () => m.voiceSettingsFnCombination({ key: formatActivationShortcut({ keys: ['fn'] }) }),
  multiple_ordinary_keys: m.voiceSettingsSeveralKeys,
  too_many_keys: m.voiceSettingsTooManyKeys,
  single_modifier_not_allowed: m.voiceSettingsSingleModifier,
  reserved_shortcut: m.voiceSettingsReserved,
  duplicate_slot_conflict: m.voiceSettingsTaken,
}

/**
 * Partial because codes are plain strings: a lookup may give undefined, and the caller then uses
 * the general failure text.
 */
const ERRORS: Readonly<Partial<Record<string, () => string>>> = {
  accessibility_not_ready: m.voiceSettingsNeedsAccessibility,
  listener_not_ready: m.voiceSettingsListenerUnready,
  voice_input_disabled: m.voiceSettingsOff,
  unsupported_platform: m.voiceSettingsUnsupportedPlatform,
  capture_already_active: m.voiceSettingsCaptureBusy,
}

/** The notice under one field. */
export function toFieldNotice(
  feedback: ShortcutCaptureFeedback | null,
  availability: ShortcutCaptureAvailability,
): ShortcutNotice | null {
  // While the listener is not ready, the notice under both fields gives the reason.
  if (feedback === null || availability.status !== 'ready') return null
  const { sequence } = feedback
  // This check also narrows the union, so the lines below may read the code.
  if (feedback.kind === 'rejection') return { tone: 'error', message: REJECTIONS[feedback.reason](), sequence }
  // A cancelled capture is not a failure to report, so the field stays quiet.
  if (feedback.code === 'capture_cancelled') return null
  const message = (ERRORS[feedback.code] ?? m.voiceSettingsCaptureFailed)()
  // A missing accessibility permission is the one code that the user can act on from here, so it
  // becomes a warning with a set-up button; the others remain plain errors.
  if (feedback.code !== 'accessibility_not_ready') return { tone: 'error', message, sequence }
  return {
    tone: 'warning',
    message,
    sequence,
    action: { label: m.voiceSettingsSetUp(), onClick: availability.onOpenPermissionGuide },
  }
}

/** The notice under both fields: why no key is noticed, or that the system reacts to Fn too. */
export function toAvailabilityNotice(
  availability: ShortcutCaptureAvailability,
  usesFn: boolean,
  fnSystemSuppression: VoiceInputFnSystemSuppressionStatus | undefined,
  appName: string,
): ShortcutNotice | null {
  const warn = (message: string, action?: ShortcutNotice['action']): ShortcutNotice => ({
    tone: 'warning',
    message,
    action,
  })
  // The cases cover the status union and there is no default, so a new status needs its own case
  // here before the return type holds.
  switch (availability.status) {
    // No warning is given while voice input is switched off, because an idle listener is then
    // expected.
    case 'disabled':
      return null
    case 'permission_required':
      return warn(m.voiceSettingsNeedsAccessibility(), {
        label: m.voiceSettingsSetUp(),
        onClick: availability.onOpenPermissionGuide,
      })
    case 'listener_unready':
      return warn(m.voiceSettingsListenerUnready(), {
        label: permissionCheckAgain(),
        onClick: availability.onRecheck,
        icon: 'recheck',
      })
    case 'listener_recovering':
      return warn(m.voiceSettingsListenerRecovering(), {
        label: uiRetry(),
        onClick: availability.onRetry,
        icon: 'recheck',
      })
    case 'taken':
      return warn(m.voiceSettingsKeysTaken({ appName, place: availability.holder }))
    case 'ready':
      // Both conditions must hold: a chord contains Fn, and suppression is reported as
      // unavailable. An undefined status therefore shows nothing.
      if (!usesFn || fnSystemSuppression !== 'unavailable') return null
      return warn(m.voiceSettingsFnShared(), { label: m.voiceSettingsOpenKeyboard(), onClick: openKeyboardSettings })
  }
}
