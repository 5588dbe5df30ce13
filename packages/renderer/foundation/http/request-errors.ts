import type { z } from 'zod'
import type { ApiEnvelope } from '#shared/backend-api/envelope'

/** The backend answered with a status outside 2xx. */
export class HttpError extends Error {
  override readonly name = 'HttpError'
  readonly status: number
  readonly response: Response
  /** The received body, parsed when it is JSON. */
  readonly body: unknown

  constructor(options: { method: string; path: string; response: Response; body: unknown }) {
    super(`HTTP ${options.response.status} ${options.method} ${options.path}`)
    this.status = options.response.status
    this.response = options.response
    this.body = options.body
  }
}

/** The backend understood the request and refused it; nothing was changed there. */
export class ApiBusinessError extends Error {
  override readonly name: string = 'ApiBusinessError'
  readonly code: number
  readonly desc: string | undefined
  readonly requestId: string
  readonly responseBody: ApiEnvelope

  constructor(envelope: ApiEnvelope, requestId: string) {
    super(envelope.desc || `Business code ${envelope.code}`)
    this.code = envelope.code
    this.desc = envelope.desc
    this.requestId = requestId
    this.responseBody = envelope
  }
}

/** The backend's reply does not match its schema. */
export class ApiSchemaError extends Error {
  override readonly name = 'ApiSchemaError'
  readonly issues: readonly z.core.$ZodIssue[]
  readonly body: unknown

  constructor(issues: readonly z.core.$ZodIssue[], body: unknown) {
    super('The answer does not fit its schema')
    this.issues = issues
    this.body = body
  }
}

export function getBusinessCode(error: unknown): number | undefined {
  return error instanceof ApiBusinessError ? error.code : undefined
}

/** No answer came from a service that would make the change once more if it were sent again. */
export class MaybeSavedError extends Error {
  override readonly name = 'MaybeSavedError'
}
