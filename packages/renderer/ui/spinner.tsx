import type { ComponentProps } from 'react'
import { uiLoading } from '#renderer/messages/ui'
import { joinClassNames } from './join-class-names'

/** A spinner for work that the user started. */
export function Spinner({ className, ...props }: ComponentProps<'svg'>) {
  return (
    <svg
      role="status"
      aria-label={uiLoading()}
      viewBox="0 0 16 16"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      className={joinClassNames('size-4 shrink-0 animate-spin motion-reduce:animate-none', className)}
      {...props}
    >
      <circle cx="8" cy="8" r="6.5" opacity="0.22" />
      <path d="M8 1.5A6.5 6.5 0 0 1 14.5 8" />
    </svg>
  )
}
