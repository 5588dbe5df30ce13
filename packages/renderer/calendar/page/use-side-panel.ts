import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'
import { useWorkspaceLayout } from '#renderer/shell/columns/workspace-layout'
import { sidePanelSetting } from '../calendar-preferences'

/** On a phone the panel covers the grid, so it is closed until it is asked for, and that is not remembered. */
const phonePanel = createExternalStore(false)

/** Makes room for what appears on the grid. */
export function uncoverGrid(): void {
  phonePanel.set(false)
}

export function useSidePanel(): { readonly isOpen: boolean; toggle(): void } {
  const panel = useWorkspaceLayout()?.isMobile ? phonePanel : sidePanelSetting
  const isOpen = useStore(panel)
  return { isOpen, toggle: () => panel.set(!isOpen) }
}
