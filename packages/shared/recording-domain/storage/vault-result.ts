export const VAULT_ERROR_CODES = [
  'storage-full',
  'storage-unavailable',
  'not-found',
  'corrupted',
  'lock-conflict',
  'invalid-key',
  'ownership-mismatch',
  'aborted',
  'io-failed',
] as const

export type VaultErrorCode = (typeof VAULT_ERROR_CODES)[number]

export interface VaultFailure {
  readonly ok: false
  readonly code: VaultErrorCode
}

/** What every vault operation returns. Only the code crosses process borders, never a message or a path. */
export type VaultResult<Value = void> = { readonly ok: true; readonly value: Value } | VaultFailure

/** Free space required to start a new recording. */
export const MIN_FREE_SPACE_BYTES = 64 * 1024 * 1024

export function vaultOk(): VaultResult<void>
export function vaultOk<Value>(value: Value): VaultResult<Value>
export function vaultOk(value?: unknown): VaultResult<unknown> {
  return { ok: true, value }
}

export function vaultErr(code: VaultErrorCode): VaultFailure {
  return { ok: false, code }
}

export class VaultError extends Error {
  override readonly name = 'VaultError'
  readonly code: VaultErrorCode

  constructor(code: VaultErrorCode, message = `RecordingVault error: ${code}`) {
    super(message)
    this.code = code
  }
}

export function isVaultError(value: unknown): value is VaultError {
  return value instanceof VaultError
}

/** For a code from outside that no schema has checked. */
export function isVaultErrorCode(value: unknown): value is VaultErrorCode {
  return VAULT_ERROR_CODES.some((code) => code === value)
}

/** Returns the value, or throws the failure as a `VaultError`. */
export function unwrapVaultResult<Value>(result: VaultResult<Value>, message?: string): Value {
  if (!result.ok) throw new VaultError(result.code, message)
  return result.value
}
