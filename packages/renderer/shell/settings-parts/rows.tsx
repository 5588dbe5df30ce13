/*
 * Draws the rows of the settings pages: a general one with a title, text and a control, a button
 * that leads on or unfolds a region, and the rows for a load that runs or has failed. No row keeps
 * state, so what is expanded or to be retried comes in through props. The link row, its class
 * string and the chevron depend on each other through the `group/row` name and the `aria-expanded`
 * attribute.
 */
import type { ComponentProps, ComponentType, ReactNode } from 'react'
import { InterfaceIconChevronRight } from '#renderer/icons/interface-icons'
import { settingsLoadFailed } from '#renderer/messages/settings'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Skeleton } from '#renderer/ui/skeleton'

interface SettingsRowProps extends ComponentProps<'div'> {
  readonly label: ReactNode
  /** Id of the control that a click on the title operates. */
  readonly htmlFor?: string
  readonly description?: ReactNode
  /**
   * Sits on the description's element, so it points at nothing while no description is drawn.
   */
  readonly descriptionId?: string
  /** Screen readers announce changes of the description. */
  readonly liveDescription?: boolean
  /**
   * A component, not an element, because the row sets the size itself.
   */
  readonly icon?: ComponentType<{ className?: string }>
  readonly control?: ReactNode
  readonly compact?: boolean
}

/**
 * Props that the row does not use itself go to the outer `div`, while `children` land below the
 * line of text and control, inside the same container.
 */
export function SettingsRow(props: SettingsRowProps) {
  const { label, htmlFor, description, descriptionId, liveDescription, icon: Icon, control, ...rest } = props
  // `slot` becomes `data-slot` and is taken out here, so that it does not also reach the `div` as
  // the HTML attribute.
  const { compact, slot, children, ...container } = rest
  // Lets a caller write `condition && text`. An empty string still counts, which keeps the element
  // with its id and live region in the page until there is text.
  const hasDescription = description !== undefined && description !== null && description !== false
  // Beside two lines of text, the icon and the control are centred on the first.
  const side = joinClassNames('flex shrink-0 items-center', hasDescription && 'h-5')
  return (
    <div data-slot={slot} {...container}>
      <div className={joinClassNames('flex min-h-12 items-center', compact ? 'py-2.5' : 'py-3')}>
        <div className={joinClassNames('flex min-w-0 flex-1 gap-3', hasDescription ? 'items-start' : 'items-center')}>
          {Icon && (
            <div className={side}>
              <span className="grid size-7 place-items-center rounded-md bg-foreground/6 text-muted-foreground">
                <Icon className="size-4" />
              </span>
            </div>
          )}
          <div className="min-w-0 flex-1 text-row font-medium wrap-break-word">
            {htmlFor === undefined ? (
              label
            ) : (
              <label htmlFor={htmlFor} className="cursor-pointer">
                {label}
              </label>
            )}
            {hasDescription && (
              <div
                id={descriptionId}
                aria-live={liveDescription ? 'polite' : undefined}
                className="text-xs/4.25 font-normal text-pretty text-muted-foreground"
              >
                {description}
              </div>
            )}
          </div>
          {control && <div className={`${side} gap-2`}>{control}</div>}
        </div>
      </div>
      {children}
    </div>
  )
}

/** Turns down inside a `group/row` button that is expanded. */
export function SettingsChevron() {
  return (
    <InterfaceIconChevronRight className="size-3.5 shrink-0 text-muted-foreground transition-[rotate] duration-150 ease-out group-aria-expanded/row:rotate-90 motion-reduce:transition-none" />
  )
}

/**
 * Without `group/row` the chevron would not turn and the label would not be underlined on hover.
 */
export const SETTINGS_ROW_BUTTON =
  'group/row flex w-full items-center gap-4 rounded-sm text-start outline-ring focus-visible:outline-2'

interface SettingsLinkRowProps {
  readonly label: string
  readonly value?: string
  /**
   * Left out, the button has no `aria-expanded` at all, which suits a row that leads elsewhere;
   * `false` marks a closed region.
   */
  readonly expanded?: boolean
  /** Id of the region that the row opens. */
  readonly controlsId?: string
  readonly className?: string
  readonly onClick: () => void
}

export function SettingsLinkRow({ label, value, expanded, controlsId, className, onClick }: SettingsLinkRowProps) {
  // The value's span is drawn even when empty, because its `flex-1` pushes the chevron to the end.
  return (
    <button
      type="button"
      aria-expanded={expanded}
      aria-controls={controlsId}
      className={joinClassNames(SETTINGS_ROW_BUTTON, 'min-h-10 py-2', className)}
      onClick={onClick}
    >
      <span className="text-row font-medium underline-offset-3 group-hover/row:underline">{label}</span>
      <span className="min-w-0 flex-1 truncate text-xs text-muted-foreground">{value}</span>
      <SettingsChevron />
    </button>
  )
}

export function SettingsDivider() {
  return <div aria-hidden="true" className="h-px bg-border" />
}

export function SettingsLoadErrorRow({ onRetry }: { onRetry: () => void }) {
  return (
    <div className="flex min-h-12 items-center justify-between gap-4 py-2">
      <p className="text-row text-muted-foreground">{settingsLoadFailed()}</p>
      <Button variant="outline" size="sm" onClick={onRetry}>
        {uiRetry()}
      </Button>
    </div>
  )
}

/** The placeholder of a row with a switch. `delay` is in milliseconds. */
export function SettingsSkeletonRow({ delay = 0 }: { delay?: number }) {
  // Staggers the bars: with a `delay` of 100 the title starts after 100 ms, the switch after 140
  // and the description after 180.
  const after = (ms: number) => ({ animationDelay: `${delay + ms}ms` })
  return (
    <div className="flex h-15 items-center justify-between">
      <div className="flex flex-col gap-2">
        <Skeleton className="h-3.5 w-36" style={after(0)} />
        <Skeleton className="h-3 w-60" style={after(80)} />
      </div>
      <Skeleton className="h-4 w-9 rounded-full" style={after(40)} />
    </div>
  )
}
