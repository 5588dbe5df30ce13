import { useRouter } from '@tanstack/react-router'
import type { ComponentType } from 'react'
import { useIsMacDesktop } from '#renderer/foundation/platform/platform-env'
import { useServiceHas } from '#renderer/foundation/system-config'
import * as icons from '#renderer/icons/destination-icons'
import { InterfaceIconKeyboard } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/sidebar'
import type { BoardsSearch } from '#renderer/notes/boards/boards-search'
import type { SidebarMode } from '#renderer/shell/columns/column-preferences'
import { isPathWithin, type RouteSearch } from '#renderer/shell/route-targets'

export interface SidebarDestination {
  /** Also pairs the sidebar's row with the rail's item. */
  readonly id: string
  readonly label: () => string
  readonly Icon: ComponentType<{ className?: string }>
  readonly to: string
  readonly search?: RouteSearch
  isActive(location: { pathname: string }): boolean
}

type Route = Pick<SidebarDestination, 'to' | 'isActive'>

const within = (to: string): Route => ({ to, isActive: ({ pathname }) => isPathWithin(pathname, to) })
const exactly = (to: string): Route => ({ to, isActive: ({ pathname }) => pathname === to })

export const NOTES_DESTINATION: SidebarDestination = {
  id: 'notes',
  label: m.sidebarNotes,
  Icon: icons.DestinationIconNotes,
  ...within('/boards'),
}

export function notesListTarget(search: BoardsSearch): { to: string; search: RouteSearch } {
  return { to: NOTES_DESTINATION.to, search: { ...search } }
}

export const NEW_CHAT_DESTINATION: SidebarDestination = {
  id: 'new-chat',
  label: m.sidebarNewChat,
  Icon: icons.DestinationIconNewChat,
  search: { focus: 'composer' },
  ...exactly('/ai'),
}

export const VOICE_KEYBOARD_DESTINATION: SidebarDestination = {
  id: 'voice-keyboard',
  label: m.sidebarVoiceKeyboard,
  Icon: InterfaceIconKeyboard,
  ...within('/voice-keyboard'),
}

export const WORKSPACE_DESTINATIONS: readonly SidebarDestination[] = [
  NOTES_DESTINATION,
  { id: 'calendar', label: m.sidebarCalendar, Icon: icons.DestinationIconCalendar, ...within('/calendar') },
  { id: 'published', label: m.sidebarPublished, Icon: icons.DestinationIconPublished, ...within('/published') },
]

export const AI_DESTINATIONS: readonly SidebarDestination[] = [
  NEW_CHAT_DESTINATION,
  { id: 'scheduled', label: m.sidebarScheduled, Icon: icons.DestinationIconScheduled, ...exactly('/ai/scheduled') },
  { id: 'skills', label: m.sidebarSkills, Icon: icons.DestinationIconSkills, ...exactly('/ai/skills') },
  { id: 'connectors', label: m.sidebarConnectors, Icon: icons.DestinationIconConnectors, ...exactly('/ai/connectors') },
]

/** Tells whether the route tree has a page at a path, such as "/boards/$noteId". Nothing links to a missing one. */
function useHasPage(): (path: string) => boolean {
  const { routesByPath } = useRouter()
  return (path) => path in routesByPath
}

/** The destinations of a sidebar mode that this platform and the service have. */
export function useDestinations(mode: SidebarMode): SidebarDestination[] {
  const hasPage = useHasPage()
  const isOffered: Readonly<Record<string, boolean>> = {
    published: useServiceHas('publishing'),
    connectors: useServiceHas('connectors'),
  }
  const library = useIsMacDesktop() ? [...WORKSPACE_DESTINATIONS, VOICE_KEYBOARD_DESTINATION] : WORKSPACE_DESTINATIONS
  return (mode === 'ask' ? AI_DESTINATIONS : library).filter(({ id, to }) => hasPage(to) && isOffered[id] !== false)
}
