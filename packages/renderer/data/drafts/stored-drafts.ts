import { type DraftContext, listAccountKeys } from './draft-context'
import { draftStateOf, type NoteDraft, noteDraftSchema } from './note-draft'

const MEMO_DRAFT_PREFIX = 'tessaloom.memo-draft:'

export interface ListedDraft {
  readonly key: string
  readonly memoId: string
  readonly revision: string
  readonly blocked: boolean
  readonly isNew: boolean
  readonly startedAt: number
  readonly texts: string[]
}

export function draftKey(account: string, noteId: string, memoId: string): string {
  return `${MEMO_DRAFT_PREFIX}${account}:${noteId}:${memoId}`
}

/** The drafts of one note, oldest first. */
export function listNoteDrafts(context: DraftContext, noteId: string, leftOut?: ReadonlySet<string>): ListedDraft[] {
  return listAccountKeys(context, MEMO_DRAFT_PREFIX, `${noteId}:`)
    .flatMap(({ key, rest: memoId }) => {
      const draft = leftOut?.has(memoId) ? null : context.storage.read(key, noteDraftSchema)
      if (draft === null) return []
      const texts = [...new Set([draft.value, ...draft.alternatives].map(({ content }) => content))]
      const { revision, unavailable: blocked, isNew, startedAt } = draft
      return { key, memoId, revision, blocked, isNew, startedAt, texts }
    })
    .sort((one, other) => one.startedAt - other.startedAt)
}

function listNotesWith(context: DraftContext, matches: (draft: NoteDraft) => boolean): string[] {
  const noteIds = listAccountKeys(context, MEMO_DRAFT_PREFIX).flatMap(({ key, rest }) => {
    const draft = context.storage.read(key, noteDraftSchema)
    return draft !== null && matches(draft) ? rest.split(':', 1) : []
  })
  return [...new Set(noteIds)]
}

/** The notes with a draft that waits for nothing but the backend. */
export function listNotesToSend(context: DraftContext): string[] {
  return listNotesWith(context, (draft) => draftStateOf(draft) === 'unsaved')
}

/** The notes with a draft that the backend refused because the memo, or the whole note, was gone. */
export function listNotesWithLeftovers(context: DraftContext): string[] {
  return listNotesWith(context, ({ unavailable }) => unavailable)
}

/** Removes a listed draft unless it has changed since. Returns whether it was removed. */
export function discardListedDraft({ storage }: DraftContext, { key, revision }: ListedDraft): boolean {
  return storage.read(key, noteDraftSchema)?.revision === revision && storage.write(key, null)
}
