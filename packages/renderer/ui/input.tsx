import { Input as BaseInput } from '@base-ui/react/input'
import { FIELD_LOOK } from './field-look'
import { joinClassNames } from './join-class-names'
import type { PrimitiveProps } from './primitive-props'

const FILE_BUTTON = 'file:inline-flex file:h-6 file:border-0 file:bg-transparent file:text-xs file:font-medium'

export function Input({ className, ...props }: PrimitiveProps<typeof BaseInput>) {
  return (
    <BaseInput
      data-slot="input"
      className={joinClassNames(FIELD_LOOK, FILE_BUTTON, 'h-7 w-full min-w-0 px-2 text-sm md:text-xs', className)}
      {...props}
    />
  )
}
