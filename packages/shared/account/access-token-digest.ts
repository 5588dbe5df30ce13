import { textDigest } from '../text/text-digest'

/**
 * Represents an access token wherever data is separated by account: in storage keys, stored values and query keys. The
 * token itself never goes there. When signed out, both are empty strings.
 */
export function accessTokenDigest(token: string): string {
  return token === '' ? '' : textDigest(token)
}
