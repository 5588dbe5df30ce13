import type { BoardsViewMode } from '#renderer/notes/boards/boards-preferences'
import { isFlagSet, noteIdFromRoute, type RouteSearch } from '#renderer/shell/route-targets'

export type SelectionCarry = { kind: 'carry'; noteId: string; deleted: boolean } | { kind: 'clearSelected' | 'none' }

/** What happens to the open note when the view mode changes: only the split view shows a note beside the list. */
export function resolveSelectionCarry(mode: BoardsViewMode, pathname: string, search: RouteSearch): SelectionCarry {
  const noteId = noteIdFromRoute(pathname, search)
  if (noteId === undefined) return { kind: 'none' }
  if (pathname === '/boards') return { kind: mode === 'split' ? 'none' : 'clearSelected' }
  // A draft is not in the list yet.
  if (mode !== 'split' || isFlagSet(search.draft)) return { kind: 'none' }
  return { kind: 'carry', noteId, deleted: isFlagSet(search.deleted) }
}
