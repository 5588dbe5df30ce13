import type { ReactNode } from 'react'
import {
  InterfaceIconBookmarkStar,
  InterfaceIconPencil,
  InterfaceIconPin,
  InterfaceIconTrash,
  InterfaceIconUnpin,
} from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/chat-sessions'
import { OpenInWindowMenuItem } from '#renderer/shell/content-windows/open-in-window-menu-item'
import { DropdownMenuItem, type MenuItemProps } from '#renderer/ui/dropdown-menu'
import type { SessionSummary } from './session-list-query'

export type SessionIdentity = Pick<SessionSummary, 'id' | 'title' | 'isPinned'>

interface SessionActionMenuItemsProps {
  readonly session: SessionIdentity
  readonly isFavorite: boolean
  readonly offerWindow?: boolean
  readonly areSessionActionsDisabled: boolean
  /** The item of the menu that hosts these. */
  readonly Item?: (props: MenuItemProps) => ReactNode
  readonly onPinSession: (session: SessionIdentity) => void
  readonly onToggleFavorite: (session: SessionIdentity) => void
  readonly onStartRename: () => void
  readonly onDeleteSession: (session: SessionIdentity) => void
}

const ICON = 'size-4.5'

export function SessionActionMenuItems({
  session,
  Item = DropdownMenuItem,
  areSessionActionsDisabled: disabled,
  ...props
}: SessionActionMenuItemsProps) {
  const PinIcon = session.isPinned ? InterfaceIconUnpin : InterfaceIconPin
  return (
    <>
      {props.offerWindow && (
        <OpenInWindowMenuItem Item={Item} target={{ kind: 'chat', id: session.id }} iconClassName={ICON} />
      )}
      <Item disabled={disabled} onClick={() => props.onPinSession(session)}>
        <PinIcon className={ICON} />
        {session.isPinned ? m.chatUnpin() : m.chatPin()}
      </Item>
      <Item disabled={disabled} onClick={() => props.onToggleFavorite(session)}>
        <InterfaceIconBookmarkStar className={ICON} />
        {props.isFavorite ? m.chatUnfavorite() : m.chatFavorite()}
      </Item>
      <Item onClick={() => props.onStartRename()}>
        <InterfaceIconPencil className={ICON} />
        {m.chatRename()}
      </Item>
      <Item variant="destructive" disabled={disabled} onClick={() => props.onDeleteSession(session)}>
        <InterfaceIconTrash className={ICON} />
        {m.chatDelete()}
      </Item>
    </>
  )
}
