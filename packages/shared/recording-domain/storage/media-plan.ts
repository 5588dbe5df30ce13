import { encodeWavHeader } from '../../audio/wav'
import type { RecordingMetaKey } from './meta-keys'
import { requireValidPcm } from './pcm-file'
import { resolveClampedAlignedPcmBytes } from './pcm-geometry'
import { PCM_HEADER_BYTES, type PcmFileStatus } from './pcm-header'
import { extractRecordingOwnerFromJson, type RecordingOwner, sameVaultOwner } from './vault-owner'
import { unwrapVaultResult, VaultError } from './vault-result'

/** What a plan needs to know of the stored files. Failures are thrown. */
export interface MediaFiles {
  statPcm(recordingId: string): Promise<PcmFileStatus | null>
  /** The size of the M4A file; null when there is none. */
  m4aSize(recordingId: string): Promise<number | null>
  readMeta(recordingId: string, key: RecordingMetaKey): Promise<string | null>
}

export interface MediaRequest {
  readonly recordingId: string
  readonly kind: 'pcm-as-wav' | 'm4a'
  readonly owner: RecordingOwner
  /** Plays only the start of a PCM file, which may still be growing. */
  readonly pinnedPayloadBytes?: number
}

/** A medium of fixed length: a header held in memory, followed by a stretch of a stored file. */
export interface MediaPlan {
  readonly mimeType: 'audio/wav' | 'audio/mp4'
  readonly byteLength: number
  /** The WAV header of a PCM file; empty for an M4A file. */
  readonly header: Uint8Array<ArrayBuffer>
  /** Where the stretch starts in the file. */
  readonly fileOffset: number
}

/** The PCM header decides. Once the PCM is released, the manifest or the backup record does. */
export async function findRecordingOwner(files: MediaFiles, recordingId: string): Promise<RecordingOwner | null> {
  const pcm = await files.statPcm(recordingId)
  if (pcm?.status === 'valid') return pcm.header.owner
  for (const kind of ['manifest', 'audio-backup'] as const) {
    const text = await files.readMeta(recordingId, { kind })
    const owner = text === null ? null : extractRecordingOwnerFromJson(text, recordingId)
    if (owner !== null) return owner
  }
  return null
}

export async function assertRecordingOwner(
  files: MediaFiles,
  recordingId: string,
  owner: RecordingOwner,
): Promise<void> {
  const stored = await findRecordingOwner(files, recordingId)
  if (stored === null || !sameVaultOwner(stored, owner)) throw new VaultError('ownership-mismatch')
}

/** Plans a medium for the recording's owner, and for nobody else. */
export async function planOwnedMedia(files: MediaFiles, request: MediaRequest): Promise<MediaPlan> {
  const { recordingId, kind, owner, pinnedPayloadBytes } = request
  if (kind === 'm4a') {
    const byteLength = await files.m4aSize(recordingId)
    if (byteLength === null) throw new VaultError('not-found')
    await assertRecordingOwner(files, recordingId, owner)
    return { mimeType: 'audio/mp4', byteLength, header: new Uint8Array(), fileOffset: 0 }
  }
  const { header: pcm, geometry } = requireValidPcm(await files.statPcm(recordingId))
  if (!sameVaultOwner(pcm.owner, owner)) throw new VaultError('ownership-mismatch')
  const pinnedBytes = unwrapVaultResult(
    resolveClampedAlignedPcmBytes(pinnedPayloadBytes, geometry.alignedPayloadBytes, pcm.channels),
  )
  const header = encodeWavHeader(pinnedBytes, pcm.channels)
  return { mimeType: 'audio/wav', byteLength: header.length + pinnedBytes, header, fileOffset: PCM_HEADER_BYTES }
}
