import { useSortable } from '@dnd-kit/sortable'
import { useState } from 'react'
import type { FavoriteSidebarEntry } from '#renderer/data/favorites/favorite-entries'
import { FavoriteMenuItem } from '#renderer/data/favorites/favorite-menu-item'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { InterfaceIconUpDown } from '#renderer/icons/interface-icons'
import { libraryFavorites, librarySortFavorites } from '#renderer/messages/library'
import { DropdownMenuItem } from '#renderer/ui/dropdown-menu'
import { EntryIcon } from '../entry-icon'
import { routeOfTarget, useIsTargetShown } from '../entry-routes'
import { useLibraryActions } from '../library-actions'
import { LibraryRow } from '../library-row'
import { ROW_TRANSITION, sortableStyle } from '../row-sorting'
import { SidebarSection } from '../sidebar-section'
import { SortableFavorites } from './sortable-favorites'
import { useFavoriteSidebarEntries } from './use-favorite-sidebar-entries'

const FavoritesSortDialog = lazyPiece(async () => (await import('./favorites-sort-dialog')).FavoritesSortDialog)

export function FavoritesSection({ token }: { token: string }) {
  const items = useFavoriteSidebarEntries(token)
  // Undefined until the dialog is first opened, which loads it.
  const [isSorting, setSorting] = useState<boolean>()
  if (items.length === 0) return null

  return (
    <>
      <SortableFavorites items={items}>
        <SidebarSection id="library-favorites" title={libraryFavorites()}>
          {items.map((item) => (
            <FavoriteRow key={item.key} item={item} onSort={() => setSorting(true)} />
          ))}
        </SidebarSection>
      </SortableFavorites>
      {isSorting !== undefined && <FavoritesSortDialog open={isSorting} items={items} onOpenChange={setSorting} />}
    </>
  )
}

function FavoriteRow({
  item: { key, kind, target, title, emoji },
  onSort,
}: {
  item: FavoriteSidebarEntry
  onSort(): void
}) {
  const { open } = useLibraryActions()
  const sortable = useSortable({ id: key, transition: ROW_TRANSITION })
  const menu = (
    <>
      <FavoriteMenuItem Item={DropdownMenuItem} target={target} />
      <DropdownMenuItem onClick={onSort}>
        <InterfaceIconUpDown />
        {librarySortFavorites()}
      </DropdownMenuItem>
    </>
  )
  return (
    <div
      ref={sortable.setNodeRef}
      data-dragged={sortable.isDragging ? '' : undefined}
      style={sortableStyle(sortable)}
      className={sortable.isDragging ? 'relative z-1 rounded-md bg-accent opacity-60' : undefined}
    >
      <LibraryRow
        {...sortable.listeners}
        aria-describedby={sortable.attributes['aria-describedby']}
        label={title}
        icon={<EntryIcon kind={kind} id={target.targetId} emoji={emoji} />}
        isActive={useIsTargetShown(target)}
        menu={menu}
        onClick={() => open(routeOfTarget(target))}
      />
    </div>
  )
}
