import type { ComponentType, ReactNode } from 'react'
import { InterfaceIconOpenExternal } from '#renderer/icons/interface-icons'
import { contentOpenInWindow } from '#renderer/messages/content-windows'
import type { ContentWindowTarget } from '#shared/ipc/content-windows'
import { isContentWindowSupported, openContentWindow } from './content-window-store'

interface OpenInWindowMenuItemProps {
  /** The item of the menu that this one stands in. */
  Item: ComponentType<{ className?: string; onClick(): void; children: ReactNode }>
  target: ContentWindowTarget
  className?: string
  iconClassName?: string
}

export function OpenInWindowMenuItem({ Item, target, className, iconClassName }: OpenInWindowMenuItemProps) {
  if (!isContentWindowSupported()) return null
  return (
    <Item className={className} onClick={() => void openContentWindow(target)}>
      <InterfaceIconOpenExternal className={iconClassName} />
      {contentOpenInWindow()}
    </Item>
  )
}
