import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex } from '@noble/hashes/utils.js'

const DIGEST_BYTES = 16

/**
 * Represents an access token wherever data is separated by account: in storage keys, stored values and query keys. The
 * token itself never goes there. When signed out, both are empty strings.
 */
export function accessTokenDigest(token: string): string {
  return token === '' ? '' : bytesToHex(sha256(new TextEncoder().encode(token)).subarray(0, DIGEST_BYTES))
}
