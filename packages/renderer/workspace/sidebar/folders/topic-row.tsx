import type { DraggableSyntheticListeners } from '@dnd-kit/core'
import { useSortable } from '@dnd-kit/sortable'
import { type MouseEvent, memo, useEffect } from 'react'
import { FavoriteMenuItem } from '#renderer/data/favorites/favorite-menu-item'
import { useIsMobile } from '#renderer/foundation/browser/use-is-mobile'
import {
  InterfaceIconPencil,
  InterfaceIconPin,
  InterfaceIconTrash,
  InterfaceIconUnpin,
} from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/library'
import { notePin, noteRename, noteUnpin } from '#renderer/messages/note-actions'
import { TOPIC_DROP_PREFIX, useNoteDropTarget } from '#renderer/notes/boards/drag/note-drop-target'
import { useTopicDialog } from '#renderer/notes/folders/dialog/topic-dialog-provider'
import { SidebarFolderRow } from '#renderer/shell/sidebar-rows/sidebar-rows'
import { DropdownMenuItem, DropdownMenuSeparator } from '#renderer/ui/dropdown-menu'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { Topic } from '#shared/backend-api/topics'
import { EntryIcon } from '../entry-icon'
import { routeOfTarget, useIsTargetShown } from '../entry-routes'
import { useLibraryActions } from '../library-actions'
import { LibraryRow } from '../library-row'
import { ROW_TRANSITION, sortableStyle } from '../row-sorting'

const iconOf = ({ id, type, emoji }: Topic) => (
  <EntryIcon kind={type === 'normal' ? 'folder' : 'topic'} id={id} emoji={emoji} />
)

/** Pinning moves a row to another section, which replaces its element. The new one takes the keyboard's focus over. */
let topicToFocus: string | undefined

/** `takesDrops` is off while a topic of the other type is dragged. */
export function SortableTopicItem({ topic, takesDrops }: { topic: Topic; takesDrops: boolean }) {
  // In the mobile layout a finger on a row scrolls the sidebar.
  const canDrag = !useIsMobile()
  const sortable = useSortable({
    id: topic.id,
    disabled: { draggable: !canDrag, droppable: !takesDrops },
    transition: ROW_TRANSITION,
  })
  const { node } = sortable
  useEffect(() => {
    if (topicToFocus !== topic.id) return
    topicToFocus = undefined
    if (document.activeElement === document.body) node.current?.querySelector('button')?.focus()
  }, [topic.id, node])

  return (
    <div
      ref={sortable.setNodeRef}
      data-topic-id={topic.id}
      data-dragged={sortable.isDragging ? '' : undefined}
      style={sortableStyle(sortable)}
      className={joinClassNames(canDrag && 'touch-none', sortable.isDragging && 'opacity-50')}
    >
      <TopicRow topic={topic} listeners={sortable.listeners} hintId={sortable.attributes['aria-describedby']} />
    </div>
  )
}

export function TopicDragPreview({ topic }: { topic: Topic }) {
  return (
    <div inert className="cursor-grabbing rounded-md bg-popover shadow-popover">
      <SidebarFolderRow label={topic.name} icon={iconOf(topic)} />
    </div>
  )
}

interface TopicRowProps {
  topic: Topic
  listeners: DraggableSyntheticListeners
  hintId: string
}

// Every sortable item re-renders at each step of a drag; its row need not.
const TopicRow = memo(function TopicRow({ topic, listeners, hintId }: TopicRowProps) {
  const { open } = useLibraryActions()
  const target = { targetType: 'folder', targetId: topic.id } as const
  return (
    <LibraryRow
      {...listeners}
      {...useNoteDropTarget(TOPIC_DROP_PREFIX + topic.id)}
      aria-describedby={hintId}
      label={topic.name}
      icon={iconOf(topic)}
      isActive={useIsTargetShown(target)}
      menu={<TopicMenu topic={topic} />}
      onClick={() => open(routeOfTarget(target))}
    />
  )
})

function TopicMenu({ topic }: { topic: Topic }) {
  const { togglePin, confirmRemoval } = useLibraryActions()
  const { openEditDialog } = useTopicDialog()
  const isFolder = topic.type === 'normal'

  function onPin({ detail: clickCount }: MouseEvent): void {
    topicToFocus = clickCount === 0 ? topic.id : undefined
    void togglePin(topic)
  }

  return (
    <>
      <DropdownMenuItem onClick={() => openEditDialog(topic)}>
        <InterfaceIconPencil />
        {isFolder ? noteRename() : m.libraryEdit()}
      </DropdownMenuItem>
      <DropdownMenuItem onClick={onPin}>
        {topic.isPinned ? <InterfaceIconUnpin /> : <InterfaceIconPin />}
        {topic.isPinned ? noteUnpin() : notePin()}
      </DropdownMenuItem>
      <FavoriteMenuItem Item={DropdownMenuItem} target={{ targetType: 'folder', targetId: topic.id }} />
      <DropdownMenuSeparator />
      <DropdownMenuItem variant="destructive" onClick={() => confirmRemoval({ topic })}>
        <InterfaceIconTrash />
        {isFolder ? m.libraryDeleteFolder() : m.libraryDeleteTopic()}
      </DropdownMenuItem>
    </>
  )
}
