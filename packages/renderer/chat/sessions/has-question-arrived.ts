import type { QueryClient } from '@tanstack/react-query'
import { createAgentApiClient } from '#renderer/data/agent/agent-api-client'
import type { SessionScope } from '#renderer/data/agent/agent-query-keys'
import { sessionDetailQuery } from './session-detail-query'

interface SentQuestion extends SessionScope {
  readonly id: string
  /** Undefined for a question that was to begin a chat, which is then the latest one. */
  readonly sessionId: string | undefined
}

/** Whether the server has a question although nothing came back: the connection broke, or the application ended. */
export async function hasQuestionArrived(
  client: QueryClient,
  token: string,
  { id, scene, noteId, sessionId }: SentQuestion,
): Promise<boolean> {
  try {
    const chatId = sessionId ?? (await createAgentApiClient(token).listSessions({ scene, noteId })).items[0]?.id
    if (chatId === undefined) return false
    const { messages } = await client.fetchQuery(sessionDetailQuery(token, chatId))
    return messages.some((message) => message.id === id)
  } catch {
    // To offer it once more is better than to lose it.
    return false
  }
}
