import type { ComponentType } from 'react'
import { ControlIconBlock, ControlIconCheckCircle, ControlIconSliders } from '#renderer/icons/control-icons'
import { InterfaceIconChevronDown, InterfaceIconShield } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/connectors'
import { Button } from '#renderer/ui/button'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import type { ToolAccess } from './tool-access'

interface AccessOption {
  readonly value: ToolAccess
  readonly label: () => string
  readonly Icon: ComponentType
  readonly isSelectable: boolean
}

const SOME: AccessOption = {
  value: 'custom',
  label: m.connectorToolsSome,
  Icon: ControlIconSliders,
  isSelectable: false,
}

const OPTIONS: readonly AccessOption[] = [
  { value: 'all', label: m.connectorToolsAll, Icon: ControlIconCheckCircle, isSelectable: true },
  { value: 'none', label: m.connectorToolsNone, Icon: ControlIconBlock, isSelectable: true },
  SOME,
]

interface ToolAccessSelectProps {
  readonly value: ToolAccess
  readonly disabled: boolean
  readonly onSelect: (access: ToolAccess) => void
}

/** Allows or forbids all tools of an app at once. */
export function ToolAccessSelect({ value, disabled, onSelect }: ToolAccessSelectProps) {
  const { label } = OPTIONS.find((option) => option.value === value) ?? SOME
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        disabled={disabled}
        aria-label={`${m.connectorToolAccess()}: ${label()}`}
        render={<Button variant="ghost" className="-me-2" />}
      >
        <InterfaceIconShield />
        {label()}
        <InterfaceIconChevronDown className="size-3" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuRadioGroup value={value} onValueChange={onSelect}>
          {OPTIONS.map((option) => (
            <DropdownMenuRadioItem key={option.value} value={option.value} disabled={!option.isSelectable} closeOnClick>
              <option.Icon />
              {option.label()}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
