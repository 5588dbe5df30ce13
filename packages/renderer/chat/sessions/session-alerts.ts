import { createExternalStore } from '#renderer/foundation/browser/external-store'
import type { SessionSummary } from './session-list-query'

const openSessions = new Set<{ readonly sessionId: string }>()

/** Notes that a chat is on screen, until the result is called. */
export function registerOpenSession(sessionId: string): () => void {
  const entry = { sessionId }
  openSessions.add(entry)
  return () => void openSessions.delete(entry)
}

export function isSessionOpen(id: string): boolean {
  return [...openSessions].some(({ sessionId }) => sessionId === id)
}

/** The chats whose run ended between two readings of the list, and whose answer nobody has read yet. */
export function findEndedRuns(before: readonly SessionSummary[], after: readonly SessionSummary[]): SessionSummary[] {
  const running = new Set(before.filter(({ state }) => state === 'processing').map(({ id }) => id))
  return after.filter(({ id, state }) => state === 'unread' && running.has(id))
}

/** The notes whose own chats this page has asked something. Their lists are loaded only beside the note. */
export const answeringNoteIds = createExternalStore<readonly string[]>([])

export function followNoteChats(noteId: string): void {
  answeringNoteIds.set([...answeringNoteIds.get().filter((id) => id !== noteId), noteId])
}

export function unfollowNoteChats(noteId: string): void {
  answeringNoteIds.set(answeringNoteIds.get().filter((id) => id !== noteId))
}
