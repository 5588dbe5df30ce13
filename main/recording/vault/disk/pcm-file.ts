import type { FileHandle } from 'node:fs/promises'
import { alignPcmPayload } from '#shared/recording-domain/storage/pcm-geometry'
import { decodePcmHeader, PCM_HEADER_BYTES, type PcmFileStatus } from '#shared/recording-domain/storage/pcm-header'
import { VaultError } from '#shared/recording-domain/storage/vault-result'
import { readUpTo } from './exact-io'
import { unlessMissing } from './fs-errors'
import type { VaultDisk } from './vault-disk'

export type ValidPcmFile = Extract<PcmFileStatus, { status: 'valid' }>

/** Reads only the header, however long the recording is. */
export async function inspectPcmFile(handle: FileHandle, recordingId: string): Promise<PcmFileStatus> {
  const { size } = await handle.stat()
  const decoded = decodePcmHeader(await readUpTo(handle, PCM_HEADER_BYTES, 0), recordingId)
  if (!decoded.ok) return { status: 'corrupted-header', reason: decoded.reason, hasNonEmptyBytes: size > 0 }
  const { header } = decoded
  return { status: 'valid', header, geometry: alignPcmPayload(Math.max(0, size - PCM_HEADER_BYTES), header.channels) }
}

export function statPcmFile({ fs, layout }: VaultDisk, recordingId: string): Promise<PcmFileStatus | null> {
  return unlessMissing(fs.withFile(layout.pcm(recordingId), 'read', (handle) => inspectPcmFile(handle, recordingId)))
}

export function requireValidPcm(status: PcmFileStatus | null): ValidPcmFile {
  if (status === null) throw new VaultError('not-found')
  if (status.status !== 'valid') throw new VaultError('corrupted')
  return status
}
