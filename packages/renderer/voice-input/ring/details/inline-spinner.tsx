import type { ComponentProps } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Spinner } from '#renderer/ui/spinner'

/** Stands before a label that says what is going on. */
export function RingInlineSpinner({ className, ...props }: ComponentProps<'span'>) {
  return (
    <span
      aria-hidden="true"
      data-icon="inline-start"
      className={joinClassNames('inline-flex shrink-0', className)}
      {...props}
    >
      <Spinner className="size-3.5" />
    </span>
  )
}
