import { useQuery } from '@tanstack/react-query'
import { memo } from 'react'
import { FavoriteMenuItem } from '#renderer/data/favorites/favorite-menu-item'
import { noteTagsQuery } from '#renderer/data/notes/note-queries'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { InterfaceIconTrash } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/library'
import { useLocale } from '#renderer/messages/locale'
import { TAG_DROP_PREFIX, useNoteDropTarget } from '#renderer/notes/boards/drag/note-drop-target'
import { SidebarTagRow } from '#renderer/shell/sidebar-rows/sidebar-rows'
import { DropdownMenuItem, DropdownMenuSeparator } from '#renderer/ui/dropdown-menu'
import { routeOfTarget, useIsTargetShown } from './entry-routes'
import { useLibraryActions } from './library-actions'
import { LibraryRow } from './library-row'
import { SidebarDropTarget, SidebarLoadFailure, SidebarSection, SidebarSectionSkeleton } from './sidebar-section'

export function TagsSection({ token }: { token: string }) {
  const { data: tags, isPending, refetch } = useQuery(noteTagsQuery(token))
  if (tags === undefined)
    return isPending ? (
      <SidebarSectionSkeleton />
    ) : (
      <SidebarLoadFailure text={m.libraryTagsFailed()} onRetry={refetch} />
    )
  return (
    <SidebarSection id="library-tags" title={m.libraryTags()}>
      {tags.length === 0 && (
        <SidebarDropTarget label={m.libraryNoTags()} isOver={false} className="min-h-8 justify-items-start ps-1.5" />
      )}
      {tags.map((tag) => (
        <TagRow key={tag} tag={tag} />
      ))}
    </SidebarSection>
  )
}

const TagRow = memo(function TagRow({ tag }: { tag: string }) {
  useLocale()
  const { open, confirmRemoval } = useLibraryActions()
  const target = { targetType: 'tag', targetId: tag } as const
  const menu = (
    <>
      <FavoriteMenuItem Item={DropdownMenuItem} target={target} />
      <DropdownMenuSeparator />
      <DropdownMenuItem onClick={() => confirmRemoval({ tag, trashNotes: false })}>
        <ControlIconClose />
        {m.libraryRemoveTag()}
      </DropdownMenuItem>
      <DropdownMenuItem variant="destructive" onClick={() => confirmRemoval({ tag, trashNotes: true })}>
        <InterfaceIconTrash />
        {m.libraryTrashTagNotes()}
      </DropdownMenuItem>
    </>
  )
  return (
    <LibraryRow
      {...useNoteDropTarget(TAG_DROP_PREFIX + tag)}
      label={tag}
      Row={SidebarTagRow}
      isActive={useIsTargetShown(target)}
      menu={menu}
      onClick={() => open(routeOfTarget(target))}
    />
  )
})
