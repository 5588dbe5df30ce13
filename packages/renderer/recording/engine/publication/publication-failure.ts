import { UserFacingError } from '#renderer/data/notes/note-errors'
import { classifyRequestError, isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { getBusinessCode, HttpError } from '#renderer/foundation/http/request-errors'
import { API_CODE, PASSING_CODES } from '#shared/backend-api/codes'
import { PublicationBlockedError, type PublicationBlockReason, PublicationDeferredError } from './publication-step'

/** After 401 the user signs in again, and the publication goes on. */
const PASSING_STATUSES = [401, 408, 429]

/** "deferred" and "unreachable" pass by themselves; every other reason waits for the user. */
export function classifyPublicationFailure(error: unknown): 'deferred' | 'unreachable' | PublicationBlockReason {
  if (error instanceof PublicationBlockedError) return error.reason
  if (error instanceof PublicationDeferredError || isAbortError(error)) return 'deferred'
  const code = getBusinessCode(error)
  if (code === API_CODE.diskFull) return 'disk-full'
  const status = error instanceof HttpError ? error.status : undefined
  const { type } = classifyRequestError(error)
  const isPassing = PASSING_STATUSES.includes(status ?? 0) || PASSING_CODES.includes(code ?? 0)
  if (type === 'network' || type === 'server' || isPassing) return 'unreachable'
  if (code === API_CODE.storageFull) return 'storage-full'
  if (code === API_CODE.tooLarge || status === 413) return 'too-large'
  if (code === API_CODE.noteNotFound) return 'note-changed'
  return code !== undefined || status !== undefined || error instanceof UserFacingError ? 'rejected' : 'sync-failed'
}

/** The backend has refused for certain, so no note exists, and other content may be accepted. */
export function allowsReseal(reason: PublicationBlockReason): boolean {
  return reason === 'storage-full' || reason === 'too-large' || reason === 'rejected'
}
