import { API_CODE } from '#shared/backend-api/codes'
import { getBusinessCode, HttpError } from '../http/request-errors'

/** True when the backend says that the note or chat does not exist. */
export function isNotFoundError(error: unknown): boolean {
  return (error instanceof HttpError && error.status === 404) || getBusinessCode(error) === API_CODE.noteNotFound
}
