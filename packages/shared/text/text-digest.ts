import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex } from '@noble/hashes/utils.js'

const DIGEST_BYTES = 16

/** Names a text without its surrounding white space, which editors and the backend may add or drop. */
export function textDigest(text: string): string {
  return bytesToHex(sha256(new TextEncoder().encode(text.trim())).subarray(0, DIGEST_BYTES))
}
