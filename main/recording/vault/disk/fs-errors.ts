import {
  isVaultError,
  type VaultErrorCode,
  type VaultResult,
  vaultErr,
  vaultOk,
} from '#shared/recording-domain/storage/vault-result'

const SAFE_ERRNO_TOKEN_PATTERN = /^[A-Z0-9_]{1,32}$/

const CODES_BY_ERRNO: Readonly<Record<string, VaultErrorCode>> = {
  ENOSPC: 'storage-full',
  EDQUOT: 'storage-full',
  ENOENT: 'not-found',
  EACCES: 'storage-unavailable',
  EPERM: 'storage-unavailable',
  EROFS: 'storage-unavailable',
  ENODEV: 'storage-unavailable',
  ENXIO: 'storage-unavailable',
}

/** Logs a failure that does not change the outcome. Only the cause's errno token is logged, never its message. */
export type VaultWarn = (message: string, cause: unknown) => void

/** A failure that is safe to report: the messages of file errors hold paths. */
export interface VaultFault {
  readonly error: Error
  readonly vaultCode: VaultErrorCode
  readonly errno: string | null
}

export function extractErrnoCode(cause: unknown): string | null {
  const code = typeof cause === 'object' && cause !== null && 'code' in cause ? cause.code : null
  return typeof code === 'string' && SAFE_ERRNO_TOKEN_PATTERN.test(code) ? code : null
}

export function classifyFsError(cause: unknown): VaultErrorCode {
  if (isVaultError(cause)) return cause.code
  if (cause instanceof Error && cause.name === 'AbortError') return 'aborted'
  return CODES_BY_ERRNO[extractErrnoCode(cause) ?? ''] ?? 'io-failed'
}

export function createSanitizedVaultFault(cause: unknown, operation: string): VaultFault {
  const vaultCode = classifyFsError(cause)
  const errno = extractErrnoCode(cause)
  const message = `Recording vault unexpected failure [${operation}]: code=${vaultCode}${errno ? ` errno=${errno}` : ''}`
  return { error: Object.assign(new Error(message), { name: 'RecordingVaultFault' }), vaultCode, errno }
}

/** Inside the vault, failures are thrown. This turns them into a result at its border. */
export async function toVaultResult<Value>(operation: () => Value | Promise<Value>): Promise<VaultResult<Value>> {
  try {
    return vaultOk(await operation())
  } catch (cause) {
    return vaultErr(classifyFsError(cause))
  }
}

/** Returns null if the operation fails because its file does not exist. */
export async function unlessMissing<Value>(operation: Promise<Value>): Promise<Value | null> {
  try {
    return await operation
  } catch (cause) {
    if (extractErrnoCode(cause) === 'ENOENT') return null
    throw cause
  }
}
