import { Menu } from '@base-ui/react/menu'
import { ControlIconCheck, ControlIconPlus } from '#renderer/icons/control-icons'
import { InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import { ringAdd, ringBattery, ringLabel } from '#renderer/messages/ring'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuRadioGroup,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { FIELD_LOOK } from '#renderer/ui/field-look'
import { MENU_ROW } from '#renderer/ui/popup-look'
import type { RingView } from '#shared/ring-domain/ring-snapshot'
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
      <DropdownMenuTrigger
        className={`${FIELD_LOOK} group/rings flex h-7 w-50 items-center gap-2 px-2 text-start text-row`}
        aria-label={`${ringLabel()}: ${name}`}
        title={name}
      >
        <span className="min-w-0 flex-1 truncate">{name}</span>
        <InterfaceIconChevronDown className="size-3.5 shrink-0 text-muted-foreground transition-[rotate] duration-panel group-data-popup-open/rings:rotate-180 motion-reduce:transition-none" />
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
