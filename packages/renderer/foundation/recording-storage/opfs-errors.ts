import {
  isVaultError,
  type VaultErrorCode,
  type VaultResult,
  vaultErr,
  vaultOk,
} from '#shared/recording-domain/storage/vault-result'

const CODES_BY_NAME: Readonly<Record<string, VaultErrorCode>> = {
  NotFoundError: 'not-found',
  // Somebody else has the file open for writing.
  NoModificationAllowedError: 'lock-conflict',
  QuotaExceededError: 'storage-full',
  NotAllowedError: 'storage-unavailable',
  SecurityError: 'storage-unavailable',
  AbortError: 'aborted',
}

export function classifyOpfsError(cause: unknown): VaultErrorCode {
  if (isVaultError(cause)) return cause.code
  return (cause instanceof Error ? CODES_BY_NAME[cause.name] : undefined) ?? 'io-failed'
}

/** A `File` can no longer be read once somebody has written to the file behind it. */
export function isOutdatedFileError(cause: unknown): boolean {
  return cause instanceof Error && cause.name === 'NotReadableError'
}

export async function toVaultResult<Value>(operation: () => Value | Promise<Value>): Promise<VaultResult<Value>> {
  try {
    return vaultOk(await operation())
  } catch (cause) {
    return vaultErr(classifyOpfsError(cause))
  }
}

/** Returns null if the operation fails because its file or directory does not exist. */
export async function unlessMissing<Value>(operation: Promise<Value>): Promise<Value | null> {
  try {
    return await operation
  } catch (cause) {
    if (classifyOpfsError(cause) === 'not-found') return null
    throw cause
  }
}
