import type { FileHandle } from 'node:fs/promises'
import { isValidRange } from '#shared/recording-domain/storage/bytes'
import { preparePcmHeader, requireValidPcm, type ValidPcmFile } from '#shared/recording-domain/storage/pcm-file'
import { alignPcmPayload } from '#shared/recording-domain/storage/pcm-geometry'
import {
  PCM_HEADER_BYTES,
  type PcmHeaderInput,
  samePcmHeaderMetadata,
} from '#shared/recording-domain/storage/pcm-header'
import { VaultError } from '#shared/recording-domain/storage/vault-result'
import { createKeyedQueue } from '#shared/state/keyed-queue'
import { readExact } from '../disk/exact-io'
import { checkFreeSpace } from '../disk/free-space'
import { inspectPcmFile, statPcmFile } from '../disk/pcm-file'
import type { VaultDisk } from '../disk/vault-disk'

/** Everything about a recording's PCM file except appending to it, which goes through a port. */
export function createPcmStore(disk: VaultDisk) {
  const { fs, layout } = disk
  // Two first calls at once would replace a file that a writer may already have open.
  const enqueueCreation = createKeyedQueue()

  async function createPcmFile({ bytes, header }: ReturnType<typeof preparePcmHeader>): Promise<void> {
    const existing = await statPcmFile(disk, header.recordingId)
    if (existing !== null) {
      if (!samePcmHeaderMetadata(requireValidPcm(existing).header, header)) throw new VaultError('ownership-mismatch')
      return
    }
    if (!(await checkFreeSpace(fs.driver, layout.root)).sufficient) throw new VaultError('storage-full')
    await disk.writeFile(layout.pcm(header.recordingId), bytes)
  }

  function withPcm<Value>(
    id: string,
    mode: 'read' | 'update',
    use: (handle: FileHandle, pcm: ValidPcmFile) => Promise<Value>,
  ) {
    return disk.run(
      () => layout.pcm(id),
      (file) =>
        fs.withFile(file, mode, async (handle) => use(handle, requireValidPcm(await inspectPcmFile(handle, id)))),
    )
  }

  return {
    /** Repeating it with the same header leaves the samples untouched. */
    initPcm: (input: PcmHeaderInput) =>
      disk.run(
        () => preparePcmHeader(input),
        (prepared) => enqueueCreation(input.recordingId, () => createPcmFile(prepared)),
      ),
    statPcm: (id: string) =>
      disk.run(
        () => layout.pcm(id),
        () => statPcmFile(disk, id),
      ),
    /** Cuts off a torn last sample. A short frame of whole samples stays. */
    repairPcmTail: (id: string) =>
      withPcm(id, 'update', async (handle, { header, geometry }) => {
        if (geometry.needsTailRepair) {
          await handle.truncate(PCM_HEADER_BYTES + geometry.alignedPayloadBytes)
          await handle.sync()
        }
        return alignPcmPayload(geometry.alignedPayloadBytes, header.channels)
      }),
    readPcmRange: (id: string, start: number, end: number) =>
      withPcm(id, 'read', (handle, { geometry }) => {
        if (!isValidRange(start, end, geometry.alignedPayloadBytes)) throw new VaultError('invalid-key')
        return readExact(handle, end - start, PCM_HEADER_BYTES + start)
      }),
    deletePcm: (id: string) => disk.run(() => layout.pcm(id), fs.deleteDurably),
  }
}
