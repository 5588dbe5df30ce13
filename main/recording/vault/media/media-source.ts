import { encodeWavHeader } from '#shared/audio/wav'
import type { PlaybackRequest } from '#shared/ipc/recording-vault'
import { resolveClampedAlignedPcmBytes } from '#shared/recording-domain/storage/pcm-geometry'
import { PCM_HEADER_BYTES } from '#shared/recording-domain/storage/pcm-header'
import {
  extractRecordingOwnerFromJson,
  type RecordingOwner,
  sameVaultOwner,
} from '#shared/recording-domain/storage/vault-owner'
import { unwrapVaultResult, VaultError } from '#shared/recording-domain/storage/vault-result'
import { requireValidPcm, statPcmFile } from '../disk/pcm-file'
import type { VaultDisk } from '../disk/vault-disk'

/** A medium of fixed length: a header held in memory, followed by a stretch of a stored file. */
export interface MediaSource {
  readonly mimeType: 'audio/wav' | 'audio/mp4'
  readonly byteLength: number
  /** The WAV header of a PCM file; empty for an M4A file. */
  readonly header: Uint8Array
  readonly file: string
  /** Where the stretch starts in the file. */
  readonly fileOffset: number
}

/** The PCM header decides. Once the PCM is released, the manifest or the backup record does. */
async function resolveRecordingOwner(disk: VaultDisk, recordingId: string): Promise<RecordingOwner | null> {
  const pcm = await statPcmFile(disk, recordingId)
  if (pcm?.status === 'valid') return pcm.header.owner
  for (const kind of ['manifest', 'audio-backup'] as const) {
    const text = await disk.fs.readTextFileIfExists(disk.layout.meta(recordingId, { kind }))
    const owner = text === null ? null : extractRecordingOwnerFromJson(text, recordingId)
    if (owner !== null) return owner
  }
  return null
}

export async function assertRecordingOwner(disk: VaultDisk, recordingId: string, owner: RecordingOwner): Promise<void> {
  const stored = await resolveRecordingOwner(disk, recordingId)
  if (stored === null || !sameVaultOwner(stored, owner)) throw new VaultError('ownership-mismatch')
}

export async function resolveOwnedMediaSource(disk: VaultDisk, request: PlaybackRequest): Promise<MediaSource> {
  const { recordingId, kind, owner, pinnedPayloadBytes } = request
  if (kind === 'm4a') {
    const file = disk.layout.m4a(recordingId)
    const byteLength = await disk.fs.regularFileSize(file)
    if (byteLength === null) throw new VaultError('not-found')
    await assertRecordingOwner(disk, recordingId, owner)
    return { mimeType: 'audio/mp4', byteLength, header: new Uint8Array(), file, fileOffset: 0 }
  }
  const { header: pcm, geometry } = requireValidPcm(await statPcmFile(disk, recordingId))
  if (!sameVaultOwner(pcm.owner, owner)) throw new VaultError('ownership-mismatch')
  const pinnedBytes = unwrapVaultResult(
    resolveClampedAlignedPcmBytes(pinnedPayloadBytes, geometry.alignedPayloadBytes, pcm.channels),
  )
  const header = encodeWavHeader(pinnedBytes, pcm.channels)
  const file = disk.layout.pcm(recordingId)
  return { mimeType: 'audio/wav', byteLength: header.length + pinnedBytes, header, file, fileOffset: PCM_HEADER_BYTES }
}

export async function readSliceFromMedia({ fs }: VaultDisk, source: MediaSource, start: number, end: number) {
  const { header, file, fileOffset } = source
  const storedStart = Math.max(start, header.length)
  const stored = await fs.readOnDemandRange(file, fileOffset + storedStart - header.length, end - storedStart)
  return start < header.length ? Buffer.concat([header.subarray(start, end), stored]) : stored
}
