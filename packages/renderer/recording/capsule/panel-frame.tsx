import type { ComponentProps, ReactNode } from 'react'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'

/** The classes of a panel's scrolling part, which the grip resizes. */
export const PANEL_BODY = 'rec-panel-body pane-capsule-body overscroll-contain'

export function PanelToolbar({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div className="rec-panel-tools flex h-11 items-center gap-0.5 ps-4.5 pe-3 pt-2">
      <h2 className="me-auto truncate text-xs font-medium text-muted-foreground">{title}</h2>
      {children}
    </div>
  )
}

type ToolbarButtonProps = ComponentProps<'button'> & { label: string; tip?: string }

export function ToolbarButton({ label, tip = label, className, ...props }: ToolbarButtonProps) {
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={label}
      data-tip={tip}
      className={joinClassNames('[&_svg]:size-4!', className)}
      {...props}
    />
  )
}

export function PanelEmptyText({ children }: { children: ReactNode }) {
  return <p className="px-4 pt-3 pb-6 text-center text-subtle-foreground">{children}</p>
}
