import { callBackend, requestBackend } from '#renderer/foundation/http/call-backend'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import type { CallReply } from '#shared/backend-api/call'
import { API_CODE } from '#shared/backend-api/codes'
import { getNoteDetail } from '#shared/backend-api/note-detail'
import { listNotes, listNoteTags, NOTE_SORT_MODE, searchNotes } from '#shared/backend-api/notes'
import { isSameCloudId } from '#shared/recording-domain/publication/content-difference'
import { adaptNoteDetail } from './model/adapt-note-detail'
import { type AttachmentIndex, buildAttachmentIndex } from './model/attachment-index'
import { mapNoteDto } from './model/map-note-dto'
import type { Note } from './model/note'
import { type NoteRequestOptions, postNoteEndpoint } from './note-endpoint'
import { NoteApiError, normalizeNoteApiError } from './note-errors'
import type { NoteKeywordRequest, NoteListRequest } from './note-keys'
import type { NoteListPage } from './note-list-cache'
import type { PermanentDeletion } from './permanent-deletions'

const DETAIL_PATH = '/note/detail'

export interface NoteSnapshot {
  readonly noteId: string
  readonly note: Note
  readonly attachmentIds: ReadonlySet<string>
  readonly attachmentIndex: AttachmentIndex
  readonly memoVersions: ReadonlyMap<string, number>
}

export async function fetchNoteList(
  request: NoteListRequest,
  token: string,
  options?: NoteRequestOptions,
): Promise<NoteListPage> {
  const body = { ...request, sortMode: request.sortMode ?? NOTE_SORT_MODE.edited }
  const errorMessage = 'Fetch note list failed'
  return (await postNoteEndpoint(listNotes, { ...options, token, body, errorMessage, reportBusinessErrors: true })).data
}

export async function fetchNoteKeywordSearch(
  body: NoteKeywordRequest,
  token: string,
  options?: NoteRequestOptions,
): Promise<CallReply<typeof searchNotes>> {
  if (body.keyword.trim() === '') throw new Error('fetchNoteKeywordSearch requires a non-empty keyword')
  const request = { ...options, token, body, errorMessage: 'Keyword search failed', reportBusinessErrors: true }
  return (await postNoteEndpoint(searchNotes, request)).data
}

export async function fetchNoteSnapshot(
  noteId: string,
  token: string,
  options?: NoteRequestOptions,
): Promise<NoteSnapshot> {
  const request = { ...options, token, params: { noteId }, domain: 'note' }
  const {
    data: detail,
    envelope,
    requestId,
  } = await requestBackend(getNoteDetail, request).catch((error: unknown) => {
    throw normalizeNoteApiError(error, DETAIL_PATH, 'Fetch note detail failed')
  })
  if (!detail) {
    const userMessage = 'Fetch note detail failed: empty payload'
    throw new NoteApiError({ path: DETAIL_PATH, requestId, userMessage, responseBody: envelope })
  }
  const attachmentIndex = buildAttachmentIndex(detail.attachmentDetails)
  const versions = (detail.memoDetails ?? []).flatMap(({ memoId, version }): [string, number][] =>
    memoId === undefined || version === undefined ? [] : [[memoId, version]],
  )
  return {
    noteId: detail.noteId ?? '',
    note: mapNoteDto(adaptNoteDetail(detail), { requestId }),
    attachmentIds: new Set(attachmentIndex.keys()),
    attachmentIndex,
    memoVersions: new Map(versions),
  }
}

async function isNoteGone(noteId: string, token: string): Promise<boolean> {
  try {
    await fetchNoteSnapshot(noteId, token)
    return false
  } catch (error) {
    // An HTTP 404 can come from whatever stands between here and the backend.
    return getBusinessCode(error) === API_CODE.noteNotFound
  }
}

/** Whether a note has gone for good with this deletion. */
export async function isNoteDeleted(deletion: PermanentDeletion, noteId: string, token: string): Promise<boolean> {
  if (deletion.kind === 'memo') return false
  // The backend does not say what was in the trash.
  const isNamed = deletion.kind === 'trash' || deletion.noteIds.some((id) => isSameCloudId(id, noteId))
  // One that another device had restored meanwhile was not deleted.
  return isNamed && isNoteGone(noteId, token)
}

/** `isNotFoundError` tells whether a failure means that the note does not exist. */
export async function fetchNoteDetail(noteId: string, token: string, options?: NoteRequestOptions): Promise<Note> {
  return (await fetchNoteSnapshot(noteId, token, options)).note
}

export async function fetchNoteTags(token: string, options?: NoteRequestOptions): Promise<string[]> {
  return (await callBackend(listNoteTags, { ...options, token, domain: 'note' })) ?? []
}
