import { InvalidArgumentsError } from '#shared/ipc/contract'
import type { IpcError } from '#shared/ipc/reply'

/** Thrown when a user or a guard declined the operation. It is returned to the page but not logged or reported. */
export class IpcCancelledError extends Error {
  constructor() {
    super('Operation cancelled')
    this.name = 'IpcCancelledError'
  }
}

const PERMISSION_ERROR_CODES = new Set(['EACCES', 'EPERM'])
const NOT_FOUND_ERROR_CODES = new Set(['ENOENT'])
const NETWORK_ERROR_CODES = new Set([
  'ENOTFOUND',
  'ECONNREFUSED',
  'ECONNRESET',
  'ETIMEDOUT',
  'EAI_AGAIN',
  'EPIPE',
  'ENETUNREACH',
  'EHOSTUNREACH',
  'UND_ERR_CONNECT_TIMEOUT',
  'UND_ERR_SOCKET',
])
const MAX_CAUSE_DEPTH = 5

const CANCELLED: IpcError = { code: 'OPERATION_CANCELLED', message: 'Operation cancelled', retryable: false }
const PERMISSION_DENIED: IpcError = { code: 'PERMISSION_DENIED', message: 'Permission denied', retryable: false }
// The fixed text keeps the paths of system errors out of the pages.
const NOT_FOUND: IpcError = { code: 'NOT_FOUND', message: 'Resource not found', retryable: false }
const NETWORK_FAILED: IpcError = { code: 'OPERATION_FAILED', message: 'Network request failed', retryable: true }

/** The errno codes along an error's chain of causes, from the outermost inwards. */
export function collectErrorCodes(error: unknown): string[] {
  const codes: string[] = []
  const seen = new Set<unknown>()
  let current = error
  for (let depth = 0; depth < MAX_CAUSE_DEPTH && current instanceof Error && !seen.has(current); depth += 1) {
    seen.add(current)
    const code = 'code' in current ? current.code : undefined
    if (typeof code === 'string' && code !== '') codes.push(code)
    current = current.cause
  }
  return codes
}

function classifyCode(code: string): IpcError | null {
  if (PERMISSION_ERROR_CODES.has(code)) return PERMISSION_DENIED
  if (NOT_FOUND_ERROR_CODES.has(code)) return NOT_FOUND
  if (NETWORK_ERROR_CODES.has(code)) return NETWORK_FAILED
  return null
}

/** Converts whatever a handler threw into an error that is safe to send to a page. */
export function sanitizeError(error: unknown): IpcError {
  if (error instanceof IpcCancelledError) return CANCELLED
  if (error instanceof InvalidArgumentsError)
    return { code: 'VALIDATION_ERROR', message: error.message, retryable: false }
  for (const code of collectErrorCodes(error)) {
    const known = classifyCode(code)
    if (known !== null) return known
  }
  const message = error instanceof Error ? error.message.trim() : ''
  const text = message.toLowerCase()
  const mentions = (...words: string[]) => words.some((word) => text.includes(word))
  if (mentions('permission', 'eacces')) return PERMISSION_DENIED
  if (mentions('not found', 'enoent')) return NOT_FOUND
  if (mentions('invalid', 'validation', 'blocked')) {
    return { code: 'VALIDATION_ERROR', message: (error as Error).message, retryable: false }
  }
  return { code: 'INTERNAL_ERROR', message: message || 'Operation failed', retryable: true }
}
