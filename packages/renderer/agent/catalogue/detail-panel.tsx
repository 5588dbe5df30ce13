import { type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useRef } from 'react'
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
  const panel = useRef<HTMLElement>(null)

  // The list before it can be long, so the keyboard goes on in the panel, and back where it came from.
  useLayoutEffect(() => {
    const section = panel.current
    const opener = document.activeElement
    section?.focus({ preventScroll: true })
    return () => {
      if (section?.contains(document.activeElement) && opener instanceof HTMLElement && opener.isConnected)
        opener.focus({ preventScroll: true })
    }
  }, [])

  function closeOnEscape(event: KeyboardEvent<HTMLElement>): void {
    // An open menu or popover inside the panel is not part of its element, and closes first.
    const isOwn = event.target instanceof Node && event.currentTarget.contains(event.target)
    if (event.key !== 'Escape' || event.defaultPrevented || !isOwn) return
    event.preventDefault()
    event.stopPropagation()
    onClose()
  }

  return (
    <section
      ref={panel}
      aria-label={label}
      tabIndex={-1}
      className="flex size-full min-h-0 flex-col outline-none"
      onKeyDown={closeOnEscape}
    >
      {children}
    </section>
  )
}

export function DetailPanelBody({ children }: { children: ReactNode }) {
  return (
    <div
      // Otherwise the router would scroll it as far down as the details before.
      data-scroll-restoration-id={useId()}
      className="flex min-h-0 flex-1 flex-col gap-6 overflow-y-auto px-6 pb-8"
    >
      {children}
    </div>
  )
}
