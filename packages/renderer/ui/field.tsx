import { Field as BaseField } from '@base-ui/react/field'
import { joinClassNames } from './join-class-names'
import type { PrimitiveProps } from './primitive-props'

/** A control with its label, hint and error; the parts find each other by themselves. */
export function Field({ className, ...props }: PrimitiveProps<typeof BaseField.Root>) {
  return <BaseField.Root data-slot="field" className={joinClassNames('flex flex-col gap-1.5', className)} {...props} />
}

export function FieldLabel({ className, ...props }: PrimitiveProps<typeof BaseField.Label>) {
  return (
    <BaseField.Label data-slot="field-label" className={joinClassNames('text-xs font-medium', className)} {...props} />
  )
}

export function FieldDescription({ className, ...props }: PrimitiveProps<typeof BaseField.Description>) {
  return (
    <BaseField.Description
      data-slot="field-description"
      className={joinClassNames('text-xs text-muted-foreground', className)}
      {...props}
    />
  )
}

/** Shown while the field is invalid; with `match` its caller decides. */
export function FieldError({ className, ...props }: PrimitiveProps<typeof BaseField.Error>) {
  return (
    <BaseField.Error
      data-slot="field-error"
      className={joinClassNames('text-xs text-destructive', className)}
      {...props}
    />
  )
}
