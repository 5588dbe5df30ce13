import { useState } from 'react'
import { permissionMicrophone } from '#renderer/messages/permission'
import { settingsSaveFailed } from '#renderer/messages/settings'
import { voiceHistoryDeepPolish } from '#renderer/messages/voice-input-history'
import { voiceSettingsPolishDetail, voiceSettingsSoundAndText } from '#renderer/messages/voice-input-settings'
import { SettingsDivider, SettingsRow } from '#renderer/settings/rows'
import { SettingsSectionBlock } from '#renderer/settings/section-block'
import { Switch } from '#renderer/ui/switch'
import type { VoiceInputSettingsSnapshot } from '#shared/voice-input-domain/voice-input-settings'
import { AudioInputDevicePicker } from './microphone/audio-input-device-picker'
import { voiceSettingsStore } from './voice-input-settings'
import { saveVoiceSettings } from './voice-keyboard-actions'

const SWITCH_ID = 'voice-keyboard-polish'
const DESCRIPTION_ID = 'voice-keyboard-polish-description'

export function VoicePolishSettings({ settings }: { settings: VoiceInputSettingsSnapshot }) {
  const [hasFailed, setFailed] = useState(false)

  async function setDeepPolish(isOn: boolean): Promise<void> {
    setFailed(false)
    const { success } = await voiceSettingsStore.update({ dictationPostProcessLevel: isOn ? 2 : 1 })
    setFailed(!success)
  }
  return (
    <SettingsSectionBlock title={voiceSettingsSoundAndText()} preserveCase>
      <SettingsRow
        compact
        label={permissionMicrophone()}
        control={
          <AudioInputDevicePicker
            selectedDeviceName={settings.audioDevice}
            onSelect={(audioDevice) => void saveVoiceSettings({ audioDevice })}
          />
        }
      />
      <SettingsDivider />
      <SettingsRow
        compact
        label={voiceHistoryDeepPolish()}
        htmlFor={SWITCH_ID}
        description={voiceSettingsPolishDetail()}
        descriptionId={DESCRIPTION_ID}
        control={
          <Switch
            id={SWITCH_ID}
            aria-describedby={DESCRIPTION_ID}
            checked={settings.dictationPostProcessLevel === 2}
            onCheckedChange={(isOn) => void setDeepPolish(isOn)}
          />
        }
      />
      {hasFailed && (
        <p role="alert" className="pb-3 text-xs text-destructive">
          {settingsSaveFailed()}
        </p>
      )}
    </SettingsSectionBlock>
  )
}
