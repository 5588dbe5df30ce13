/*
 * Gives the trigger and panel of the Base UI collapsible their focus outline and height animation,
 * while the root, which holds the open state for both, is passed on unchanged.
 */
import { Collapsible as BaseCollapsible } from '@base-ui/react/collapsible'
import { joinClassNames } from './join-class-names'
import type { PrimitiveProps } from './primitive-props'

export const Collapsible = BaseCollapsible.Root

export function CollapsibleTrigger({ className, ...props }: PrimitiveProps<typeof BaseCollapsible.Trigger>) {
  return (
    <BaseCollapsible.Trigger
      data-slot="collapsible-trigger"
      className={joinClassNames(
        'rounded-sm outline-ring focus-visible:outline-2 focus-visible:outline-offset-2',
        className,
      )}
      {...props}
    />
  )
}

/**
 * The panel moves between a height of 0 and its measured height in pixels, as a plain transition
 * cannot run to "auto". Hiding the overflow clips the content on the way.
 */
export function CollapsibleContent({ className, ...props }: PrimitiveProps<typeof BaseCollapsible.Panel>) {
  return (
    <BaseCollapsible.Panel
      data-slot="collapsible-content"
      className={joinClassNames(
        'h-(--collapsible-panel-height) overflow-hidden transition-[height] duration-panel ease-panel motion-reduce:transition-none',
        'data-starting-style:h-0 data-ending-style:h-0',
        className,
      )}
      {...props}
    />
  )
}
