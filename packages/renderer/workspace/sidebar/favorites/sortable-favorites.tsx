import { type CollisionDetection, closestCenter, DndContext, type DragEndEvent } from '@dnd-kit/core'
import { arrayMove, SortableContext, verticalListSortingStrategy } from '@dnd-kit/sortable'
import type { ReactNode } from 'react'
import type { FavoriteSidebarEntry } from '#renderer/data/favorites/favorite-entries'
import { favoritesStore } from '#renderer/data/favorites/favorites-store'
import { useRowSorting } from '../row-sorting'

/** How far outside the list a drop still counts. */
const TOLERANCE = 24

const closestWithinList: CollisionDetection = (input) => {
  const pointer = input.pointerCoordinates
  const isInside =
    pointer === null ||
    [...input.droppableRects.values()].some(
      ({ left, right, top, bottom }) =>
        pointer.x > left - TOLERANCE &&
        pointer.x < right + TOLERANCE &&
        pointer.y > top - TOLERANCE &&
        pointer.y < bottom + TOLERANCE,
    )
  return isInside ? closestCenter(input) : []
}

/** Makes the rows inside sortable by their entries' keys, and stores the new order. */
export function SortableFavorites({
  items,
  children,
}: {
  items: readonly FavoriteSidebarEntry[]
  children: ReactNode
}) {
  const sorting = useRowSorting((id) => items.find(({ key }) => key === id)?.title ?? '')

  function onDragEnd({ active, over }: DragEndEvent): void {
    const from = items.findIndex(({ key }) => key === active.id)
    const to = items.findIndex(({ key }) => key === over?.id)
    if (from === -1 || to === -1 || from === to) return
    favoritesStore.reorder(
      arrayMove(
        items.map(({ target }) => target),
        from,
        to,
      ),
    )
  }

  return (
    <DndContext {...sorting} collisionDetection={closestWithinList} onDragEnd={onDragEnd}>
      <SortableContext items={items.map(({ key }) => key)} strategy={verticalListSortingStrategy}>
        {children}
      </SortableContext>
    </DndContext>
  )
}
