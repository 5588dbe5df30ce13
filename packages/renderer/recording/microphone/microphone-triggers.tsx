import { MaterialSymbolIconExpandMore, MaterialSymbolIconMic } from '#renderer/icons/audio-icons'
import { microphoneTitle } from '#renderer/messages/recording-panels'
import { Button } from '#renderer/ui/button'
import { DropdownMenu, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { ToolbarButton } from '../capsule/panel-frame'
import { MICROPHONE_STATE_TEXTS, MicrophoneDeviceMenu, microphoneNameOf } from './microphone-device-menu'
import { isFaultState } from './microphone-rows'
import { useMicrophoneControls } from './use-microphone-controls'

interface MenuState {
  open: boolean
  onOpenChange(open: boolean): void
}

export function MicrophoneToolbarButton({ readOnly }: { readOnly: boolean }) {
  const controls = useMicrophoneControls()
  const disabled = readOnly || !controls.live
  const tip = controls.state === 'listening' ? microphoneTitle() : MICROPHONE_STATE_TEXTS[controls.state]()
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        disabled={disabled}
        data-fault={!disabled && isFaultState(controls.state) ? '' : undefined}
        data-quiet={!disabled && controls.state === 'quiet' ? '' : undefined}
        className="data-fault:text-destructive data-quiet:text-warning"
        render={<ToolbarButton label={microphoneTitle()} tip={tip} />}
      >
        <MaterialSymbolIconMic />
      </DropdownMenuTrigger>
      <MicrophoneDeviceMenu controls={controls} align="end" />
    </DropdownMenu>
  )
}

export function MicrophoneSourceRow(menu: MenuState) {
  const controls = useMicrophoneControls()
  const chosen = controls.rows.find(({ deviceId }) => deviceId === controls.activeDeviceId)
  return (
    <DropdownMenu {...menu}>
      <DropdownMenuTrigger
        aria-label={microphoneTitle()}
        render={<Button variant="outline" size="lg" className="w-full gap-2 border-input text-row font-normal" />}
      >
        <MaterialSymbolIconMic className="text-muted-foreground" />
        <span className="flex-1 truncate text-start">{chosen ? microphoneNameOf(chosen) : microphoneTitle()}</span>
        <MaterialSymbolIconExpandMore className="text-muted-foreground" />
      </DropdownMenuTrigger>
      <MicrophoneDeviceMenu controls={controls} align="start" />
    </DropdownMenu>
  )
}

export function MicrophoneSheetAction({ label, ...menu }: MenuState & { label: string }) {
  const controls = useMicrophoneControls()
  return (
    <DropdownMenu {...menu}>
      <DropdownMenuTrigger data-slot="notice-sheet-action" render={<Button />}>
        {label}
        <MaterialSymbolIconExpandMore data-icon="inline-end" />
      </DropdownMenuTrigger>
      <MicrophoneDeviceMenu controls={controls} align="end" />
    </DropdownMenu>
  )
}
