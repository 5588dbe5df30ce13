import { type ReactNode, useEffect, useState } from 'react'
import { useIsMobile } from '#renderer/foundation/browser/use-is-mobile'
import {
  InterfaceIconChatBubble,
  InterfaceIconChatBubbleFilled,
  InterfaceIconSparkle,
} from '#renderer/icons/interface-icons'
import { noteAskAi } from '#renderer/messages/note-page'
import { sidePanel } from '#renderer/messages/workspace'
import { AI_PANEL_ID, usePanelRegistry, useRegisterWorkspacePanel } from '#renderer/shell/columns/panel-registry'
import { Button } from '#renderer/ui/button'
import { SurfaceHeaderIconButton } from '#renderer/ui/surface-header'

const BREAKPOINTS = { tablet: 768, desktop: 1024, largeDesktop: 1440 }
const LIMITS = { minWidth: 360, maxWidth: 400 }
const TABLET_RATIO = 0.48
const DESKTOP_RATIO = 0.31
const RESIZE_DELAY_MS = 150

function responsivePanelWidth(viewport: number): number {
  const { tablet, desktop, largeDesktop } = BREAKPOINTS
  if (viewport < tablet) return LIMITS.minWidth
  const progress = Math.min(1, Math.max(0, (viewport - desktop) / (largeDesktop - desktop)))
  const width = Math.floor(viewport * (TABLET_RATIO - (TABLET_RATIO - DESKTOP_RATIO) * progress))
  return Math.min(LIMITS.maxWidth, Math.max(LIMITS.minWidth, width))
}

function useResponsivePanelWidth(): number {
  const [width, setWidth] = useState(() => responsivePanelWidth(window.innerWidth))
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    function onResize(): void {
      clearTimeout(timer)
      timer = setTimeout(() => setWidth(responsivePanelWidth(window.innerWidth)), RESIZE_DELAY_MS)
    }
    window.addEventListener('resize', onResize, { passive: true })
    return () => {
      clearTimeout(timer)
      window.removeEventListener('resize', onResize)
    }
  }, [])
  return width
}

/** Registers the note's side panel with the frame, and renders the button that opens it on a narrow window. */
export function NoteSidePanel({ initialOpen, render }: { initialOpen?: boolean; render(): ReactNode }) {
  const width = useResponsivePanelWidth()
  useRegisterWorkspacePanel({ panelId: AI_PANEL_ID, width, ...LIMITS, defaultOpen: false, initialOpen, render })
  const { state, openPanel } = usePanelRegistry()
  if (!useIsMobile() || state.isPanelOpen) return null
  return (
    // On a zoomed page it would lie over the line that is being written. The header has the same button.
    <Button
      aria-label={noteAskAi()}
      className="absolute end-4 bottom-4 size-11 rounded-full shadow-popover pointer-fine:in-[main:has([contenteditable=true]:focus)]:invisible"
      onClick={openPanel}
    >
      <InterfaceIconSparkle className="size-5" />
    </Button>
  )
}

export function RightPanelTrigger({ ariaLabel = sidePanel() }: { ariaLabel?: string }) {
  const { state, togglePanel } = usePanelRegistry()
  return (
    <SurfaceHeaderIconButton
      data-right-panel-trigger=""
      data-tip={ariaLabel}
      aria-label={ariaLabel}
      aria-expanded={state.isPanelOpen}
      disabled={state.panel === null || state.panel.collapsible === false}
      onClick={togglePanel}
    >
      {state.isPanelOpen ? <InterfaceIconChatBubbleFilled /> : <InterfaceIconChatBubble />}
    </SurfaceHeaderIconButton>
  )
}
