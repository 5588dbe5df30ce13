import type { ComponentProps, ReactNode } from 'react'

export function ActionPill({ icon, label, ...props }: ComponentProps<'button'> & { icon: ReactNode; label: string }) {
  return (
    <button
      type="button"
      data-slot="action-pill"
      className="flex h-8 shrink-0 items-center gap-1.5 rounded-[8px] border border-border bg-card ps-2 pe-2.5 text-sm font-medium outline-ring -outline-offset-2 transition-[background-color,scale] hover:bg-muted focus-visible:outline-2 motion-safe:active:scale-96 disabled:cursor-not-allowed disabled:opacity-50"
      {...props}
    >
      <span
        aria-hidden="true"
        data-slot="action-pill-icon"
        className="grid size-4.5 place-items-center [&_svg]:max-h-4.5 [&_svg]:max-w-4.5"
      >
        {icon}
      </span>
      <span data-slot="action-pill-label" className="truncate">
        {label}
      </span>
    </button>
  )
}

interface FileCardShellProps {
  readonly glyph: ReactNode
  readonly label: string
  readonly subtitle?: string
  readonly actions?: ReactNode
  readonly children?: ReactNode
}

/** The frame of a card for something that the agent made. */
export function FileCardShell({ glyph, label, subtitle, actions, children }: FileCardShellProps) {
  return (
    <section aria-label={label} className="flex flex-col gap-3 rounded-2xl bg-card p-4 shadow-card">
      <div className="flex items-center gap-3">
        {glyph}
        <div className="min-w-0 flex-1">
          <p title={label} className="truncate text-read/5 font-medium">
            {label}
          </p>
          {subtitle && <p className="text-xs text-muted-foreground">{subtitle}</p>}
        </div>
        {actions}
      </div>
      {children}
    </section>
  )
}
