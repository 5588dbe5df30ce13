import { HttpError } from '#renderer/foundation/http/request-errors'

export type McpAccessErrorKind = 'unauthorized' | 'rate_limited' | 'invalid' | 'unknown'

/** Why the authorisation server did not answer a consent call as hoped. */
export class McpAccessError extends Error {
  override readonly name = 'McpAccessError'

  constructor(
    readonly kind: McpAccessErrorKind,
    cause: unknown,
  ) {
    super(`Consent call failed: ${kind}`, { cause })
  }
}

function isInvalidRequest({ body }: HttpError): boolean {
  return typeof body === 'object' && body !== null && 'error' in body && body.error === 'invalid_request'
}

/** The request has expired or was answered before: a matter of time, not a fault. */
export function isStaleConsentRequest(error: unknown): boolean {
  return error instanceof HttpError && error.status === 400 && isInvalidRequest(error)
}

export function classifyMcpAccessError(error: unknown): McpAccessErrorKind {
  if (!(error instanceof HttpError)) return 'unknown'
  if (error.status === 401) return 'unauthorized'
  if (error.status === 429) return 'rate_limited'
  return error.status === 400 || isInvalidRequest(error) ? 'invalid' : 'unknown'
}
