import type { ComponentProps } from 'react'
import { joinClassNames } from './join-class-names'

/** Shows a feature's stage beside its name: "Alpha", "Beta". */
export function StageBadge({ className, ...props }: ComponentProps<'span'>) {
  return (
    <span
      className={joinClassNames(
        'inline-flex shrink-0 rounded-full bg-brand-green/10 px-[7px] py-px text-2xs font-semibold tracking-[0.02em] text-brand-green',
        className,
      )}
      {...props}
    />
  )
}
