import { uiRetry } from '#renderer/messages/ui'
import * as m from '#renderer/messages/voice-input-settings'
import { usePermissionReading } from '#renderer/permission/permission-client'
import { useSettingsDialog } from '#renderer/shell/settings-opener'
import { ShortcutCaptureFeedbackNotice } from '../settings/shortcuts/feedback-notice'
import type { ShortcutNotice } from '../settings/shortcuts/notices'
import { useVoiceInputSettings } from '../settings/voice-input-settings'
import { openVoiceGuide, startVoiceKeyboard } from '../settings/voice-keyboard-actions'
import { useVoiceInputListenerDiagnostics } from '../snapshot/listener-diagnostics'

function useKeysNotice(): Omit<ShortcutNotice, 'tone'> | null {
  const { enabled } = useVoiceInputSettings()
  const { runtimeFailure } = useVoiceInputListenerDiagnostics()
  const accessibility = usePermissionReading('accessibility')
  const { openDialog } = useSettingsDialog()
  if (!enabled) {
    const action = { label: m.voiceSettingsOpen(), onClick: () => openDialog('voice-keyboard') }
    return { message: m.voiceSettingsOff(), action }
  }
  if (accessibility === 'denied') {
    return {
      message: m.voiceSettingsNeedsAccessibility(),
      action: { label: m.voiceSettingsSetUp(), onClick: openVoiceGuide },
    }
  }
  if (runtimeFailure === null) return null
  return { message: m.voiceSettingsStopped(), action: { label: uiRetry(), onClick: () => void startVoiceKeyboard() } }
}

/** Says why the keys above it do nothing. */
export function KeysNotice() {
  const notice = useKeysNotice()
  return (
    notice && (
      <div className="mt-1 px-4">
        <ShortcutCaptureFeedbackNotice notice={{ ...notice, tone: 'warning' }} />
      </div>
    )
  )
}
