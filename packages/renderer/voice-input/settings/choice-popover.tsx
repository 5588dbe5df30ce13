import type { ComponentProps, ReactNode } from 'react'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { PopoverTrigger } from '#renderer/ui/popover'

/** The look of a button that shows the current choice. */
export const CHOICE_TRIGGER = [
  'group/choice inline-flex h-7 items-center gap-2 rounded-md border border-input bg-card px-2.5 text-start text-row font-normal dark:bg-transparent',
  'outline-ring transition-colors duration-panel focus-visible:outline-2 focus-visible:-outline-offset-1',
  'hover:border-foreground/70 disabled:pointer-events-none disabled:opacity-50 data-popup-open:border-foreground/70',
].join(' ')

export function ChoiceTriggerLabel({ children }: { children: ReactNode }) {
  return (
    <>
      <span className="min-w-0 flex-1 truncate">{children}</span>
      <InterfaceIconChevronDown className="size-3.5 shrink-0 text-muted-foreground transition-[rotate] duration-panel group-data-popup-open/choice:rotate-180 motion-reduce:transition-none" />
    </>
  )
}

/** The button of a popover with choices; it shows the current one. */
export function ChoiceTrigger({ className, children, ...props }: ComponentProps<typeof PopoverTrigger>) {
  return (
    <PopoverTrigger className={joinClassNames(CHOICE_TRIGGER, className)} {...props}>
      <ChoiceTriggerLabel>{children}</ChoiceTriggerLabel>
    </PopoverTrigger>
  )
}

interface ChoiceProps {
  readonly label: string
  readonly isSelected: boolean
  readonly onSelect: () => void
  /** Shown between the label and the check mark. */
  readonly children?: ReactNode
}

export function Choice({ label, isSelected, onSelect, children }: ChoiceProps) {
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      title={label}
      className="flex min-h-7 w-full items-center gap-2 rounded-sm px-2 text-start outline-ring -outline-offset-2 hover:bg-foreground/5 focus-visible:outline-2 aria-pressed:bg-accent"
      onClick={onSelect}
    >
      <span className="min-w-0 flex-1 truncate">{label}</span>
      {children}
      {isSelected && <ControlIconCheck className="size-3.5 shrink-0" />}
    </button>
  )
}
