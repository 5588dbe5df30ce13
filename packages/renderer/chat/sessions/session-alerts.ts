import type { SessionSummary } from './session-list-query'

const openSessions = new Set<{ readonly sessionId: string }>()

/** Notes that a chat is on screen, until the result is called. */
export function registerOpenSession(sessionId: string): () => void {
  const entry = { sessionId }
  openSessions.add(entry)
  return () => void openSessions.delete(entry)
}

/** The chats whose run ended unseen between two readings of the list. */
export function findEndedRuns(before: readonly SessionSummary[], after: readonly SessionSummary[]): SessionSummary[] {
  const running = new Set(before.filter(({ state }) => state === 'processing').map(({ id }) => id))
  for (const { sessionId } of openSessions) running.delete(sessionId)
  return after.filter(({ id, state }) => state === 'unread' && running.has(id))
}
