import { crc32Update, decodeUtf8, encodeUtf8, matchesAscii, viewOf, writeAscii } from './bytes'
import { type VaultErrorCode, type VaultResult, vaultErr, vaultOk } from './vault-result'

/**
 * A store without atomic rename keeps each small JSON record in two files, the slots. A write always replaces the slot
 * that does not hold the newest valid copy, so a torn write leaves the previous copy readable.
 */
export const DUAL_SLOTS = ['a', 'b'] as const

export type DualSlot = (typeof DUAL_SLOTS)[number]

/** How long a reader waits before it looks again at a slot that is being written. */
export const DUAL_SLOT_RETRY_DELAYS_MS = [5, 15, 30] as const

const MAGIC = 'TLMETA01'
const MAX_GENERATION = 2n ** 64n - 1n
const MAX_PAYLOAD_BYTES = 2 ** 32 - 1

/** Byte offsets. Integers are little-endian, and the checksum covers everything but itself. */
const AT = { magic: 0, generation: 8, payloadLength: 16, checksum: 20, payload: 24 } as const

export type DualSlotFailureReason =
  'truncated' | 'bad-magic' | 'invalid-generation' | 'length-mismatch' | 'crc-mismatch' | 'invalid-utf8'

export interface DualSlotFrame {
  readonly generation: bigint
  readonly jsonText: string
  readonly payloadByteLength: number
}

/** What was found in place of a slot: "locked" while another context writes it. */
export type DualSlotCandidate = Uint8Array | 'missing' | 'locked'

export type ClassifiedDualSlot =
  { readonly kind: 'missing' | 'locked' | 'corrupted' } | { readonly kind: 'valid'; readonly frame: DualSlotFrame }

export type DualSlotChoice =
  | {
      readonly kind: 'winner'
      readonly slot: DualSlot
      readonly nextWriteSlot: DualSlot
      readonly frame: DualSlotFrame
      readonly otherCorrupted: boolean
      readonly otherLocked: boolean
    }
  | { readonly kind: 'empty'; readonly nextWriteSlot: 'a' }
  | { readonly kind: 'retry-locked' | 'corrupted' }

type OpenedFrame =
  | { readonly ok: true; readonly generation: bigint; readonly payload: Uint8Array }
  | { readonly ok: false; readonly reason: DualSlotFailureReason }

function checksumOf(frame: Uint8Array): number {
  return ~crc32Update(crc32Update(0xffffffff, frame, 0, AT.checksum), frame, AT.payload) >>> 0
}

export function encodeDualSlotFrame(generation: bigint, jsonText: string): Uint8Array<ArrayBuffer> {
  if (generation < 1n || generation > MAX_GENERATION) {
    throw new RangeError('Dual-slot generation must be in [1, 2^64 - 1]')
  }
  const payload = encodeUtf8(jsonText)
  if (payload.length > MAX_PAYLOAD_BYTES) throw new RangeError('Dual-slot payload exceeds u32 byte limit')
  const frame = new Uint8Array(AT.payload + payload.length)
  const view = viewOf(frame)
  writeAscii(frame, AT.magic, MAGIC)
  view.setBigUint64(AT.generation, generation, true)
  view.setUint32(AT.payloadLength, payload.length, true)
  frame.set(payload, AT.payload)
  view.setUint32(AT.checksum, checksumOf(frame), true)
  return frame
}

function openFrame(bytes: Uint8Array): OpenedFrame {
  const fail = (reason: DualSlotFailureReason) => ({ ok: false, reason }) as const
  if (bytes.length < AT.payload) return fail('truncated')
  if (!matchesAscii(bytes, AT.magic, MAGIC)) return fail('bad-magic')
  const view = viewOf(bytes)
  const generation = view.getBigUint64(AT.generation, true)
  if (generation === 0n) return fail('invalid-generation')
  if (view.getUint32(AT.payloadLength, true) !== bytes.length - AT.payload) return fail('length-mismatch')
  if (view.getUint32(AT.checksum, true) !== checksumOf(bytes)) return fail('crc-mismatch')
  return { ok: true, generation, payload: bytes.subarray(AT.payload) }
}

/** The JSON text is not parsed. */
export function decodeDualSlotFrame(
  bytes: Uint8Array,
): ({ readonly ok: true } & DualSlotFrame) | { readonly ok: false; readonly reason: DualSlotFailureReason } {
  const opened = openFrame(bytes)
  if (!opened.ok) return opened
  const jsonText = decodeUtf8(opened.payload)
  if (jsonText === null) return { ok: false, reason: 'invalid-utf8' }
  return { ok: true, generation: opened.generation, jsonText, payloadByteLength: opened.payload.length }
}

export function classifyDualSlotCandidate(candidate: DualSlotCandidate): ClassifiedDualSlot {
  if (typeof candidate === 'string') return { kind: candidate }
  const decoded = decodeDualSlotFrame(candidate)
  return decoded.ok ? { kind: 'valid', frame: decoded } : { kind: 'corrupted' }
}

/** Of two equal generations, slot "a" wins. */
export function pickDualSlotWinner(a: ClassifiedDualSlot, b: ClassifiedDualSlot): DualSlotChoice {
  const isBNewer = b.kind === 'valid' && (a.kind !== 'valid' || b.frame.generation > a.frame.generation)
  const [winner, other] = isBNewer ? [b, a] : [a, b]
  if (winner.kind === 'valid') {
    return {
      kind: 'winner',
      slot: isBNewer ? 'b' : 'a',
      nextWriteSlot: isBNewer ? 'a' : 'b',
      frame: winner.frame,
      otherCorrupted: other.kind === 'corrupted',
      otherLocked: other.kind === 'locked',
    }
  }
  if (a.kind === 'locked' || b.kind === 'locked') return { kind: 'retry-locked' }
  return a.kind === 'missing' && b.kind === 'missing' ? { kind: 'empty', nextWriteSlot: 'a' } : { kind: 'corrupted' }
}

export function nextDualSlotGeneration(current?: bigint): bigint {
  if (current === undefined) return 1n
  if (current < 0n || current >= MAX_GENERATION) throw new RangeError('Dual-slot generation out of u64 range')
  return current + 1n
}

/**
 * Reads a record without any lock. A candidate is a slot's bytes or the code of the failed read. The newest valid copy
 * counts; null when there is none because neither slot exists.
 */
export function readNewestDualSlotPayload<Payload, Result>(
  candidates: readonly (Uint8Array | VaultErrorCode)[],
  decodePayload: (bytes: Uint8Array) => Payload | null,
  finish: (payload: Payload) => Result | null,
): VaultResult<Result | null> {
  let newest: { readonly generation: bigint; readonly payload: Payload } | null = null
  for (const candidate of candidates) {
    if (candidate === 'not-found' || candidate === 'lock-conflict') continue
    if (typeof candidate === 'string') return vaultErr(candidate)
    const opened = openFrame(candidate)
    if (!opened.ok || opened.generation <= (newest?.generation ?? 0n)) continue
    const payload = decodePayload(opened.payload)
    if (payload !== null) newest = { generation: opened.generation, payload }
  }
  if (newest !== null) {
    const result = finish(newest.payload)
    return result === null || result === '' ? vaultErr('corrupted') : vaultOk(result)
  }
  if (candidates.includes('lock-conflict')) return vaultErr('lock-conflict')
  return candidates.every((candidate) => candidate === 'not-found') ? vaultOk(null) : vaultErr('corrupted')
}
