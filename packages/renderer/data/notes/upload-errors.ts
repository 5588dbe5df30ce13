/*
 * Gives uploads their address and their own network error, and decides how loudly a failed upload
 * is reported. The checks run from the most specific cause to the least: cancelled or already
 * explained to the user, then a business code, a network failure, an HTTP status, and last
 * anything unknown.
 */
import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { endpointPath } from '#renderer/foundation/http/endpoint-path'
import { getBusinessCode, HttpError } from '#renderer/foundation/http/request-errors'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { callUrl } from '#shared/backend-api/call'
import { businessCodeDisposition } from '#shared/backend-api/codes'
import { uploadFile } from '#shared/backend-api/files'
import { UserFacingError } from './note-errors'

/** A `TypeError` like that of a failed `fetch`, so that it reads as a network failure everywhere. */
export class UploadNetworkError extends TypeError {
  override readonly name = 'UploadNetworkError'

  constructor() {
    super('Upload failed: network error')
  }
}

/**
 * Reports without a fingerprint come from errors of an unknown kind.
 */
export type UploadErrorReport =
  | { readonly kind: 'silent' }
  | { readonly kind: 'breadcrumb'; readonly path: string; readonly code: number; readonly reason: string }
  | { readonly kind: 'report'; readonly level: 'warning' | 'error'; readonly fingerprint?: readonly string[] }

export function uploadUrl(): string {
  return callUrl(getPlatform().env.apiBaseUrl ?? '', uploadFile)
}

/** Says whether and how the caller of an upload reports its failure. */
export function classifyUploadError(error: unknown): UploadErrorReport {
  if (isAbortError(error) || error instanceof UserFacingError) return { kind: 'silent' }
  const path = endpointPath(uploadUrl())
  const code = getBusinessCode(error)
  // Compared with undefined, so that a code of 0 would still count. The table of codes decides
  // first; what is left is reported as a warning, grouped by path and code.
  if (code !== undefined) {
    const { disposition, reason } = businessCodeDisposition(code)
    if (disposition === 'silent') return { kind: 'silent' }
    if (disposition === 'breadcrumb') return { kind: 'breadcrumb', path, code, reason }
    return { kind: 'report', level: 'warning', fingerprint: ['business', path, String(code)] }
  }
  if (error instanceof UploadNetworkError) {
    // A failure while offline is expected, so only one that happens online is worth a warning.
    if (!navigator.onLine) return { kind: 'silent' }
    return { kind: 'report', level: 'warning', fingerprint: ['http', 'fetch-failure', 'POST', path] }
  }
  if (!(error instanceof HttpError)) return { kind: 'report', level: 'error' }
  // An HTTP 401 is not reported; another status, such as 500, is an error grouped by path and
  // status.
  if (error.status === 401) return { kind: 'silent' }
  return { kind: 'report', level: 'error', fingerprint: ['http', 'POST', path, String(error.status)] }
}
