import { InterfaceIconPanelArrowRight } from '#renderer/icons/interface-icons'
import { toggleSidebar } from '#renderer/messages/workspace'
import { useSidebar } from '#renderer/shell/frame/sidebar-provider'
import { HeaderIconButton } from '#renderer/shell/header/header-icon-button'
import { NAVIGATION_ELEMENT_ID } from '#renderer/shell/header/sidebar-toggle-button'
import { PaletteButton } from './header-tools'

export function MobileWorkspaceHeader() {
  const sidebar = useSidebar()
  return (
    <header
      inert={sidebar.openMobile}
      className="box-content flex min-h-11 items-center justify-between border-b border-border px-1.5 pt-[env(safe-area-inset-top)]"
    >
      <HeaderIconButton
        label={toggleSidebar()}
        aria-expanded={sidebar.openMobile}
        aria-controls={NAVIGATION_ELEMENT_ID}
        className="size-10"
        onClick={sidebar.toggleSidebar}
      >
        <InterfaceIconPanelArrowRight />
      </HeaderIconButton>
      <PaletteButton className="size-10" />
    </header>
  )
}
