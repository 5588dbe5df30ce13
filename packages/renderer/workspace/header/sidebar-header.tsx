import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { closeSidebar } from '#renderer/messages/workspace'
import { HeaderIconButton } from '#renderer/shell/header/header-icon-button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { PaletteButton } from './header-tools'
import { WorkspaceBrandButton } from './workspace-brand-button'

interface SidebarHeaderProps {
  onItemClick(): void
  /** Given while the navigation is shown over the content, where it covers the floating controls. */
  onClose?(): void
}

export function SidebarHeader({ onItemClick, onClose }: SidebarHeaderProps) {
  const isDesktop = useIsDesktop()
  if (onClose === undefined) return <div className="my-3 h-6 shrink-0" />

  const buttonSize = isDesktop ? undefined : 'size-10'
  return (
    <div className={joinClassNames('flex h-12 shrink-0 items-center gap-0.5', isDesktop && 'app-drag-region')}>
      <WorkspaceBrandButton className={isDesktop ? undefined : 'ms-1.5 h-10'} onItemClick={onItemClick} />
      <PaletteButton className={joinClassNames('ms-auto', buttonSize)} onOpened={onItemClick} />
      <HeaderIconButton label={closeSidebar()} data-sidebar-close="" className={buttonSize} onClick={onClose}>
        <ControlIconClose />
      </HeaderIconButton>
    </div>
  )
}
