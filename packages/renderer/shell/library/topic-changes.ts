import type { QueryClient } from '@tanstack/react-query'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { libraryChangeFailed } from '#renderer/messages/library'
import { editTopic, orderTopics, topicListQuery } from '#renderer/notes/topics/topic-repository'
import type { Topic } from '#shared/backend-api/topics'
import { orderBySections, type TopicSections } from './topic-drag-over'

export type TopicChanges = ReturnType<typeof createTopicChanges>

/** Changes that show at once, are sent one after the other, and are taken back when the backend does not get them. */
export function createTopicChanges(client: QueryClient, token: string) {
  const { queryKey } = topicListQuery(token)
  let lastSend: Promise<unknown> = Promise.resolve()
  let confirmed: Topic[] | undefined
  let unsent = 0

  async function change(edit: (topics: Topic[]) => Topic[], send: (topics: Topic[]) => Promise<unknown>) {
    const before = client.getQueryData(queryKey) ?? []
    const after = edit(before)
    if (unsent === 0) confirmed = before
    unsent += 1
    // A fetch that began before the change would bring the old list back.
    void client.cancelQueries({ queryKey })
    client.setQueryData(queryKey, after)

    const sending = lastSend.then(() => send(after))
    lastSend = sending.catch(() => {})
    try {
      await sending
      confirmed = after
    } catch (error) {
      showApiErrorToast(error, libraryChangeFailed)
      reportActionFailure(error, 'topic:arrange')
    }
    unsent -= 1
    if (unsent > 0) return
    client.setQueryData(queryKey, confirmed)
    await client.invalidateQueries({ queryKey })
  }

  return {
    togglePin: ({ id, type, isPinned }: Topic) =>
      change(
        (topics) => topics.map((topic) => (topic.id === id ? { ...topic, isPinned: !isPinned } : topic)),
        () => editTopic(token, { id, type, isPinned: !isPinned }),
      ),

    arrange: (sections: TopicSections) =>
      change(
        (topics) => orderBySections(topics, sections),
        (topics) => orderTopics(token, topics),
      ),
  }
}
