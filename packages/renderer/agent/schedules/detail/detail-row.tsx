import { motion } from 'motion/react'
import { type ReactNode, useId, useState } from 'react'
import { InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import { scheduleFinished } from '#renderer/messages/schedules'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { Popover, PopoverContent, PopoverTrigger } from '#renderer/ui/popover'

export function ScheduleSectionHeading({ children, action }: { children: ReactNode; action?: ReactNode }) {
  return (
    <div className="mb-2 flex min-h-4 items-center justify-between gap-4 text-xs text-muted-foreground">
      <h3 className="font-medium">{children}</h3>
      {action}
    </div>
  )
}

/** Says why the values beside it cannot be changed. It stands out while the pointer is on one of them. */
export function ScheduleFrozenBadge() {
  return (
    <span className="rounded-full bg-foreground/6 px-2 text-2xs font-medium transition-colors duration-panel group-has-[[data-frozen]:hover]/rows:bg-foreground group-has-[[data-frozen]:hover]/rows:text-background">
      {scheduleFinished()}
    </span>
  )
}

/** The card around rows. */
export const DETAIL_ROWS = 'divide-y divide-border rounded-lg bg-card px-4 text-row shadow-card'

interface ScheduleDetailRowProps {
  readonly label: string
  readonly value: string
  readonly popover?: {
    readonly open: boolean
    readonly content: ReactNode
    readonly className?: string
    readonly disabled?: boolean
    onOpenChange(open: boolean): void
  }
  /** Each new value of it flashes the row once. */
  readonly pulseAt?: number
  readonly frozen?: boolean
  /** Shown below the value. */
  readonly hint?: string | undefined
}

const VALUE = 'relative -me-2 min-w-0 rounded-md px-2 py-1 text-end tabular-nums'

export function ScheduleDetailRow({ label, value, popover, pulseAt, frozen, hint }: ScheduleDetailRowProps) {
  const hintId = useId()
  const described = { 'aria-describedby': hint && hintId }
  return (
    <div className="flex min-h-11 flex-wrap content-center items-center justify-between gap-x-4 py-1">
      <span className="shrink-0 text-muted-foreground">{label}</span>
      {popover === undefined ? (
        <span
          data-frozen={frozen ? '' : undefined}
          className={joinClassNames(VALUE, frozen && 'text-muted-foreground')}
          {...described}
        >
          {value}
        </span>
      ) : (
        <Popover open={popover.open} onOpenChange={(open) => popover.onOpenChange(open)}>
          <PopoverTrigger
            aria-label={`${label}: ${value}`}
            disabled={popover.disabled}
            className={joinClassNames(
              VALUE,
              'flex items-center gap-1.5 outline-ring hover:bg-foreground/6 focus-visible:outline-2 disabled:pointer-events-none disabled:text-muted-foreground aria-expanded:bg-foreground/6 [&:disabled>svg]:invisible',
            )}
            {...described}
          >
            <SavePulse at={pulseAt} />
            {value}
            <InterfaceIconChevronDown className="size-3 shrink-0 text-subtle-foreground" />
          </PopoverTrigger>
          <PopoverContent align="end" sideOffset={8} aria-label={label} className={popover.className}>
            {popover.content}
          </PopoverContent>
        </Popover>
      )}
      {hint !== undefined && (
        <span id={hintId} className="w-full pb-1 text-end text-xs text-muted-foreground">
          {hint}
        </span>
      )}
    </div>
  )
}

function SavePulse({ at }: { at: number | undefined }) {
  const reducedMotion = usePrefersReducedMotion()
  const [seenAt] = useState(at)
  if (at === undefined || at === seenAt || reducedMotion) return null
  return (
    <motion.span
      key={at}
      aria-hidden="true"
      initial={{ opacity: 1 }}
      animate={{ opacity: 0 }}
      transition={{ duration: 0.5 }}
      className="absolute inset-0 rounded-[inherit] bg-brand/20"
    />
  )
}
