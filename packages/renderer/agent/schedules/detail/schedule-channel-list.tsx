import type { KeyboardEvent } from 'react'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/schedules'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { MENU_ROW } from '#renderer/ui/popup-look'
import { Tooltip, TooltipContent, TooltipTrigger } from '#renderer/ui/tooltip'
import type { DeliveryOption, DeliveryTarget } from '../delivery-options'

const TOOLTIP_DELAY_MS = 100

interface ScheduleChannelListProps {
  readonly options: readonly DeliveryOption[]
  /** Whether the settings offer any chat app. */
  readonly canConnect: boolean
  onSelect(target: DeliveryTarget): void
}

/** Where a task's results can be sent. */
export function ScheduleChannelList({ options, canConnect, onSelect }: ScheduleChannelListProps) {
  return (
    <>
      <div role="listbox" aria-label={m.scheduleSendTo()} tabIndex={-1} className="outline-none" onKeyDown={moveFocus}>
        {options.map((option) => (
          <ChannelOption key={option.key} option={option} onSelect={onSelect} />
        ))}
      </div>
      {options.length === 1 && canConnect && (
        <p className="px-2 py-1.5 text-xs text-muted-foreground">{m.scheduleNoChannel()}</p>
      )}
    </>
  )
}

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  if (step === undefined) return
  event.preventDefault()
  const options = [...event.currentTarget.querySelectorAll<Element>('[role="option"]:enabled')]
  const index = document.activeElement === null ? -1 : options.indexOf(document.activeElement)
  const next = options.at((index + step) % options.length)
  if (next instanceof HTMLElement) next.focus()
}

function ChannelOption({ option, onSelect }: { option: DeliveryOption; onSelect(target: DeliveryTarget): void }) {
  const { kind, name, iconUrl, isCurrent, target } = option
  const button = (
    <button
      type="button"
      role="option"
      aria-selected={isCurrent}
      aria-description={kind === 'external' ? name : undefined}
      disabled={!isCurrent && target === undefined}
      className={joinClassNames(
        MENU_ROW,
        'w-full text-start hover:bg-accent focus-visible:bg-accent disabled:pointer-events-none disabled:opacity-50',
      )}
      onClick={() => {
        if (!isCurrent && target !== undefined) onSelect(target)
      }}
    >
      <span
        aria-hidden="true"
        className="grid size-5 shrink-0 place-items-center overflow-hidden rounded-sm bg-foreground/6 text-2xs font-semibold"
      >
        {iconUrl ? <img src={iconUrl} alt="" className="size-full object-cover" /> : [...name][0]}
      </span>
      <span className="truncate">{name}</span>
      {isCurrent && <ControlIconCheck className="ms-auto" />}
    </button>
  )
  if (kind === 'app') return button
  return (
    <Tooltip delay={TOOLTIP_DELAY_MS}>
      <TooltipTrigger render={button} />
      <TooltipContent side="left" sideOffset={8}>
        {name}
      </TooltipContent>
    </Tooltip>
  )
}
