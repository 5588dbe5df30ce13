import { replaceEqualDeep } from '@tanstack/react-query'
import { type DisplayMessage, lastQuestionOf, replyKeyOf, type UserMessage } from './conversation-state'

/** Takes over the server's messages. Those that did not change keep their identity, and all keep their render key. */
export function mergeSnapshotMessages(
  local: readonly DisplayMessage[],
  stored: readonly DisplayMessage[],
): readonly DisplayMessage[] {
  // A question that never arrived exists only here, with the offer to send it again.
  const question = lastQuestionOf(local)
  if (question?.isUnsent && !stored.some(({ id }) => id === question.id)) return local

  const localQuestions = new Map(
    local.flatMap((message) => (message.role === 'user' ? [[message.id, message] as const] : [])),
  )
  const merged: DisplayMessage[] = []
  for (const message of stored) {
    if (message.role === 'user') merged.push(backfill(message, localQuestions.get(message.id)))
    else merged.push({ ...message, renderKey: replyKeyOf(merged.at(-1)) })
  }
  return replaceEqualDeep(local, merged)
}

/** The server's copy of a question may lack its notes and folders, or their names. */
function backfill(stored: UserMessage, local: UserMessage | undefined): UserMessage {
  if (local === undefined) return stored
  const notes = stored.notes.map(({ id, title }) => ({
    id,
    title: title || local.notes.find((note) => note.id === id)?.title,
  }))
  const folders = stored.folders.map(({ id, name }) => ({
    id,
    name: name || local.folders.find((folder) => folder.id === id)?.name,
  }))
  return {
    ...stored,
    renderKey: local.renderKey,
    notes: notes.length > 0 ? notes : local.notes,
    folders: folders.length > 0 ? folders : local.folders,
  }
}
