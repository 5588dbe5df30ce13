/*
 * Replays the pending mutations over the confirmed cache to get the list that the user sees. A map
 * by target key holds the items, so adding twice changes nothing, and the final sort applies
 * whatever order the replay left. The inputs stay untouched.
 */
import { favoriteTargetKey } from '#shared/backend-api/favorites'
import type { FavoriteItem, PendingFavoriteMutation } from './favorites-document'

const PLACEHOLDER = {
  id: null,
  state: 'unresolved',
  title: null,
  sortOrder: null,
  folderType: null,
  emoji: null,
} as const

/** The user's own order first, then the rest as they were added. */
function compareFavorites(a: FavoriteItem, b: FavoriteItem): number {
  const last = Number.MAX_SAFE_INTEGER
  // Two items without a position differ by 0 here, so `favAt` decides between them.
  return (a.sortOrder ?? last) - (b.sortOrder ?? last) || a.favAt - b.favAt
}

/** The favorites as they will be once the backend has applied the pending mutations, in display order. */
export function projectFavoritesOverlay(
  cache: readonly FavoriteItem[],
  pending: readonly PendingFavoriteMutation[],
  orderInitialized = false,
): FavoriteItem[] {
  const items = new Map<string, FavoriteItem>()
  const addIfAbsent = (item: FavoriteItem) => {
    if (!items.has(favoriteTargetKey(item))) items.set(favoriteTargetKey(item), item)
  }
  cache.toSorted(compareFavorites).forEach(addIfAbsent)
  let isOrdered = orderInitialized || cache.some(({ sortOrder }) => sortOrder !== null)

  for (const { mutation, createdAt } of pending) {
    if (mutation.op === 'set') {
      const { targetType, targetId, fav } = mutation
      if (fav) addIfAbsent({ ...PLACEHOLDER, targetType, targetId, favAt: createdAt })
      else items.delete(favoriteTargetKey(mutation))
      continue
    }
    // Repeats and targets that are no favorites go before positions are given: x, b, b, a without
    // an x becomes b at 0 and a at 1.
    const keys = [...new Set(mutation.items.map(favoriteTargetKey))].filter((key) => items.has(key))
    // An initial order gives way to an order that already exists, whether cached or from an
    // earlier mutation.
    if (mutation.mode === 'initialize' && (isOrdered || keys.length === 0)) continue
    isOrdered = true
    const positions = new Map(keys.map((key, position) => [key, position]))
    // Items that the order does not name lose their old position and move behind the named ones.
    for (const [key, item] of items) items.set(key, { ...item, sortOrder: positions.get(key) ?? null })
  }
  return [...items.values()].sort(compareFavorites)
}
