import { z } from 'zod'
import { crc32, decodeUtf8, encodeUtf8, isCount, matchesAscii, viewOf, writeAscii } from './bytes'
import { parseJsonAs } from './parse-json'
import { PCM_SAMPLE_RATE, type PcmChannels, type PcmGeometry } from './pcm-geometry'
import { formatRecordingIdFromUuidBytes, isSafeRecordingId, parseRecordingUuidBytes } from './vault-ids'
import { isValidVaultOwner, type RecordingOwner, recordingOwnerSchema, sameVaultOwner } from './vault-owner'

export const PCM_HEADER_BYTES = 4096
export const PCM_HEADER_FORMAT_VERSION = 1
export const PCM_HEADER_SAMPLE_RATE = PCM_SAMPLE_RATE
export const PCM_HEADER_ENCODING_S16LE = 1

export const PCM_START_MAGIC = 'TLPCM001'
const END_MAGIC = 'END1'

/** Byte offsets. Integers are little-endian; the space between the metadata JSON and the end magic is zero. */
const AT = {
  startMagic: 0,
  formatVersion: 8,
  headerBytes: 10,
  sampleRate: 12,
  channels: 16,
  encoding: 17,
  flags: 18,
  createdAtMs: 20,
  uuid: 28,
  metadataLength: 44,
  metadata: 48,
  endMagic: 4088,
  crc: 4092,
} as const

export const PCM_HEADER_MAX_META_JSON_BYTES = AT.endMagic - AT.metadata

/** The cloud note and the memo in it that a recording becomes. */
export interface RecordingTarget {
  readonly noteId: string
  readonly memoId: string
}

export interface PcmHeaderInput {
  readonly recordingId: string
  readonly channels: PcmChannels
  readonly createdAtMs: number
  readonly owner: RecordingOwner
  readonly target?: RecordingTarget | undefined
}

export interface PcmHeader extends PcmHeaderInput {
  readonly formatVersion: 1
  readonly sampleRate: 16000
  readonly encoding: 'pcm-s16le'
}

type PcmHeaderFailureReason =
  | 'truncated'
  | 'bad-start-magic'
  | 'bad-end-magic'
  | 'crc-mismatch'
  | 'unsupported-format'
  | 'invalid-metadata'
  | 'uuid-mismatch'
  | 'directory-mismatch'

export type PcmHeaderDecodeResult =
  { readonly ok: true; readonly header: PcmHeader } | { readonly ok: false; readonly reason: PcmHeaderFailureReason }

export type PcmFileStatus =
  | { readonly status: 'valid'; readonly header: PcmHeader; readonly geometry: PcmGeometry }
  | { readonly status: 'corrupted-header'; readonly reason: PcmHeaderFailureReason; readonly hasNonEmptyBytes: boolean }

const metadataSchema = z.object({
  recordingId: z.string().refine(isSafeRecordingId),
  owner: recordingOwnerSchema,
  target: z.object({ noteId: z.string().min(1), memoId: z.string().min(1) }).optional(),
})

type PcmHeaderMetadata = z.output<typeof metadataSchema>

export function parseHeaderJsonPayload(text: string): PcmHeaderMetadata | null {
  return parseJsonAs(metadataSchema, text)
}

function encodeMetadata({ recordingId, owner, target }: PcmHeaderInput): Uint8Array {
  if (!isValidVaultOwner(owner)) throw new RangeError('PCM header owner account and environment must be non-empty')
  if (target && !(target.noteId && target.memoId)) {
    throw new RangeError('PCM header target noteId and memoId must be non-empty')
  }
  const metadata = encodeUtf8(
    JSON.stringify({
      recordingId,
      owner: { account: owner.account, environment: owner.environment },
      target: target && { noteId: target.noteId, memoId: target.memoId },
    }),
  )
  if (metadata.length > PCM_HEADER_MAX_META_JSON_BYTES) {
    throw new RangeError(`PCM header metadata exceeds ${PCM_HEADER_MAX_META_JSON_BYTES} UTF-8 bytes`)
  }
  return metadata
}

export function encodePcmHeader(input: PcmHeaderInput): Uint8Array<ArrayBuffer> {
  const uuid = parseRecordingUuidBytes(input.recordingId)
  if (uuid === null) throw new RangeError('PCM header requires a valid local-<uuid> recordingId')
  if (input.channels !== 1 && input.channels !== 2) throw new RangeError('PCM header channels must be 1 or 2')
  if (!isCount(input.createdAtMs)) throw new RangeError('PCM header createdAtMs must be a non-negative safe integer')
  const metadata = encodeMetadata(input)

  const bytes = new Uint8Array(PCM_HEADER_BYTES)
  const view = viewOf(bytes)
  writeAscii(bytes, AT.startMagic, PCM_START_MAGIC)
  view.setUint16(AT.formatVersion, PCM_HEADER_FORMAT_VERSION, true)
  view.setUint16(AT.headerBytes, PCM_HEADER_BYTES, true)
  view.setUint32(AT.sampleRate, PCM_HEADER_SAMPLE_RATE, true)
  view.setUint8(AT.channels, input.channels)
  view.setUint8(AT.encoding, PCM_HEADER_ENCODING_S16LE)
  view.setBigUint64(AT.createdAtMs, BigInt(input.createdAtMs), true)
  bytes.set(uuid, AT.uuid)
  view.setUint32(AT.metadataLength, metadata.length, true)
  bytes.set(metadata, AT.metadata)
  writeAscii(bytes, AT.endMagic, END_MAGIC)
  view.setUint32(AT.crc, crc32(bytes, 0, AT.crc), true)
  return bytes
}

function isSupportedFormat(view: DataView): boolean {
  return (
    view.getUint16(AT.formatVersion, true) === PCM_HEADER_FORMAT_VERSION &&
    view.getUint16(AT.headerBytes, true) === PCM_HEADER_BYTES &&
    view.getUint32(AT.sampleRate, true) === PCM_HEADER_SAMPLE_RATE &&
    view.getUint8(AT.encoding) === PCM_HEADER_ENCODING_S16LE &&
    view.getUint16(AT.flags, true) === 0
  )
}

function decodeMetadata(bytes: Uint8Array): PcmHeaderMetadata | null {
  const end = AT.metadata + viewOf(bytes).getUint32(AT.metadataLength, true)
  if (end > AT.endMagic || bytes.subarray(end, AT.endMagic).some((byte) => byte !== 0)) return null
  const text = decodeUtf8(bytes, AT.metadata, end)
  return text === null ? null : parseHeaderJsonPayload(text)
}

/** Reads the first 4096 bytes. The expected id is the name of the directory that the file was found in. */
export function decodePcmHeader(bytes: Uint8Array, expectedRecordingId?: string): PcmHeaderDecodeResult {
  const fail = (reason: PcmHeaderFailureReason) => ({ ok: false, reason }) as const
  if (bytes.length < PCM_HEADER_BYTES) return fail('truncated')
  if (!matchesAscii(bytes, AT.startMagic, PCM_START_MAGIC)) return fail('bad-start-magic')
  if (!matchesAscii(bytes, AT.endMagic, END_MAGIC)) return fail('bad-end-magic')
  const view = viewOf(bytes)
  if (view.getUint32(AT.crc, true) !== crc32(bytes, 0, AT.crc)) return fail('crc-mismatch')
  const channels = view.getUint8(AT.channels)
  if (!isSupportedFormat(view) || (channels !== 1 && channels !== 2)) return fail('unsupported-format')
  const createdAtMs = Number(view.getBigUint64(AT.createdAtMs, true))
  const metadata = decodeMetadata(bytes)
  if (!isCount(createdAtMs) || metadata === null) return fail('invalid-metadata')
  if (formatRecordingIdFromUuidBytes(bytes, AT.uuid) !== metadata.recordingId) return fail('uuid-mismatch')
  if (expectedRecordingId !== undefined && expectedRecordingId !== metadata.recordingId) {
    return fail('directory-mismatch')
  }
  return {
    ok: true,
    header: { formatVersion: 1, sampleRate: 16000, channels, encoding: 'pcm-s16le', createdAtMs, ...metadata },
  }
}

/** Version, rate and encoding are not compared: the decoder accepts only one value for each. */
export function samePcmHeaderMetadata(a: PcmHeader, b: PcmHeader): boolean {
  return (
    a.recordingId === b.recordingId &&
    a.channels === b.channels &&
    a.createdAtMs === b.createdAtMs &&
    sameVaultOwner(a.owner, b.owner) &&
    a.target?.noteId === b.target?.noteId &&
    a.target?.memoId === b.target?.memoId
  )
}
