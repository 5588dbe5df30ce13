import { isCancelledError } from '@tanstack/react-query'

const NETWORK_MESSAGE = /fetch|network|aborted|load failed/i

export interface RequestErrorClassification {
  readonly type: 'network' | 'forbidden' | 'not-found' | 'server' | 'unknown'
  readonly statusCode?: number
  readonly retryable: boolean
  readonly reportCategory: 'http' | 'auth' | 'unknown'
  readonly originalError: unknown
}

/** Classifies any error into the few kinds that screens have texts for. */
export function classifyRequestError(originalError: unknown): RequestErrorClassification {
  if (isNetworkError(originalError)) {
    return { type: 'network', retryable: true, reportCategory: 'http', originalError }
  }
  const statusCode = statusOf(originalError)
  if (statusCode === undefined) return { type: 'unknown', retryable: true, reportCategory: 'unknown', originalError }
  return { ...classifyStatus(statusCode), statusCode, originalError }
}

function classifyStatus(status: number): Pick<RequestErrorClassification, 'type' | 'retryable' | 'reportCategory'> {
  if (status === 401 || status === 403) return { type: 'forbidden', retryable: false, reportCategory: 'auth' }
  if (status === 404) return { type: 'not-found', retryable: false, reportCategory: 'http' }
  return { type: status >= 500 ? 'server' : 'unknown', retryable: true, reportCategory: 'http' }
}

function isNetworkError(error: unknown): boolean {
  if (isTimeoutError(error)) return true
  if (error instanceof TypeError) return NETWORK_MESSAGE.test(error.message)
  return fieldOf(error, 'code') === 'ERR_NETWORK'
}

function statusOf(error: unknown): number | undefined {
  const status = fieldOf(error, 'status') ?? fieldOf(error, 'statusCode')
  return typeof status === 'number' ? status : undefined
}

function fieldOf(error: unknown, field: string): unknown {
  return typeof error === 'object' && error !== null ? (error as Record<string, unknown>)[field] : undefined
}

export function isTimeoutError(error: unknown): boolean {
  return error instanceof DOMException && error.name === 'TimeoutError'
}

/** True for a request that nobody waits for any more, a superseded fetch of the query cache included. */
export function isAbortError(error: unknown): boolean {
  return fieldOf(error, 'name') === 'AbortError' || isCancelledError(error)
}
