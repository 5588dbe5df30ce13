import { Menu } from '@base-ui/react/menu'
import { ControlIconCheck, ControlIconPlus } from '#renderer/icons/control-icons'
import { ringAdd, ringBattery, ringLabel } from '#renderer/messages/ring'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuRadioGroup,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { MENU_ROW } from '#renderer/ui/popup-look'
import type { RingView } from '#shared/ring-domain/ring-snapshot'
import { CHOICE_TRIGGER, ChoiceTriggerLabel } from '../../settings/choice-popover'
import { isRingConnected, ringDisplayName } from '../ring-view'
import { useRingDetails } from './details-model'

interface RingPickerItemProps {
  readonly ring: RingView
  readonly onPick: () => void
}

function RingPickerItem({ ring, onPick }: RingPickerItemProps) {
  const name = ringDisplayName(ring)
  const hasBattery = isRingConnected(ring) && ring.batteryPercent !== null
  return (
    <Menu.RadioItem value={ring.id} label={name} data-ring-id={ring.id} className={MENU_ROW} onClick={onPick}>
      <span className="w-3 shrink-0">
        <Menu.RadioItemIndicator>
          <ControlIconCheck className="size-3 text-foreground!" />
        </Menu.RadioItemIndicator>
      </span>
      <span className="min-w-0">
        <span title={name} className="block truncate">
          {name}
        </span>
        {hasBattery && (
          <span className="block text-xs/4 text-muted-foreground tabular-nums">
            {ringBattery({ percent: String(ring.batteryPercent) })}
          </span>
        )}
      </span>
    </Menu.RadioItem>
  )
}

/** The paired rings; the one in use is marked. */
export function RingPicker() {
  const { state, actions } = useRingDetails()
  const name = ringDisplayName(state.entry)
  return (
    <DropdownMenu open={state.menuOpen} onOpenChange={actions.setMenuOpen}>
      <DropdownMenuTrigger className={`${CHOICE_TRIGGER} w-50`} aria-label={`${ringLabel()}: ${name}`} title={name}>
        <ChoiceTriggerLabel>{name}</ChoiceTriggerLabel>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuRadioGroup value={state.primaryRingId}>
          {state.rings.map((ring) => (
            <RingPickerItem key={ring.id} ring={ring} onPick={() => actions.pickRing(ring)} />
          ))}
        </DropdownMenuRadioGroup>
        <DropdownMenuSeparator />
        <DropdownMenuItem onClick={actions.addRing}>
          <ControlIconPlus className="size-3" />
          {ringAdd()}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
