import { z } from 'zod'
import { type DraftContext, listAccountKeys } from './draft-context'
import { listNoteDrafts } from './stored-drafts'

const UNSENT_NOTE_PREFIX = 'tessaloom.draft-note:'
const KEEP_EMPTY_MS = 7 * 24 * 3_600_000

/** Marks a note that the backend has not confirmed. Its title and memos are ordinary drafts under its id. */
const markSchema = z.object({ version: z.literal(1), updatedAt: z.number() })

function listMarks(context: DraftContext) {
  return listAccountKeys(context, UNSENT_NOTE_PREFIX).map(({ key, rest: noteId }) => ({
    key,
    noteId,
    updatedAt: context.storage.read(key, markSchema)?.updatedAt ?? 0,
    hasText: listNoteDrafts(context, noteId).length > 0,
  }))
}

export function markNoteUnsent(context: DraftContext, noteId: string): void {
  context.storage.write(`${UNSENT_NOTE_PREFIX}${context.account()}:${noteId}`, { version: 1, updatedAt: Date.now() })
}

export function unmarkNoteUnsent(context: DraftContext, noteId: string): void {
  for (const { key, rest } of listAccountKeys(context, UNSENT_NOTE_PREFIX, noteId)) {
    if (rest === '') context.storage.write(key, null)
  }
}

export function isNoteUnsent(context: DraftContext, noteId: string): boolean {
  return listMarks(context).some((mark) => mark.noteId === noteId)
}

/** The id of the newest note that has text on this machine and is not on the backend. */
export function findUnsentNote(context: DraftContext): string | undefined {
  return listMarks(context)
    .filter(({ hasText }) => hasText)
    .toSorted((one, other) => other.updatedAt - one.updatedAt)[0]?.noteId
}

/** A note with text never expires. */
export function pruneUnsentNotes(context: DraftContext, nowMs: number): void {
  for (const { key, updatedAt, hasText } of listMarks(context)) {
    if (!hasText && nowMs - updatedAt > KEEP_EMPTY_MS) context.storage.write(key, null)
  }
}
