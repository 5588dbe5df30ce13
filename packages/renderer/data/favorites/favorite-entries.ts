import { sidebarNewChat } from '#renderer/messages/sidebar'
import { untitledNote } from '#renderer/messages/workspace'
import { FAVORITE_FOLDER_TYPE, type FavoriteTarget, favoriteTargetKey } from '#shared/backend-api/favorites'
import type { Topic } from '#shared/backend-api/topics'
import { comparableTag } from '#shared/note-domain/hashtags'
import { noteDisplayTitle, type TitledNote } from '../notes/note-display-title'
import type { FavoriteItem } from './favorites-document'

export interface FavoriteSidebarEntry {
  readonly key: string
  readonly target: FavoriteTarget
  readonly kind: 'note' | 'chat' | 'folder' | 'topic' | 'tag'
  readonly title: string
  readonly emoji: string | null
}

export interface LiveNote extends TitledNote {
  readonly type?: string | null
  readonly isArchived?: boolean
  readonly isTrashed?: boolean
}

export interface LiveChat {
  readonly title?: string | null
  readonly isDeleted?: boolean
  readonly belongsToNote: boolean
}

/** What this page knows about the targets. It is usually newer than the backend's list of favorites. */
export interface FavoriteContext {
  readonly topicsById: ReadonlyMap<string, Topic>
  readonly tags: readonly string[]
  readonly notesById: ReadonlyMap<string, LiveNote>
  readonly chatsById: ReadonlyMap<string, LiveChat>
  readonly showTopics: boolean
}

type Appearance = Pick<FavoriteSidebarEntry, 'kind'> & { title?: string | null; emoji?: string | null }

/** Favorites that are hidden or in the trash stay in the store but get no row. */
export function resolveFavoriteEntries(
  items: readonly FavoriteItem[],
  context: FavoriteContext,
): FavoriteSidebarEntry[] {
  return items.flatMap((item) => {
    const appearance = RESOLVERS[item.targetType](item, context)
    if (!appearance) return []
    const target = { targetType: item.targetType, targetId: item.targetId }
    return {
      key: favoriteTargetKey(item),
      target,
      kind: appearance.kind,
      title: appearance.title?.trim() || UNTITLED[appearance.kind]?.() || item.targetId,
      emoji: appearance.emoji?.trim() || null,
    }
  })
}

const UNTITLED: Partial<Record<Appearance['kind'], () => string>> = { note: untitledNote, chat: sidebarNewChat }

function asCached(kind: Appearance['kind'], { state, title }: FavoriteItem): Appearance | null {
  return state === 'visible' ? { kind, title } : null
}

const RESOLVERS: Record<
  FavoriteItem['targetType'],
  (item: FavoriteItem, context: FavoriteContext) => Appearance | null
> = {
  tag(item, { tags }) {
    const live = tags.find((tag) => comparableTag(tag) === comparableTag(item.targetId))
    if (live === undefined && item.state !== 'visible') return null
    return { kind: 'tag', title: live ?? item.title ?? item.targetId }
  },

  folder(item, { topicsById, showTopics }) {
    const live = topicsById.get(item.targetId)
    const isSmart = live ? live.type === 'smart' : item.folderType === FAVORITE_FOLDER_TYPE.smart
    if ((isSmart && !showTopics) || (live === undefined && item.state !== 'visible')) return null
    return { kind: isSmart ? 'topic' : 'folder', title: live?.name ?? item.title, emoji: (live ?? item).emoji }
  },

  note(item, { notesById }) {
    const live = notesById.get(item.targetId)
    if (live === undefined) return asCached('note', item)
    const { isArchived = item.state === 'archived', isTrashed = item.state === 'trashed' } = live
    if (live.type === 'askAI' || isArchived || isTrashed) return null
    return { kind: 'note', title: noteDisplayTitle(live) || item.title }
  },

  chat(item, { chatsById }) {
    const live = chatsById.get(item.targetId)
    if (live === undefined) return asCached('chat', item)
    return live.isDeleted || live.belongsToNote ? null : { kind: 'chat', title: live.title?.trim() || item.title }
  },
}
