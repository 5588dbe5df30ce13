import { useDndMonitor } from '@dnd-kit/core'
import { useSortable } from '@dnd-kit/sortable'
import { useState } from 'react'
import type { FavoriteSidebarEntry } from '#renderer/data/favorites/favorite-entries'
import { InterfaceIconGrip } from '#renderer/icons/interface-icons'
import { librarySortFavorites } from '#renderer/messages/library'
import { FOCUS_RING } from '#renderer/shell/sidebar-rows/sidebar-look'
import { Dialog, DialogContent, DialogTitle } from '#renderer/ui/dialog'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { EntryIcon } from '../entry-icon'
import { ROW_TRANSITION, sortableStyle } from '../row-sorting'
import { SortableFavorites } from './sortable-favorites'

interface FavoritesSortDialogProps {
  open: boolean
  items: readonly FavoriteSidebarEntry[]
  onOpenChange(open: boolean): void
}

export function FavoritesSortDialog({ open, items, onOpenChange }: FavoritesSortDialogProps) {
  const focusReturn = useFocusReturn()
  const [isDragging, setDragging] = useState(false)
  return (
    <Dialog
      open={open}
      onOpenChange={(isOpen, details) => {
        if (!isDragging) return onOpenChange(isOpen)
        // During a drag Escape only cancels the drag.
        details.cancel()
        details.allowPropagation()
      }}
    >
      <DialogContent
        {...focusReturn}
        // The dialog keeps arrow keys to itself, but a keyboard drag listens for them on the document.
        onKeyDown={(event) => event.preventBaseUIHandler()}
      >
        <DialogTitle>{librarySortFavorites()}</DialogTitle>
        <SortableFavorites items={items}>
          <FavoriteSortList items={items} onDraggingChange={setDragging} />
        </SortableFavorites>
      </DialogContent>
    </Dialog>
  )
}

function FavoriteSortList(props: {
  items: readonly FavoriteSidebarEntry[]
  onDraggingChange(isDragging: boolean): void
}) {
  const { items, onDraggingChange } = props
  const onDragEnd = () => onDraggingChange(false)
  useDndMonitor({ onDragStart: () => onDraggingChange(true), onDragEnd, onDragCancel: onDragEnd })
  return (
    <div className="-mx-2 max-h-[60vh] overflow-y-auto">
      {items.map((item) => (
        <FavoriteSortRow key={item.key} item={item} />
      ))}
    </div>
  )
}

function FavoriteSortRow({ item: { key, kind, target, title, emoji } }: { item: FavoriteSidebarEntry }) {
  const sortable = useSortable({ id: key, transition: ROW_TRANSITION })
  return (
    <button
      ref={sortable.setNodeRef}
      type="button"
      {...sortable.listeners}
      aria-describedby={sortable.attributes['aria-describedby']}
      style={sortableStyle(sortable)}
      className={joinClassNames(
        'flex h-9 w-full cursor-grab touch-none items-center gap-1.5 rounded-md px-2 text-start text-row active:cursor-grabbing',
        FOCUS_RING,
        sortable.isDragging && 'relative z-1 bg-accent opacity-60',
      )}
    >
      <span aria-hidden="true" className="grid size-6 shrink-0 place-items-center text-muted-foreground">
        <EntryIcon kind={kind} id={target.targetId} emoji={emoji} />
      </span>
      <span className="flex-1 truncate" title={title}>
        {title}
      </span>
      <InterfaceIconGrip className="shrink-0 text-subtle-foreground" />
    </button>
  )
}
