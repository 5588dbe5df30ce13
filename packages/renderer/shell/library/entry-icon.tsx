import { InterfaceIconChatBubble, InterfaceIconNote, InterfaceIconTag } from '#renderer/icons/interface-icons'
import { DEFAULT_TOPIC_EMOJI } from '#renderer/notes/topics/topic-classification'
import type { FavoriteSidebarEntry } from '../favorites/favorite-entries'
import { FolderGlyph } from '../sidebar/sidebar-rows'

const FOLDER_COLORS = [
  'text-memo-woad',
  'text-memo-moss',
  'text-memo-heather',
  'text-memo-walnut',
  'text-memo-verdigris',
]

/** A folder keeps its colour wherever it is moved and whatever it is called. */
function folderColorOf(id: string): string | undefined {
  const hash = [...id].reduce((total, character) => (total * 31 + character.charCodeAt(0)) % 9973, 0)
  return FOLDER_COLORS[hash % FOLDER_COLORS.length]
}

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
      return <FolderGlyph className={folderColorOf(id)} />
    case 'topic':
      return emoji?.trim() || DEFAULT_TOPIC_EMOJI
  }
}
