import { projectHotkeyOverlay } from '#shared/voice-input-domain/hotkey-overlay'
import type { VoiceInputState } from '#shared/voice-input-domain/session-state'
import type { RuntimeVoiceInputSettings } from '#shared/voice-input-domain/voice-input-settings'
import type { HotkeyDesiredState } from '../ports/key-services'
import type { TextObservationConfiguration } from '../ports/text-services'

/** What the key listener should do now. */
export function projectHotkeyDesiredState(
  state: VoiceInputState,
  { dictationShortcut, assistantShortcut }: RuntimeVoiceInputSettings,
  active: boolean,
  permissionAllowed: boolean,
): HotkeyDesiredState {
  return {
    active,
    permissionAllowed,
    slots: { dictationShortcut, assistantShortcut },
    overlay: projectHotkeyOverlay(state, { shortcutEnabled: active && permissionAllowed }),
  }
}

/** What the text helper may watch now. Its lists are copies, since they leave the process. */
export function projectTextObservation(
  settings: RuntimeVoiceInputSettings,
  enabled: boolean,
  ownOverlayWindowIds: readonly number[],
): TextObservationConfiguration {
  const { dictationShortcut, assistantShortcut, compatibleSelectionRead, assistantEnabled } = settings
  return {
    compatibleSelectionRead,
    enabled,
    dictationShortcut: [...dictationShortcut.keys],
    assistantShortcut: assistantShortcut && [...assistantShortcut.keys],
    activationKeys: [...dictationShortcut.keys],
    modeToggleKey: settings.askEntryPointsEnabled ? 'space' : null,
    assistantEnabled,
    ...(ownOverlayWindowIds.length > 0 && { ownOverlayWindowIds }),
  }
}
