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
  return [begun.trimEnd(), added].filter(Boolean).join('\n\n')
}

export function joinById<Entry extends { readonly id: string }>(
  begun: readonly Entry[] = [],
  added: readonly Entry[] = [],
): readonly Entry[] {
  return [...begun, ...added.filter(({ id }) => !begun.some((entry) => entry.id === id))]
}
