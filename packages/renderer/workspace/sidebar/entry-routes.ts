import { useLocation } from '@tanstack/react-router'
import { noteWindowRoute } from '#renderer/shell/content-windows/content-window-store'
import { noteIdFromRoute, type RouteSearch, sessionIdFromRoute, trimmedText } from '#renderer/shell/route-targets'
import { type FavoriteTarget, favoriteTargetKey } from '#shared/backend-api/favorites'
import { NOTES_DESTINATION, notesListTarget } from './destinations'

export function routeOfTarget({ targetType, targetId }: FavoriteTarget): { to: string; search?: RouteSearch } {
  switch (targetType) {
    case 'note':
      return { to: noteWindowRoute(targetId) }
    case 'chat':
      return { to: `/ai/${encodeURIComponent(targetId)}` }
    case 'folder':
      return notesListTarget({ topicId: targetId })
    case 'tag':
      return notesListTarget({ tag: targetId })
  }
}

function shownIdOf(type: FavoriteTarget['targetType'], pathname: string, search: RouteSearch): string | undefined {
  if (type === 'chat') return sessionIdFromRoute(pathname)
  if (type === 'note') return noteIdFromRoute(pathname, search)
  return NOTES_DESTINATION.isActive({ pathname })
    ? trimmedText(type === 'tag' ? search.tag : search.topicId)
    : undefined
}

export function useIsTargetShown(target: FavoriteTarget): boolean {
  return useLocation({
    select({ pathname, search }: { pathname: string; search: RouteSearch }) {
      const targetId = shownIdOf(target.targetType, pathname, search)
      return targetId !== undefined && favoriteTargetKey({ ...target, targetId }) === favoriteTargetKey(target)
    },
  })
}
