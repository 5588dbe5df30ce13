import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex } from '@noble/hashes/utils.js'

const DIGEST_BYTES = 16

/**
 * Stands for an access token wherever something is kept apart by account: in storage keys, stored values and query
 * keys. The token itself never goes there. Nobody signed in has the empty text for both.
 */
export function accessTokenDigest(token: string): string {
  return token === '' ? '' : bytesToHex(sha256(new TextEncoder().encode(token)).subarray(0, DIGEST_BYTES))
}
