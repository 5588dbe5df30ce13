import { useRouter } from '@tanstack/react-router'
import { useIsMobile } from '#renderer/foundation/browser/use-is-mobile'
import { boardsViewMode } from '#renderer/notes/boards/boards-preferences'
import { exitMultiSelect } from '#renderer/notes/boards/multi-select'
import { useWorkspaceLayout } from '#renderer/shell/columns/workspace-layout'
import { scrollMainListToTop } from '#renderer/shell/history/section-navigation'
import { usePageStack } from '#renderer/shell/page-stack'
import { isFlagSet, noteIdFromRoute, type RouteSearch, trimmedText } from '#renderer/shell/route-targets'
import { NOTES_DESTINATION, notesListTarget } from './destinations'

export function hasNotesFilter({ topicId, tag, deleted, unfiled, archived }: RouteSearch): boolean {
  return [topicId, tag].some(trimmedText) || [deleted, unfiled, archived].some(isFlagSet)
}

/**
 * Shows all notes, and beside them the note whose page was open. Where they are already shown, it refreshes the list and
 * scrolls it to the top.
 */
export function useNotesDestinationClick(after?: () => void): () => void {
  const router = useRouter()
  const workspace = useWorkspaceLayout()
  const pageStack = usePageStack()
  const isNarrow = useIsMobile()

  return () => {
    const { pathname, search } = router.state.location
    workspace?.evictColumnPreview()
    exitMultiSelect()
    if (pathname === NOTES_DESTINATION.to && !hasNotesFilter(search)) {
      pageStack.pop()
      void router.options.context.queryClient.invalidateQueries({ queryKey: ['note', 'list'] })
      scrollMainListToTop()
    } else {
      const { draft, deleted, archived } = search as RouteSearch
      const isListed = pathname !== NOTES_DESTINATION.to && ![draft, deleted, archived].some(isFlagSet)
      const isSplit = boardsViewMode.get() === 'split' && !isNarrow
      // The change of route closes the page's layers.
      void router.navigate(notesListTarget(isListed && isSplit ? { selected: noteIdFromRoute(pathname, search) } : {}))
    }
    after?.()
  }
}
