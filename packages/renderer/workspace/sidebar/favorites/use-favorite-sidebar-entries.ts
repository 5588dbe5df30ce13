import { replaceEqualDeep, useQuery, useQueryClient } from '@tanstack/react-query'
import { useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { isShowTopicsEnabled, settingsRepo } from '#renderer/data/account/settings-repo'
import { type FavoriteSidebarEntry, resolveFavoriteEntries } from '#renderer/data/favorites/favorite-entries'
import { favoritesStore } from '#renderer/data/favorites/favorites-store'
import { findLiveChats, findLiveNotes } from '#renderer/data/favorites/live-targets'
import { useBoardsTopicSource } from '#renderer/data/folders/board-topic-source'
import { noteTagsQuery } from '#renderer/data/notes/note-queries'

export function useShowTopics(token: string): boolean {
  return isShowTopicsEnabled(useQuery(settingsRepo.userSettingsQuery(token)).data)
}

/** The rows of the favorites section. They keep their identity until one of them looks different. */
export function useFavoriteSidebarEntries(token: string): readonly FavoriteSidebarEntry[] {
  const client = useQueryClient()
  const { overlayItems } = useSyncExternalStore(favoritesStore.subscribe, favoritesStore.getSnapshot)
  const { topicMap: topicsById } = useBoardsTopicSource(token)
  const { data: tags } = useQuery(noteTagsQuery(token))
  const showTopics = useShowTopics(token)
  const [entries, setEntries] = useState<readonly FavoriteSidebarEntry[]>([])

  useLayoutEffect(() => {
    const ids = new Set(overlayItems.map(({ targetId }) => targetId))
    let timer: ReturnType<typeof setTimeout> | undefined

    function resolve(): void {
      timer = undefined
      const live = { notesById: findLiveNotes(client, token, ids), chatsById: findLiveChats(client) }
      const next = resolveFavoriteEntries(overlayItems, { ...live, topicsById, tags: tags ?? [], showTopics })
      setEntries((last) => replaceEqualDeep(last, next))
    }

    resolve()
    if (ids.size === 0) return
    // The cache also notifies while other components render, and in bursts.
    const unsubscribe = client.getQueryCache().subscribe(({ type, query: { queryKey } }) => {
      const isRelevant = (type === 'updated' || type === 'removed') && ['note', 'agent'].includes(queryKey[0])
      if (isRelevant) timer ??= setTimeout(resolve)
    })
    return () => {
      unsubscribe()
      clearTimeout(timer)
    }
  }, [client, token, overlayItems, topicsById, tags, showTopics])

  return entries
}
