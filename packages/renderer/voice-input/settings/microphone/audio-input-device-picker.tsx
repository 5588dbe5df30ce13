import { useState } from 'react'
import { permissionMicrophone } from '#renderer/messages/permission'
import * as m from '#renderer/messages/voice-input-settings'
import { Popover, PopoverContent } from '#renderer/ui/popover'
import { MENU_RULE } from '#renderer/ui/popup-look'
import { Choice, ChoiceTrigger } from '../choice-popover'
import { MicrophoneLevelMeter } from './level-meter'
import { useMicrophonePreview } from './use-microphone-preview'

interface AudioInputDevicePickerProps {
  /** Null stands for the system's default. */
  readonly selectedDeviceName: string | null
  readonly onSelect: (name: string | null) => void
}

function MicrophoneSelector({
  active,
  selectedDeviceName,
  onSelect,
}: AudioInputDevicePickerProps & { active: boolean }) {
  const { names, level, hasFailed } = useMicrophonePreview(active, selectedDeviceName)
  const isMissing = selectedDeviceName !== null && !names?.includes(selectedDeviceName)
  return (
    <>
      {[null, ...(names ?? []), ...(isMissing ? [selectedDeviceName] : [])].map((name) => (
        <Choice
          key={name ?? ''}
          label={name ?? m.voiceSettingsDefaultMicrophone()}
          isSelected={name === selectedDeviceName}
          onSelect={() => onSelect(name)}
        >
          {isMissing && name === selectedDeviceName && names !== null && !hasFailed && (
            <span className="text-xs text-muted-foreground">{m.voiceSettingsNotConnected()}</span>
          )}
        </Choice>
      ))}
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

  function select(name: string | null): void {
    onSelect(name)
    setOpen(false)
  }
  const shown = selectedDeviceName ?? m.voiceSettingsDefaultMicrophone()
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <ChoiceTrigger
        aria-label={`${permissionMicrophone()}: ${shown}`}
        title={selectedDeviceName ?? undefined}
        className="w-60 @max-2xl:w-44"
      >
        {shown}
      </ChoiceTrigger>
      <PopoverContent aria-label={permissionMicrophone()} align="end" sideOffset={6} className="w-60 p-1">
        <MicrophoneSelector active={isOpen} selectedDeviceName={selectedDeviceName} onSelect={select} />
      </PopoverContent>
    </Popover>
  )
}
