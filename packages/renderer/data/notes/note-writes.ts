/*
 * Sends the changes to notes, memos, tags and attachments to the backend, each with the message to
 * use if it fails. A failure rejects to the caller. Memo writes also pass through one deletion
 * registry, which lets a deletion wait for earlier writes and lets screens watch it. Permanent
 * deletions of notes, memos and the trash are published in `latestPermanentDeletion`, and only
 * after the request has succeeded.
 */
import { sendEdit } from '#renderer/foundation/changes/send-once'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import type { CallBody } from '#shared/backend-api/call'
import * as api from '#shared/backend-api/notes'
import { type FinishReceipt, type FinishRequest, finishRecording } from '#shared/backend-api/recording'
import { createDeletionRegistry, type DeletionPhase } from './deletion-registry'
import { type NoteRequestOptions, postNoteEndpoint } from './note-endpoint'
import { latestPermanentDeletion } from './permanent-deletions'

export type EditNoteRequest = CallBody<typeof api.editNote>

const memoDeletions = createDeletionRegistry()
/**
 * Adding, editing, deleting and watching must all build the same key, or a deletion would miss the
 * writes it has to wait for. The token keeps accounts apart, and only its digest goes into the
 * key.
 */
const memoKey = (token: string, memoId: string) => `${accessTokenDigest(token)}:${memoId}`

/** The `source` of every write. */
export function noteWriteSource(): string {
  return getPlatform().env.target
}

/** Resolves to the id under which the backend keeps the note. */
export async function addNote(token: string, { title, ...note }: CallBody<typeof api.addNote>): Promise<string> {
  // An empty or missing title is left out of the body altogether, because spreading a falsy value
  // adds no property.
  const body = { ...note, ...(title && { title }) }
  return (await postNoteEndpoint(api.addNote, { token, body, errorMessage: 'Add note failed' })).data
}

/** Makes a note of uploaded audio. A repeat changes nothing and gets the same receipt. */
export async function createNoteFromRequest(
  token: string,
  body: FinishRequest,
  options?: NoteRequestOptions,
): Promise<FinishReceipt> {
  // The options are spread first, so the token, body and message given here win over any of the
  // same name.
  const request = { ...options, token, body, errorMessage: 'Finish recording failed' }
  return (await postNoteEndpoint(finishRecording, request)).data
}

export async function editNote(token: string, body: EditNoteRequest, options?: NoteRequestOptions): Promise<void> {
  await postNoteEndpoint(api.editNote, { ...options, token, body, errorMessage: 'Edit note failed' })
}

/** Moves the notes to the trash, or restores them. */
export async function trashNotes(token: string, noteIds: string[], toTrash: boolean): Promise<void> {
  const request = { token, body: { noteIds, toTrash }, errorMessage: 'Trash notes failed' }
  // The key that `sendEdit` hands over travels with the request; `deleteNotes` below sends none.
  await sendEdit((key) => postNoteEndpoint(api.trashNotes, { ...request, key }))
}

export async function deleteNotes(token: string, noteIds: string[]): Promise<void> {
  const request = { token, body: { noteIds }, errorMessage: 'Delete notes failed' }
  await sendEdit(() => postNoteEndpoint(api.deleteNotes, request))
  // Reached only when the request succeeded, so a failed deletion is never announced.
  // `isElsewhere` stays unset because this window did the deleting.
  latestPermanentDeletion.set({ kind: 'notes', noteIds })
}

export async function clearTrash(token: string): Promise<void> {
  await postNoteEndpoint(api.clearTrash, { token, body: undefined, errorMessage: 'Clear trash failed' })
  // No note ids are known here, so listeners learn only that the trash was emptied.
  latestPermanentDeletion.set({ kind: 'trash' })
}

export async function deleteTag(token: string, body: CallBody<typeof api.deleteNoteTag>): Promise<void> {
  await postNoteEndpoint(api.deleteNoteTag, { token, body, errorMessage: 'Delete tag failed' })
}

export async function addMemo(
  token: string,
  body: CallBody<typeof api.addMemo>,
  options?: NoteRequestOptions,
): Promise<void> {
  // The request starts at once and its promise is registered without an await in between, so a
  // `deleteMemo` called right afterwards finds it in flight.
  const write = postNoteEndpoint(api.addMemo, { ...options, token, body, errorMessage: 'Add memo failed' })
  await memoDeletions.track(memoKey(token, body.memoId), write)
}

export async function editMemo(
  token: string,
  body: CallBody<typeof api.editMemo>,
  options?: NoteRequestOptions,
): Promise<void> {
  // Tracked under the memo's id just as in `addMemo`, so a deletion waits for both kinds of write.
  const write = postNoteEndpoint(api.editMemo, { ...options, token, body, errorMessage: 'Edit memo failed' })
  await memoDeletions.track(memoKey(token, body.memoId), write)
}

/** Waits for the memo's writes in flight first. */
export async function deleteMemo(token: string, body: CallBody<typeof api.deleteMemo>): Promise<void> {
  // Passes a function and not a promise: the request must not start until the registry calls it,
  // after the writes have settled.
  await memoDeletions.deleteAfterWrites(memoKey(token, body.memoId), () =>
    postNoteEndpoint(api.deleteMemo, { token, body, errorMessage: 'Delete memo failed' }),
  )
  // The body supplies the `noteId` and `memoId` that this kind of deletion requires.
  latestPermanentDeletion.set({ kind: 'memo', ...body })
}

/**
 * The listener hears of a deletion only if the token and memo id match those given to
 * `deleteMemo`.
 */
export function watchMemo(token: string, memoId: string, listener: (phase: DeletionPhase) => void): () => void {
  return memoDeletions.watch(memoKey(token, memoId), listener)
}

export async function addAttachments(
  token: string,
  body: CallBody<typeof api.addAttachments>,
  options?: NoteRequestOptions,
): Promise<void> {
  // Attachment writes are not tracked like memo writes, so a caller that needs them in order has
  // to await each one.
  await postNoteEndpoint(api.addAttachments, { ...options, token, body, errorMessage: 'Add attachments failed' })
}

export async function deleteAttachments(
  token: string,
  body: CallBody<typeof api.deleteAttachments>,
  options?: NoteRequestOptions,
): Promise<void> {
  await postNoteEndpoint(api.deleteAttachments, { ...options, token, body, errorMessage: 'Delete attachments failed' })
}
