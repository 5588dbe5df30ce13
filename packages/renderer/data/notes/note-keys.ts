import { accessTokenDigest } from '#shared/account/access-token-digest'
import type { CallBody } from '#shared/backend-api/call'
import type { listNotes, searchNotes } from '#shared/backend-api/notes'

export type NoteListRequest = CallBody<typeof listNotes>
export type NoteKeywordRequest = CallBody<typeof searchNotes>

/** The fourth element of a key is the account's digest. Keys are stored on disk, so none holds the token. */
export const noteKeys = {
  all: ['note'] as const,
  lists: ['note', 'list'] as const,
  list: (request: NoteListRequest, token: string) => ['note', 'list', request, accessTokenDigest(token)] as const,
  /** Matches the note's detail in any account. */
  detailOf: (noteId: string) => ['note', 'detail', noteId] as const,
  detail: (noteId: string, token: string) => ['note', 'detail', noteId, accessTokenDigest(token)] as const,
  keyword: (request: NoteKeywordRequest, token: string) =>
    ['note', 'keyword', request, accessTokenDigest(token), 'infinite'] as const,
  tags: (token: string) => ['note', 'tags', accessTokenDigest(token)] as const,
}
