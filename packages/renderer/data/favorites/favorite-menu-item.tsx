/*
 * Renders a menu entry that toggles one favorite. `useIsFavorite` gives the current membership,
 * which picks the label, and a click asks the store for the opposite of the value last rendered;
 * the caller's `Item` supplies the look and the click handling.
 */
import type { ComponentType, ReactNode } from 'react'
import { InterfaceIconBookmarkStar } from '#renderer/icons/interface-icons'
import { libraryAddFavorite, libraryRemoveFavorite } from '#renderer/messages/library'
import type { FavoriteTarget } from '#shared/backend-api/favorites'
import { favoritesStore, useIsFavorite } from './favorites-store'

interface FavoriteMenuItemProps {
  /** The item of the menu that this one stands in. */
  Item: ComponentType<{ onClick(): void; children: ReactNode }>
  target: FavoriteTarget
}

export function FavoriteMenuItem({ Item, target }: FavoriteMenuItemProps) {
  const isFavorite = useIsFavorite(target)
  return (
    <Item onClick={() => favoritesStore.setFavorite(target, !isFavorite)}>
      <InterfaceIconBookmarkStar />
      {isFavorite ? libraryRemoveFavorite() : libraryAddFavorite()}
    </Item>
  )
}
