import { Separator as BaseSeparator } from '@base-ui/react/separator'
import { joinClassNames } from './join-class-names'
import type { PrimitiveProps } from './primitive-props'

export function Separator({ orientation = 'horizontal', className, ...props }: PrimitiveProps<typeof BaseSeparator>) {
  return (
    <BaseSeparator
      data-slot="separator"
      orientation={orientation}
      className={joinClassNames(
        'shrink-0 bg-border data-[orientation=horizontal]:h-px data-[orientation=horizontal]:w-full',
        'data-[orientation=vertical]:w-px data-[orientation=vertical]:self-stretch',
        className,
      )}
      {...props}
    />
  )
}
