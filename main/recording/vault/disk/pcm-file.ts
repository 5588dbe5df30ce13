import type { FileHandle } from 'node:fs/promises'
import { describePcmFile } from '#shared/recording-domain/storage/pcm-file'
import { PCM_HEADER_BYTES, type PcmFileStatus } from '#shared/recording-domain/storage/pcm-header'
import { readUpTo } from './exact-io'
import { unlessMissing } from './fs-errors'
import type { VaultDisk } from './vault-disk'

/** Reads only the header, however long the recording is. */
export async function inspectPcmFile(handle: FileHandle, recordingId: string): Promise<PcmFileStatus> {
  const { size } = await handle.stat()
  return describePcmFile(await readUpTo(handle, PCM_HEADER_BYTES, 0), size, recordingId)
}

export function statPcmFile({ fs, layout }: VaultDisk, recordingId: string): Promise<PcmFileStatus | null> {
  return unlessMissing(fs.withFile(layout.pcm(recordingId), 'read', (handle) => inspectPcmFile(handle, recordingId)))
}
