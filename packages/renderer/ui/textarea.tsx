import { Field } from '@base-ui/react/field'
import type { ComponentProps } from 'react'
import { FIELD_LOOK } from './field-look'
import { joinClassNames } from './join-class-names'

/** A text field that grows with its text. */
export function Textarea({ className, ...props }: ComponentProps<'textarea'>) {
  return (
    <Field.Control
      render={
        <textarea
          data-slot="textarea"
          className={joinClassNames(
            FIELD_LOOK,
            'field-sizing-content min-h-16 w-full resize-none p-2 text-sm/relaxed md:text-xs/relaxed',
            className,
          )}
          {...props}
        />
      }
    />
  )
}
