/*
 * Pins the stored header format from both sides: the encoder must produce fixed bytes, and the
 * decoder must name the right reason for each kind of damage. The damage cases start from one
 * valid header, change a single byte and then repair the checksum, which separates the checksum
 * test from the checks behind it. The last tests cover wrong lengths, a foreign recording id and
 * the metadata limit.
 */
import { expect, test } from 'vitest'
import { crc32, encodeUtf8, viewOf } from './bytes'
import { decodePcmHeader, encodePcmHeader, type PcmHeaderInput } from './pcm-header'

const recordingId = 'local-0a1b2c3d-0000-4000-8000-0000000000ff'
/**
 * The time needs more than 32 bits and the account has a multi-byte character, so a narrow field
 * or a count of characters instead of bytes would show.
 */
const input: PcmHeaderInput = {
  recordingId,
  channels: 2,
  createdAtMs: 2 ** 40,
  owner: { account: 'uid-安', environment: 'e' },
}
const reasonOf = (bytes: Uint8Array, expectedId = recordingId) => {
  const decoded = decodePcmHeader(bytes, expectedId)
  return decoded.ok ? 'ok' : decoded.reason
}

test('the stored layout', () => {
  const bytes = encodePcmHeader(input)
  const hex = (start: number, end: number) =>
    [...bytes.slice(start, end)].map((byte) => byte.toString(16).padStart(2, '0')).join('')
  // Numbers are little-endian: the sample rate 16,000 is 0x3e80 and appears as 803e0000.
  expect(hex(0, 28)).toBe('544c50434d30303101000010803e0000020100000000000000010000')
  // The recording id without its prefix and dashes, as 16 raw bytes.
  expect(hex(28, 44)).toBe('0a1b2c3d0000400080000000000000ff')
  expect(hex(4088, 4092)).toBe('454e4431')
  // The standard check value of CRC-32.
  expect(crc32(encodeUtf8('123456789'))).toBe(0xcbf43926)
  expect(decodePcmHeader(bytes)).toEqual({
    ok: true,
    header: { ...input, formatVersion: 1, sampleRate: 16000, encoding: 'pcm-s16le' },
  })
})

test.each([
  { offset: 0, value: 0, reason: 'bad-start-magic' },
  { offset: 4088, value: 0, reason: 'bad-end-magic' },
  { offset: 8, value: 2, reason: 'unsupported-format' },
  { offset: 16, value: 3, reason: 'unsupported-format' },
  { offset: 27, value: 1, reason: 'invalid-metadata' },
  { offset: 45, value: 0xff, reason: 'invalid-metadata' },
  { offset: 50, value: 0xc0, reason: 'invalid-metadata' },
  { offset: 4087, value: 1, reason: 'invalid-metadata' },
  { offset: 30, value: 1, reason: 'uuid-mismatch' },
])('byte $offset changed under a correct checksum is $reason', ({ offset, value, reason }) => {
  const bytes = encodePcmHeader(input)
  bytes[offset] = value
  // The magics are tested before the checksum, so they keep their own reason while other damage is
  // first seen as a mismatch.
  expect(reasonOf(bytes)).toBe(reason.endsWith('magic') ? reason : 'crc-mismatch')
  // The checksum covers the first 4092 bytes and fills the last four.
  viewOf(bytes).setUint32(4092, crc32(bytes, 0, 4092), true)
  expect(reasonOf(bytes)).toBe(reason)
})

test('a header that is cut off or in the wrong directory is refused', () => {
  expect(reasonOf(encodePcmHeader(input).subarray(0, 4095))).toBe('truncated')
  // This header is intact in itself; only the id expected by the caller differs.
  expect(reasonOf(encodePcmHeader(input), recordingId.replace('ff', 'fe'))).toBe('directory-mismatch')
})

test('metadata may fill its space to the last byte', () => {
  const withAccount = (length: number) => ({ ...input, owner: { account: 'a'.repeat(length), environment: 'e' } })
  // The JSON length with an empty account, taken from 4040, leaves the room for the name, as each
  // "a" adds one byte.
  const room = 4040 - JSON.stringify({ recordingId, owner: withAccount(0).owner }).length
  expect(reasonOf(encodePcmHeader(withAccount(room)))).toBe('ok')
  expect(() => encodePcmHeader(withAccount(room + 1))).toThrow('exceeds 4040')
})
