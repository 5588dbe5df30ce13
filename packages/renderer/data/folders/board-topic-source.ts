/*
 * Derives the boards' folder ids, folder list and topic lookup from the topic query. Before the
 * query has data they are all empty, and the memo returns the same objects until the data changes.
 */
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { splitTopicsBySection } from './topic-classification'
import { topicListQuery } from './topic-repository'

/** The account's topics as the boards need them. `normalFolders` lists the pinned folders first. */
export function useBoardsTopicSource(token: string) {
  const { data: topics } = useQuery(topicListQuery(token))
  return useMemo(() => {
    const { normalPinnedIds, normalFolderIds } = splitTopicsBySection(topics ?? [])
    const topicMap = new Map(topics?.map((topic) => [topic.id, topic]))
    // An id without a topic in the map would add nothing, because `flatMap` flattens the empty
    // array.
    const normalFolders = [...normalPinnedIds, ...normalFolderIds].flatMap((id) => topicMap.get(id) ?? [])
    return { normalPinnedIds, normalFolderIds, normalFolders, topicMap }
  }, [topics])
}
