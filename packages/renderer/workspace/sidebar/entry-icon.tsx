import type { FavoriteSidebarEntry } from '#renderer/data/favorites/favorite-entries'
import { FolderIcon } from '#renderer/data/folders/folder-icon'
import { DEFAULT_TOPIC_EMOJI } from '#renderer/data/folders/topic-classification'
import { InterfaceIconChatBubble, InterfaceIconNote, InterfaceIconTag } from '#renderer/icons/interface-icons'

interface EntryIconProps {
  kind: FavoriteSidebarEntry['kind']
  id: string
  emoji?: string | null
}

export function EntryIcon({ kind, id, emoji }: EntryIconProps) {
  switch (kind) {
    case 'note':
      return <InterfaceIconNote className="size-4.5" />
    case 'chat':
      return <InterfaceIconChatBubble className="size-4.5" />
    case 'tag':
      return <InterfaceIconTag />
    case 'folder':
      return <FolderIcon id={id} />
    case 'topic':
      return emoji?.trim() || DEFAULT_TOPIC_EMOJI
  }
}
