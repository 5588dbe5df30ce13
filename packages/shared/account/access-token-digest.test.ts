/*
 * Pins the digest to the first 32 hex digits of the SHA-256 over the token's UTF-8 bytes; `Ä`
 * would expose another encoding.
 */
import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { accessTokenDigest } from './access-token-digest'

test('is the first half of the SHA-256, and empty for an empty token', () => {
  const expected = createHash('sha256').update('tok_Ä').digest('hex').slice(0, 32)
  expect([accessTokenDigest('tok_Ä'), accessTokenDigest('')]).toEqual([expected, ''])
})
