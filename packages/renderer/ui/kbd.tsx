import type { ComponentProps } from 'react'
import { joinClassNames } from './join-class-names'

/** The cap of a key. On the inverted ground of a tooltip it takes the tooltip's colours. */
export function Kbd({ className, ...props }: ComponentProps<'kbd'>) {
  return (
    <kbd
      data-slot="kbd"
      className={joinClassNames(
        'pointer-events-none inline-flex h-5 min-w-5 items-center justify-center gap-1 rounded-xs bg-foreground/6 px-1.25',
        'font-sans text-2xs font-medium text-muted-foreground select-none',
        "[&_svg:not([class*='size-'])]:size-3",
        'in-data-[slot=tooltip-content]:bg-background/20 in-data-[slot=tooltip-content]:text-background',
        className,
      )}
      {...props}
    />
  )
}
