import { accessTokenDigest } from '#shared/account/access-token-digest'
import type { AuthClearKind } from '#shared/ipc/auth'
import { readLocalPreference, writeLocalPreference } from '../browser/local-preference'

/** The storage key of the token's digest, through which other windows see it set, changed and removed. */
export const TOKEN_STORAGE_KEY = 'token'

export function readTokenDigest(): string | null {
  return readLocalPreference(TOKEN_STORAGE_KEY) || null
}

/** Stores the digest, never the token. */
export function mirrorToken(token: string | null): void {
  writeLocalPreference(TOKEN_STORAGE_KEY, accessTokenDigest(token ?? '') || null)
}

/** An empty text tells the other windows that nobody has signed out on purpose. */
export function mirrorSessionEnd(kind: AuthClearKind): void {
  writeLocalPreference(TOKEN_STORAGE_KEY, kind === 'revoked' ? '' : null)
}
