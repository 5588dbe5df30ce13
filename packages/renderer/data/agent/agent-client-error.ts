import { businessCodeMessage, businessCodeOfHttpError } from '#renderer/foundation/errors/api-error-copy'
import { errorUserText } from '#renderer/foundation/errors/api-error-toast'
import { classifyRequestError, isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { ApiBusinessError, HttpError } from '#renderer/foundation/http/request-errors'
import { chatAnswerFailed } from '#renderer/messages/chat'
import { requestFailed, requestNetworkFailed, requestSignedOut } from '#renderer/messages/request-errors'

export type AgentErrorType = 'aborted' | 'busy' | 'auth' | 'network' | 'payload' | 'sse' | 'http'

interface AgentErrorFields {
  readonly details?: unknown
  readonly status?: number
  readonly businessCode?: number
  readonly cause?: unknown
}

export class AgentClientError extends Error {
  override readonly name = 'AgentClientError'
  readonly type: AgentErrorType
  readonly details: unknown
  readonly status: number | undefined
  readonly businessCode: number | undefined

  constructor(type: AgentErrorType, { details, status, businessCode, cause }: AgentErrorFields = {}) {
    super(type === 'network' && typeof details === 'string' ? details : `Agent request failed: ${type}`, { cause })
    this.type = type
    this.details = details
    this.status = status
    this.businessCode = businessCode
  }
}

export function toAgentClientError(cause: unknown): AgentClientError {
  if (cause instanceof AgentClientError) return cause
  if (isAbortError(cause)) return new AgentClientError('aborted', { cause })
  if (cause instanceof HttpError) {
    const { status, body: details } = cause
    return new AgentClientError('http', { status, details, businessCode: businessCodeOfHttpError(cause), cause })
  }
  const details = cause instanceof Error ? cause.message : String(cause)
  if (cause instanceof ApiBusinessError)
    return new AgentClientError('payload', { details, businessCode: cause.code, cause })
  return new AgentClientError(classifyRequestError(cause).type === 'network' ? 'network' : 'payload', {
    details,
    cause,
  })
}

/** The message that the user sees for a failed agent call or stream. */
export function describeAgentError(error: unknown): string {
  if (!(error instanceof AgentClientError)) return errorUserText(error, requestFailed)
  if (error.type === 'auth' || error.status === 401) return requestSignedOut()
  if (error.type === 'network') return requestNetworkFailed()
  const byCode = error.businessCode === undefined ? undefined : businessCodeMessage(error.businessCode)
  if (byCode !== undefined) return byCode()
  return error.type === 'http' ? errorUserText(error.cause ?? error, requestFailed) : chatAnswerFailed()
}
