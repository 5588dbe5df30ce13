/*
 * Tests how a record survives in two slots: first single frames, then the choice of the slot to
 * write next, then reading without locks. The helper frame builds valid bytes and altered damages
 * them, by default with a renewed checksum so that the intended fault is the one found. Byte
 * positions follow the frame layout, with the checksum at 20 to 23 and the payload from 24.
 */
import { expect, test } from 'vitest'
import { crc32Update, viewOf } from './bytes'
import {
  classifyDualSlotCandidate,
  type DualSlotCandidate,
  decodeDualSlotFrame,
  encodeDualSlotFrame,
  nextDualSlotGeneration,
  pickDualSlotWinner,
  readNewestDualSlotPayload,
} from './dual-slot-frame'
import { vaultErr, vaultOk } from './vault-result'

const frame = (generation: number, text = `{"at":${generation}}`) => encodeDualSlotFrame(BigInt(generation), text)

/** Changes bytes of a valid frame, and its checksum too unless the damage is to show there. */
function altered(change: (bytes: Uint8Array) => Uint8Array | undefined, sealed = true): Uint8Array {
  const original = frame(3)
  // An edit in place returns undefined and keeps the original array; a new array, such as a longer
  // one, replaces it.
  const bytes = change(original) ?? original
  // Skips the stored checksum at 20 to 23, and inverts once, after both parts have run through.
  const crc = ~crc32Update(crc32Update(0xffffffff, bytes, 0, 20), bytes, 24) >>> 0
  if (sealed) viewOf(bytes).setUint32(20, crc, true)
  return bytes
}

/**
 * Byte 25 lies in the payload; with the old checksum left in place, the frame fails on that alone.
 */
const damaged = altered((bytes) => void bytes.set([0], 25), false)

test('a frame returns its text, and every kind of damage is told apart', () => {
  const text = '{"title":"Ünïcode ✓"}'
  const last = 2n ** 64n - 1n
  expect(decodeDualSlotFrame(encodeDualSlotFrame(last, text))).toMatchObject({ generation: last, jsonText: text })
  const reasonOf = (bytes: Uint8Array) => decodeDualSlotFrame(bytes)
  expect(reasonOf(frame(1).subarray(0, 23))).toMatchObject({ reason: 'truncated' })
  expect(reasonOf(altered((bytes) => void bytes.set([0])))).toMatchObject({ reason: 'bad-magic' })
  expect(reasonOf(altered((bytes) => void bytes.fill(0, 8, 16)))).toMatchObject({ reason: 'invalid-generation' })
  // One more byte makes the payload 9 bytes long while the header still says 8.
  expect(reasonOf(altered((bytes) => Uint8Array.of(...bytes, 0)))).toMatchObject({ reason: 'length-mismatch' })
  expect(reasonOf(damaged)).toMatchObject({ reason: 'crc-mismatch' })
  // 0x80 cannot stand here in UTF-8, and the renewed checksum lets the frame reach that check.
  expect(reasonOf(altered((bytes) => void bytes.set([0x80], 25)))).toMatchObject({ reason: 'invalid-utf8' })
  expect(() => nextDualSlotGeneration(last)).toThrow('Dual-slot generation out of u64 range')
})

test('a write never replaces the newest valid copy', () => {
  const choose = (a: DualSlotCandidate, b: DualSlotCandidate) =>
    pickDualSlotWinner(classifyDualSlotCandidate(a), classifyDualSlotCandidate(b))
  expect(choose(frame(7), frame(8))).toMatchObject({ slot: 'b', nextWriteSlot: 'a', otherCorrupted: false })
  expect(choose(frame(5), frame(5))).toMatchObject({ slot: 'a', nextWriteSlot: 'b' })
  expect(choose(frame(3), damaged)).toMatchObject({ slot: 'a', nextWriteSlot: 'b', otherCorrupted: true })
  // The locked slot may hold something newer, so the flag tells the caller about it.
  expect(choose('locked', frame(3))).toMatchObject({ slot: 'b', nextWriteSlot: 'a', otherLocked: true })
  expect(choose('locked', 'missing')).toEqual({ kind: 'retry-locked' })
  expect(choose('missing', 'missing')).toEqual({ kind: 'empty', nextWriteSlot: 'a' })
  // Damage must not pass for a record that was never written.
  expect(choose('missing', damaged)).toEqual({ kind: 'corrupted' })
})

test('a reader without locks takes the newest copy that is whole', () => {
  const read = (...slots: Parameters<typeof readNewestDualSlotPayload>[0]) =>
    readNewestDualSlotPayload(
      slots,
      (bytes) => new TextDecoder().decode(bytes),
      (text) => (text === 'rejected' ? null : text),
    )
  expect(read(frame(7), frame(8))).toEqual(vaultOk('{"at":8}'))
  expect(read(frame(7), damaged)).toEqual(vaultOk('{"at":7}'))
  expect(read(frame(7), 'lock-conflict')).toEqual(vaultOk('{"at":7}'))
  // A lock outranks a missing slot, as the record may exist and be busy.
  expect(read('lock-conflict', 'not-found')).toEqual(vaultErr('lock-conflict'))
  expect(read('not-found', 'not-found')).toEqual(vaultOk(null))
  expect(read('not-found', damaged)).toEqual(vaultErr('corrupted'))
  // A failed read ends the search at once, even though the other slot is whole.
  expect(read('io-failed', frame(8))).toEqual(vaultErr('io-failed'))
  // The older copy would be out of date.
  expect(read(frame(7), frame(8, 'rejected'))).toEqual(vaultErr('corrupted'))
})
