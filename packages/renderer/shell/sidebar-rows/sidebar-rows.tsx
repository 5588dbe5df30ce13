/*
 * Builds the sidebar's navigation, folder and tag rows on one base row, which is a router link or
 * a plain button depending on `to`. Each kind adds its classes, icon and label and passes the
 * remaining props down, so that handlers and attributes reach the element itself. A tag row is a
 * folder row with a fixed icon. The caller decides which row is highlighted as active or as a drop
 * target.
 */
import { Link } from '@tanstack/react-router'
import type { ComponentType, HTMLAttributes, ReactNode, Ref } from 'react'
import { InterfaceIconTag } from '#renderer/icons/interface-icons'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { RouteSearch } from '../route-targets'
import { ACTIVE_ROW, HIGHLIGHTED_FOLDER_ROW, SIDEBAR_ROW } from './sidebar-look'
import { useIconHoverPlay } from './use-icon-hover-play'

interface RowProps extends HTMLAttributes<HTMLElement> {
  /** With a route the row is a link, without one a button. */
  to?: string
  /**
   * Dropped when there is no `to`, since a button has no address.
   */
  search?: RouteSearch
  /**
   * The intersection lets one ref fit whichever element is drawn.
   */
  ref?: Ref<HTMLAnchorElement & HTMLButtonElement>
}

function Row({ to, search, className, ...props }: RowProps) {
  const look = joinClassNames(SIDEBAR_ROW, className)
  if (to === undefined) return <button type="button" className={look} {...props} />
  // `exact` keeps the link from counting as active on deeper paths, so a link to `/a` is not
  // current on `/a/b`.
  return <Link to={to} search={search} activeOptions={{ exact: true }} draggable={false} className={look} {...props} />
}

interface SidebarNavItemProps extends RowProps {
  Icon: ComponentType<{ className?: string }>
  label: ReactNode
  active?: boolean
  trailing?: ReactNode
  /** The id of the rail item that this row's icon moves to when the navigation collapses. */
  motionId?: string
}

export function SidebarNavItem({ Icon, label, active, trailing, motionId, className, ...props }: SidebarNavItemProps) {
  // The order of the spreads matters: a caller's own `onPointerEnter` or `onPointerLeave` replaces
  // the one that plays the icon.
  return (
    <Row
      aria-current={active ? 'page' : undefined}
      className={joinClassNames(active && ACTIVE_ROW, className)}
      {...useIconHoverPlay()}
      {...props}
    >
      {/* An icon's own title would be read before the label, and shown as an untranslated tooltip. */}
      <span aria-hidden="true" data-sidebar-motion-source={motionId} className="pointer-events-none shrink-0">
        <Icon className="size-4.5" />
      </span>
      <span className="truncate">{label}</span>
      {trailing && <span className="ms-auto flex shrink-0 items-center gap-1.5">{trailing}</span>}
    </Row>
  )
}

interface SidebarTagRowProps extends RowProps {
  label: string
  isActive?: boolean
  isDropTarget?: boolean
}

export interface SidebarFolderRowProps extends SidebarTagRowProps {
  emoji?: string
  /** Shown instead of the emoji. */
  icon?: ReactNode
}

export function SidebarFolderRow(props: SidebarFolderRowProps) {
  const { emoji, icon, label, isActive, isDropTarget, className, ...row } = props
  // A drop target gets the same background as the active row, plus an outline; only the active one
  // turns bold.
  return (
    <Row
      aria-current={isActive ? 'page' : undefined}
      className={joinClassNames(
        'gap-[5px] pl-1',
        (isActive || isDropTarget) && HIGHLIGHTED_FOLDER_ROW,
        isActive && 'font-semibold',
        isDropTarget && 'outline-2',
        className,
      )}
      {...row}
    >
      <span aria-hidden="true" className="grid size-6 shrink-0 place-items-center text-read">
        {icon ?? emoji}
      </span>
      <span className="truncate leading-5.5" title={label}>
        {label}
      </span>
    </Row>
  )
}

export function SidebarTagRow(props: SidebarTagRowProps) {
  // A highlighted row drops the icon's subtler colour.
  const isHighlighted = props.isActive || props.isDropTarget
  const icon = <InterfaceIconTag className={isHighlighted ? undefined : 'text-subtle-foreground'} />
  return <SidebarFolderRow icon={icon} {...props} />
}
