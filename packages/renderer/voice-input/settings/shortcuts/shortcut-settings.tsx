/*
 * Composes the shortcut section: a row for each slot, the shared availability notice, the secure
 * input banner and the link that replays the guide. The capture sessions are created here once and
 * handed down, so both rows work through one controller. Availability decides both whether
 * capturing is possible and which shared notice appears.
 */
import { useLocale } from '#renderer/messages/locale'
import {
  voiceSettingsReplay,
  voiceSettingsReplayLength,
  voiceSettingsShortcuts,
} from '#renderer/messages/voice-input-settings'
import { SettingsDivider, SettingsLinkRow } from '#renderer/shell/settings-parts/rows'
import { SettingsSectionBlock } from '#renderer/shell/settings-parts/section-block'
import type { VoiceInputFnSystemSuppressionStatus } from '#shared/voice-input-domain/key-listener-vocabulary'
import type { VoiceInputSettingsSnapshot } from '#shared/voice-input-domain/voice-input-settings'
import type { ShortcutCaptureAvailability } from '../listener-availability'
import { VoiceInputSecureInputBanner } from '../secure-input-banner'
import { ShortcutCaptureFeedbackNotice } from './feedback-notice'
import { toAvailabilityNotice } from './notices'
import { ShortcutRow } from './shortcut-row'
import { useShortcutCaptureSessions } from './use-capture-sessions'

interface VoiceShortcutSettingsProps {
  readonly settings: VoiceInputSettingsSnapshot
  readonly availability: ShortcutCaptureAvailability
  readonly fnSystemSuppression: VoiceInputFnSystemSuppressionStatus | undefined
  readonly secureInput: boolean
  readonly onReplayGuide: () => void
}

export function VoiceShortcutSettings(props: VoiceShortcutSettingsProps) {
  const { settings, availability, fnSystemSuppression, secureInput, onReplayGuide } = props
  // While voice input is off, the whole section is inert as well as dimmed, so neither pointer nor
  // keyboard reaches the controls, the replay link included.
  const { enabled } = settings
  const appName = useLocale().desktopAppNames.displayName
  const sessions = useShortcutCaptureSessions(availability.status === 'ready', settings)
  // The assistant chord may be null; the optional call then gives undefined, which counts as no
  // match. With dictation on Fn and no assistant chord, the result is true.
  const usesFn = [settings.dictationShortcut, settings.assistantShortcut].some((chord) => chord?.keys.includes('fn'))
  const notice = toAvailabilityNotice(availability, usesFn, fnSystemSuppression, appName)
  // The output element stays mounted even when empty, since screen readers can miss a live region
  // that is inserted together with its text. The visible notice is told not to announce, or the
  // message would be read twice.
  return (
    <SettingsSectionBlock
      title={voiceSettingsShortcuts()}
      preserveCase
      inert={!enabled}
      className={enabled ? undefined : 'opacity-45'}
    >
      <ShortcutRow slot="dictation" session={sessions.dictation} availability={availability} />
      <SettingsDivider />
      <ShortcutRow slot="assistant" session={sessions.assistant} availability={availability} />
      <output data-slot="shortcut-availability-live" aria-live="polite" aria-atomic="true" className="sr-only">
        {notice?.message}
      </output>
      {notice && <ShortcutCaptureFeedbackNotice notice={notice} announce={false} />}
      <VoiceInputSecureInputBanner active={enabled && secureInput} className="mb-3" />
      <SettingsDivider />
      <SettingsLinkRow label={voiceSettingsReplay()} value={voiceSettingsReplayLength()} onClick={onReplayGuide} />
    </SettingsSectionBlock>
  )
}
