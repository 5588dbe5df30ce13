import { useState } from 'react'
import { permissionMicrophone } from '#renderer/messages/permission'
import * as m from '#renderer/messages/voice-input-settings'
import { MENU_RULE } from '#renderer/ui/popup-look'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#renderer/ui/select'
import { MicrophoneLevelMeter } from './level-meter'
import { useMicrophonePreview } from './use-microphone-preview'

interface AudioInputDevicePickerProps {
  /** Null stands for the system's default. */
  readonly selectedDeviceName: string | null
  readonly onSelect: (name: string | null) => void
}

function MicrophoneState({ hasFailed, level }: { readonly hasFailed: boolean; readonly level: number }) {
  return (
    <>
      <div className={MENU_RULE} />
      {hasFailed ? (
        <p role="alert" className="px-2 py-1 text-xs text-warning">
          {m.voiceSettingsMicrophoneClosed()}
        </p>
      ) : (
        <div className="flex h-7 items-center justify-between px-2 text-xs text-muted-foreground">
          <span aria-hidden="true">{m.voiceSettingsInputLevel()}</span>
          <MicrophoneLevelMeter level={level} />
        </div>
      )}
    </>
  )
}

export function AudioInputDevicePicker({ selectedDeviceName, onSelect }: AudioInputDevicePickerProps) {
  const [isOpen, setOpen] = useState(false)
  const { names, level, hasFailed } = useMicrophonePreview(isOpen, selectedDeviceName)
  const isMissing = selectedDeviceName !== null && !names?.includes(selectedDeviceName)
  const items = [
    { value: '', label: m.voiceSettingsDefaultMicrophone() },
    ...[...(names ?? []), ...(isMissing ? [selectedDeviceName] : [])].map((name) => ({ value: name, label: name })),
  ]
  return (
    <Select
      items={items}
      value={selectedDeviceName ?? ''}
      onValueChange={(name) => onSelect(name || null)}
      onOpenChange={setOpen}
    >
      <SelectTrigger
        aria-label={permissionMicrophone()}
        title={selectedDeviceName ?? undefined}
        className="w-60 text-row @max-2xl:w-44"
      >
        <SelectValue />
      </SelectTrigger>
      <SelectContent align="end" footer={<MicrophoneState {...{ hasFailed, level }} />}>
        {items.map(({ value, label }) => (
          <SelectItem key={value} value={value}>
            {label}
            {isMissing && value === selectedDeviceName && names !== null && !hasFailed && (
              <span className="ms-2 text-xs text-muted-foreground">{m.voiceSettingsNotConnected()}</span>
            )}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}
