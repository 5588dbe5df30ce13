import type { ReactNode } from 'react'
import { joinClassNames } from './join-class-names'

interface PageEmptyStateProps {
  icon?: ReactNode
  title: ReactNode
  message?: ReactNode
  /** One or two buttons. */
  action?: ReactNode
  className?: string
}

/** Shown where a page has no content: says what will be there, or what went wrong and what to do. */
export function PageEmptyState({ icon, title, message, action, className }: PageEmptyStateProps) {
  return (
    <div
      data-slot="page-empty-state"
      className={joinClassNames(
        'flex min-h-70 flex-col items-center justify-center gap-1.5 p-6 text-center',
        className,
      )}
    >
      {icon && (
        <span
          aria-hidden="true"
          className="mb-2.5 grid size-12 place-items-center rounded-xl bg-card text-muted-foreground shadow-raised [&_svg]:size-5.5"
        >
          {icon}
        </span>
      )}
      <h2 className="font-serif text-lg font-semibold text-balance">{title}</h2>
      {message && <p className="max-w-[48ch] text-row text-balance text-muted-foreground">{message}</p>}
      {action && <div className="mt-3 flex flex-wrap justify-center gap-2">{action}</div>}
    </div>
  )
}
