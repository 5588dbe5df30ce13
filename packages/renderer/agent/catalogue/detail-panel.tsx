import type { KeyboardEvent, ReactNode } from 'react'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { SurfaceHeader, SurfaceHeaderActions, SurfaceHeaderCloseButton } from '#renderer/ui/surface-header'

interface DetailPanelProps {
  /** Names the panel for screen readers. */
  readonly label: string
  readonly actions?: ReactNode
  readonly children: ReactNode
  onClose(): void
}

/** The side panel with the details of what is selected in a list. */
export function DetailPanel({ label, actions, children, onClose }: DetailPanelProps) {
  return (
    <DetailPanelFrame label={label} onClose={onClose}>
      <SurfaceHeader>
        <WorkspaceHeaderSpace />
        <SurfaceHeaderActions>
          {actions}
          <SurfaceHeaderCloseButton onClick={onClose} />
        </SurfaceHeaderActions>
      </SurfaceHeader>
      <DetailPanelBody>{children}</DetailPanelBody>
    </DetailPanelFrame>
  )
}

export function DetailPanelFrame({
  label,
  children,
  onClose,
}: Pick<DetailPanelProps, 'label' | 'children' | 'onClose'>) {
  function closeOnEscape(event: KeyboardEvent<HTMLElement>): void {
    // An open menu or popover inside the panel is not part of its element, and closes first.
    const isOwn = event.target instanceof Node && event.currentTarget.contains(event.target)
    if (event.key !== 'Escape' || event.defaultPrevented || event.nativeEvent.isComposing || !isOwn) return
    event.preventDefault()
    event.stopPropagation()
    onClose()
  }

  return (
    <section aria-label={label} className="flex size-full min-h-0 flex-col" onKeyDown={closeOnEscape}>
      {children}
    </section>
  )
}

export function DetailPanelBody({ children }: { children: ReactNode }) {
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-6 overflow-y-auto px-6 pb-8 [scrollbar-width:thin]">
      {children}
    </div>
  )
}
