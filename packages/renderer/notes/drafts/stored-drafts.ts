import { type DraftContext, listAccountKeys } from './draft-context'
import { noteDraftSchema } from './note-draft'

const MEMO_DRAFT_PREFIX = 'tessaloom.memo-draft:'

export interface ListedDraft {
  readonly key: string
  readonly memoId: string
  readonly revision: string
  readonly blocked: boolean
  readonly isNew: boolean
  readonly texts: string[]
}

export function draftKey(account: string, noteId: string, memoId: string): string {
  return `${MEMO_DRAFT_PREFIX}${account}:${noteId}:${memoId}`
}

export function listNoteDrafts(context: DraftContext, noteId: string, leftOut?: ReadonlySet<string>): ListedDraft[] {
  return listAccountKeys(context, MEMO_DRAFT_PREFIX, `${noteId}:`).flatMap(({ key, rest: memoId }) => {
    const draft = leftOut?.has(memoId) ? null : context.storage.read(key, noteDraftSchema)
    if (draft === null) return []
    const texts = [...new Set([draft.value, ...draft.alternatives].map(({ content }) => content))]
    return { key, memoId, revision: draft.revision, blocked: draft.unavailable, isNew: draft.isNew, texts }
  })
}

/** Removes a listed draft unless it has changed since. Returns whether it was removed. */
export function discardListedDraft({ storage }: DraftContext, { key, revision }: ListedDraft): boolean {
  return storage.read(key, noteDraftSchema)?.revision === revision && storage.write(key, null)
}
