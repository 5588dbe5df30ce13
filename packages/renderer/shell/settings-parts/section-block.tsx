/*
 * Lays out a settings section: a body that shows either placeholder bars or its content, and
 * blocks that put a heading over a card. A block compares its title with the one the panel
 * publishes through context, and on a match leaves out its own heading and sends its action to the
 * panel's header through a portal. The block keeps its `aria-label` either way.
 */
import type { ComponentProps, ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Skeleton } from '#renderer/ui/skeleton'
import { useSettingsPanel } from './panel-context'

/** The card that rows sit on. */
export function SettingsCard({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div className={joinClassNames('rounded-lg bg-card px-4 text-card-foreground shadow-card', className)} {...props} />
  )
}

interface SettingsSectionBlockProps {
  readonly title: string
  readonly children: ReactNode
  readonly className?: string
  readonly inert?: boolean
  /** Shown beside the title. */
  readonly action?: ReactNode
  /**
   * Otherwise CSS shows the title in capitals, which hides the casing of a name.
   */
  readonly preserveCase?: boolean
}

/** A titled card of rows. A title that the panel's header already shows is not repeated. */
export function SettingsSectionBlock(props: SettingsSectionBlockProps) {
  const { title, children, className, inert, action, preserveCase = false } = props
  const panel = useSettingsPanel()
  // While the titles match but the header element is still null, the action is drawn nowhere.
  return (
    <section aria-label={title} inert={inert} className={className}>
      {panel.title === title ? (
        panel.headerActions && createPortal(action, panel.headerActions)
      ) : (
        <div className="flex min-h-4 items-center justify-between gap-4 px-4 pb-2 text-xs/4 text-muted-foreground">
          <h2 className={preserveCase ? 'font-medium' : 'text-2xs/4 font-semibold tracking-wider uppercase'}>
            {title}
          </h2>
          {action}
        </div>
      )}
      <SettingsCard>{children}</SettingsCard>
    </section>
  )
}

interface SettingsSectionBodyProps {
  readonly loading: boolean
  readonly children?: ReactNode
  /** Height class of the last placeholder bar. */
  readonly skeletonHeight?: string
}

export function SettingsSectionBody({ loading, children, skeletonHeight = 'h-20' }: SettingsSectionBodyProps) {
  // The children are not mounted while loading, so their state starts afresh after each load.
  if (!loading) return <div className="flex flex-col gap-5">{children}</div>
  return (
    <SettingsCard aria-busy="true" className="flex flex-col gap-3 py-4">
      <Skeleton className="h-4 w-28" />
      <Skeleton className="h-4 w-full" />
      <Skeleton className={`w-3/4 ${skeletonHeight}`} />
    </SettingsCard>
  )
}
