import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { InterfaceIconPanelArrowLeft, InterfaceIconPanelArrowRight } from '#renderer/icons/interface-icons'
import { toggleSidebar } from '#renderer/messages/workspace'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { useWorkspaceLayout } from '../columns/workspace-layout'
import { HeaderIconButton } from './header-icon-button'

export const NAVIGATION_ELEMENT_ID = 'workspace-navigation'

const ICON = 'col-start-1 row-start-1 transition-opacity duration-panel'

export function SidebarToggleButton({ className }: { className?: string }) {
  const workspace = useWorkspaceLayout()
  if (!workspace?.navigationEnabled) return null
  const isOpen = workspace.navigationOverlayOpen || workspace.navigationMode === 'expanded'
  return (
    <HeaderIconButton
      label={toggleSidebar()}
      data-sidebar-toggle=""
      aria-expanded={isOpen}
      aria-controls={NAVIGATION_ELEMENT_ID}
      className={className}
      // Who is writing writes on after the click.
      onMouseDown={keepFocus}
      onClick={() => workspace.setNavigationOpen(!isOpen)}
    >
      <InterfaceIconPanelArrowLeft className={joinClassNames(ICON, !isOpen && 'opacity-0')} />
      <InterfaceIconPanelArrowRight className={joinClassNames(ICON, isOpen && 'opacity-0')} />
    </HeaderIconButton>
  )
}
