import { Progress as BaseProgress } from '@base-ui/react/progress'
import { joinClassNames } from './join-class-names'
import type { PrimitiveProps } from './primitive-props'

/** How far something is, from 0 to 100. */
export function Progress({ className, children, ...props }: PrimitiveProps<typeof BaseProgress.Root>) {
  return (
    <BaseProgress.Root data-slot="progress" className={joinClassNames('w-full', className)} {...props}>
      {children ?? (
        <ProgressTrack>
          <ProgressIndicator />
        </ProgressTrack>
      )}
    </BaseProgress.Root>
  )
}

export function ProgressTrack({ className, ...props }: PrimitiveProps<typeof BaseProgress.Track>) {
  return (
    <BaseProgress.Track
      data-slot="progress-track"
      className={joinClassNames('h-1 w-full overflow-hidden rounded-full bg-foreground/12', className)}
      {...props}
    />
  )
}

export function ProgressIndicator({ className, ...props }: PrimitiveProps<typeof BaseProgress.Indicator>) {
  return (
    <BaseProgress.Indicator
      data-slot="progress-indicator"
      className={joinClassNames(
        'h-full rounded-full bg-primary transition-[width] duration-panel ease-out motion-reduce:transition-none',
        className,
      )}
      {...props}
    />
  )
}
