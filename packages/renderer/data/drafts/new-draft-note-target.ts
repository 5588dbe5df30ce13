import { currentAccessToken } from '#renderer/foundation/session/session'
import { normalizeCloudId } from '#shared/recording-domain/ids'
import { draftContextOf } from './page-drafts'
import { findUnsentNote } from './unsent-notes'

/**
 * Where "New Note" leads. A note that never reached the backend is in no list, so it is reopened first, unless the user
 * is looking at it and wants another one.
 */
export function newDraftNoteTarget() {
  const unsentId = findUnsentNote(draftContextOf(currentAccessToken()))
  const isReopened = unsentId !== undefined && !window.location.pathname.endsWith(unsentId)
  const noteId = isReopened ? unsentId : normalizeCloudId(crypto.randomUUID())
  return { to: '/boards/$noteId', params: { noteId }, search: { draft: true, editing: true } } as const
}
