/*
 * Shows the microphone picker and two switches for the voice keyboard's sound and text settings.
 * The displayed values come from the settings prop, so this component keeps no copy of them.
 * Switch changes go through the local save function, which drives the alert at the bottom, while
 * the microphone choice goes through saveVoiceSettings and leaves that alert alone.
 */
import { useState } from 'react'
import { permissionMicrophone } from '#renderer/messages/permission'
import { settingsSaveFailed } from '#renderer/messages/settings'
import { voiceHistoryDeepPolish } from '#renderer/messages/voice-input-history'
import {
  voiceSettingsCopySelection,
  voiceSettingsCopySelectionDetail,
  voiceSettingsPolishDetail,
  voiceSettingsSoundAndText,
} from '#renderer/messages/voice-input-settings'
import { SettingsDivider, SettingsRow } from '#renderer/shell/settings-parts/rows'
import { SettingsSectionBlock } from '#renderer/shell/settings-parts/section-block'
import { Switch } from '#renderer/ui/switch'
import type { VoiceInputSettingsPatch } from '#shared/ipc/voice-input'
import {
  isCompatibleSelectionReadEnabled,
  type VoiceInputSettingsSnapshot,
} from '#shared/voice-input-domain/voice-input-settings'
import { AudioInputDevicePicker } from './microphone/audio-input-device-picker'
import { voiceSettingsStore } from './voice-input-settings'
import { saveVoiceSettings } from './voice-keyboard-actions'

interface SwitchRowProps {
  readonly id: string
  readonly label: string
  readonly description: string
  /**
   * Passed down from the settings; the row has no state to fall back on.
   */
  readonly checked: boolean
  readonly onChange: (isOn: boolean) => void
}

function SwitchRow({ id, label, description, checked, onChange }: SwitchRowProps) {
  // Derived from the row's id, for example "voice-keyboard-polish-description", so the id has to
  // be unique on the page.
  const descriptionId = `${id}-description`
  return (
    <SettingsRow
      compact
      label={label}
      htmlFor={id}
      description={description}
      descriptionId={descriptionId}
      control={<Switch id={id} aria-describedby={descriptionId} checked={checked} onCheckedChange={onChange} />}
    />
  )
}

/**
 * The polish switch stands for a level: on writes 2, off writes 1. Only 2 is shown as on, so a
 * stored level other than 2 appears as off.
 */
export function VoicePolishSettings({ settings }: { settings: VoiceInputSettingsSnapshot }) {
  // Shared by both switches, so the alert tells that a save failed but not which one.
  const [hasFailed, setFailed] = useState(false)

  async function save(patch: VoiceInputSettingsPatch): Promise<void> {
    // Clearing first takes the old alert out of the page while the new attempt runs. A second
    // failure then inserts it anew, which lets role="alert" announce it again.
    setFailed(false)
    const { success } = await voiceSettingsStore.update(patch)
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
      <SwitchRow
        id="voice-keyboard-polish"
        label={voiceHistoryDeepPolish()}
        description={voiceSettingsPolishDetail()}
        checked={settings.dictationPostProcessLevel === 2}
        onChange={(isOn) => void save({ dictationPostProcessLevel: isOn ? 2 : 1 })}
      />
      <SettingsDivider />
      <SwitchRow
        id="voice-keyboard-copy-selection"
        label={voiceSettingsCopySelection()}
        description={voiceSettingsCopySelectionDetail()}
        checked={isCompatibleSelectionReadEnabled(settings)}
        onChange={(compatibleSelectionRead) => void save({ compatibleSelectionRead })}
      />
      {hasFailed && (
        <p role="alert" className="pb-3 text-xs text-destructive">
          {settingsSaveFailed()}
        </p>
      )}
    </SettingsSectionBlock>
  )
}
