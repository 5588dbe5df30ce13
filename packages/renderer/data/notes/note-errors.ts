import { ApiBusinessError } from '#renderer/foundation/http/request-errors'
import type { ApiEnvelope } from '#shared/backend-api/envelope'

interface NoteApiErrorOptions {
  readonly path: string
  readonly requestId: string
  readonly userMessage: string
  /** The envelope as received. It can hold the note's text: keep it out of logs and reports. */
  readonly responseBody: ApiEnvelope
  readonly cause?: unknown
}

/** The backend refused a call of the note API, or answered it with nothing. */
export class NoteApiError extends ApiBusinessError {
  override readonly name = 'NoteApiError'
  readonly path: string
  readonly userMessage: string

  constructor({ path, requestId, userMessage, responseBody, cause }: NoteApiErrorOptions) {
    super(responseBody, requestId)
    this.message = `Note API business error: ${path} code=${responseBody.code}`
    this.path = path
    this.userMessage = userMessage
    if (cause !== undefined) this.cause = cause
  }
}

/** A failure that was detected on this machine and comes with its own words for the user. */
export class UserFacingError extends Error {
  override readonly name = 'UserFacingError'
  readonly userMessage: string
  /** Whether the user can remove the cause and try again. */
  readonly retryable: boolean

  constructor(message: string, userMessage: string, { retryable = false } = {}) {
    super(message)
    this.userMessage = userMessage
    this.retryable = retryable
  }
}

/** Turns a business failure into a `NoteApiError`. HTTP errors, aborts and network failures stay as they are. */
export function normalizeNoteApiError(error: unknown, path: string, userMessage: string): unknown {
  if (!(error instanceof ApiBusinessError) || error instanceof NoteApiError) return error
  const { requestId, responseBody } = error
  return new NoteApiError({ path, requestId, userMessage, responseBody, cause: error })
}
