import type { QueryClient } from '@tanstack/react-query'
import { editTopic, orderTopics, topicListQuery } from '#renderer/data/folders/topic-repository'
import { pendingChangesOf } from '#renderer/foundation/changes/pending-changes'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { libraryChangeFailed } from '#renderer/messages/library'
import type { Topic } from '#shared/backend-api/topics'
import { orderBySections, type TopicSections } from './topic-drag-over'

export type TopicChanges = ReturnType<typeof createTopicChanges>

/** Changes of the sidebar's list. They show at once and are sent one after the other. */
export function createTopicChanges(client: QueryClient, token: string) {
  const { queryKey } = topicListQuery(token)
  const pending = pendingChangesOf(client)

  async function change(apply: (topics: Topic[]) => Topic[], send: () => Promise<unknown>): Promise<void> {
    try {
      await pending.run({ queryKey, apply, send })
    } catch (error) {
      showApiErrorToast(error, libraryChangeFailed)
      reportActionFailure(error, 'topic:arrange')
    }
  }

  return {
    togglePin({ id, type, isPinned }: Topic) {
      const edit = { id, type, isPinned: !isPinned }
      return change(
        (topics) => topics.map((topic) => (topic.id === id ? { ...topic, ...edit } : topic)),
        () => editTopic(token, edit),
      )
    },

    arrange(sections: TopicSections) {
      const apply = (topics: Topic[]) => orderBySections(topics, sections)
      return change(apply, () => orderTopics(token, apply(client.getQueryData(queryKey) ?? [])))
    },
  }
}
