import { accessTokenDigest } from '#shared/account/access-token-digest'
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
