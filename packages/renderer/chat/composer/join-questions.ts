import type { Question } from '#renderer/data/agent/agent-chat-request'

export function isBlankQuestion({ query, attachments = [], notes = [], folders = [] }: Question): boolean {
  return query.trim() === '' && attachments.length + notes.length + folders.length === 0
}

/** What was begun stays, and the other question goes below it. */
export function joinQuestions(begun: Question, added: Question): Question {
  return {
    query: joinTexts(begun.query, added.query),
    attachments: joinById(begun.attachments, added.attachments),
    notes: joinById(begun.notes, added.notes),
    folders: joinById(begun.folders, added.folders),
  }
}

export function joinTexts(begun: string, added: string): string {
  const [shorter = '', longer = ''] = [begun.trimEnd(), added].sort((a, b) => a.length - b.length)
  // Two tabs can have gone on from the same words.
  if (longer.startsWith(shorter) || longer.endsWith(shorter)) return longer
  return `${begun}\n\n${added}`
}

export function joinById<Entry extends { readonly id: string }>(
  begun: readonly Entry[] = [],
  added: readonly Entry[] = [],
): readonly Entry[] {
  return [...begun, ...added.filter(({ id }) => !begun.some((entry) => entry.id === id))]
}
