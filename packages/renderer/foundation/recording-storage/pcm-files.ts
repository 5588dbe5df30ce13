/*
 * Creates, measures, repairs and fills a recording's PCM file, which is a header of
 * PCM_HEADER_BYTES followed by the samples. The file has to be created first, because opening it
 * for repair or writing fails when it is missing. Both of those go through openPcmFile, which
 * checks the header under an exclusive handle and leaves closing to its caller. Callers count in
 * payload bytes, and the header's length is added just before the file is touched.
 */
import { isCount } from '#shared/recording-domain/storage/bytes'
import {
  describePcmFile,
  preparePcmHeader,
  requireValidPcm,
  type ValidPcmFile,
} from '#shared/recording-domain/storage/pcm-file'
import {
  alignPcmPayload,
  type PcmChannels,
  type PcmGeometry,
  type PcmResumePoint,
  planPcmResumeTail,
} from '#shared/recording-domain/storage/pcm-geometry'
import {
  PCM_HEADER_BYTES,
  type PcmHeaderInput,
  samePcmHeaderMetadata,
} from '#shared/recording-domain/storage/pcm-header'
import { unwrapVaultResult, VaultError } from '#shared/recording-domain/storage/vault-result'
import { unlessMissing } from './opfs-errors'
import { createRecordingDirectory, findRecordingDirectory, PCM_FILE, readFileRange, removeEntry } from './opfs-layout'
import { readUpTo, replaceContent, type SyncAccessHandle, writeAll } from './sync-access'

/** Reads only the header, however long the recording is. */
export async function statPcmFile(directory: FileSystemDirectoryHandle | null, recordingId: string) {
  // The callback is the one place where the file's size is seen, as readFileRange returns only
  // bytes. Without a file `head` is null, and so is the result.
  let size = 0
  const head = await readFileRange(directory, PCM_FILE, (file) => {
    size = file.size
    return [0, PCM_HEADER_BYTES]
  })
  return head && describePcmFile(head, size, recordingId)
}

/** Repeating it with the same header leaves the samples untouched. */
export async function createPcmFile(input: PcmHeaderInput): Promise<void> {
  const { bytes, header } = preparePcmHeader(input)
  const directory = await createRecordingDirectory(header.recordingId)
  const existing = await statPcmFile(directory, header.recordingId)
  if (existing !== null) {
    // An existing file must be valid and carry the same metadata. Anything else throws before a
    // byte is changed.
    if (!samePcmHeaderMetadata(requireValidPcm(existing).header, header)) throw new VaultError('ownership-mismatch')
    return
  }
  try {
    await replaceContent(await directory.getFileHandle(PCM_FILE, { create: true }), bytes)
  } catch (cause) {
    // There was no file before, so no samples are lost. A half-written header left behind would
    // make the next attempt find an invalid recording and fail.
    await removeEntry(directory, PCM_FILE)
    throw cause
  }
}

/** Opens the file for writing. No second writer can open it until the handle is closed. */
async function openPcmFile(recordingId: string): Promise<{ handle: SyncAccessHandle; pcm: ValidPcmFile }> {
  const directory = await findRecordingDirectory(recordingId)
  // A missing directory and a missing file both end as null, and so as 'not-found'.
  const file = directory && (await unlessMissing(directory.getFileHandle(PCM_FILE)))
  if (file === null) throw new VaultError('not-found')
  const handle = await file.createSyncAccessHandle()
  try {
    const head = readUpTo(handle, PCM_HEADER_BYTES, 0)
    return { handle, pcm: requireValidPcm(describePcmFile(head, handle.getSize(), recordingId)) }
  } catch (cause) {
    // An open handle would keep the file locked for later attempts.
    handle.close()
    throw cause
  }
}

/** Cuts off a torn last sample. A short frame of whole samples stays. */
export async function repairPcmTail(recordingId: string): Promise<PcmGeometry> {
  const { handle, pcm } = await openPcmFile(recordingId)
  const { alignedPayloadBytes, needsTailRepair } = pcm.geometry
  try {
    if (needsTailRepair) {
      // If the payload has 4001 bytes and `alignedPayloadBytes` is 4000, the file is cut to
      // PCM_HEADER_BYTES + 4000.
      handle.truncate(PCM_HEADER_BYTES + alignedPayloadBytes)
      handle.flush()
    }
    // Worked out again from the aligned length, since `pcm.geometry` still describes the file
    // before the cut.
    return alignPcmPayload(alignedPayloadBytes, pcm.header.channels)
  } finally {
    handle.close()
  }
}

/** An open PCM file. Offsets and lengths count payload bytes. */
export interface PcmSink {
  /** The short last frame of a resumed recording. */
  readonly resumeTailFrame: Uint8Array<ArrayBuffer> | null
  /** With `truncateTo`, nothing is written beyond that length and the payload ends there. */
  writeAt(offset: number, bytes: Uint8Array, truncateTo?: number): void
  truncate(length: number): void
  sync(): void
  getPayloadSize(): number
  close(): void
}

/**
 * Offset 0 becomes PCM_HEADER_BYTES, the first byte after the header, so writes through a sink
 * leave the header alone.
 */
function toFilePosition(offset: number): number {
  if (!isCount(offset)) throw new VaultError('invalid-key')
  return PCM_HEADER_BYTES + offset
}

function readResumeTail(
  handle: SyncAccessHandle,
  { geometry }: ValidPcmFile,
  channels: PcmChannels,
  resume: PcmResumePoint,
) {
  const { tailSlice } = unwrapVaultResult(planPcmResumeTail(resume, geometry.rawPayloadBytes, channels))
  if (tailSlice === null) return null
  // A slice from 9600 to 10000 means 400 bytes, read at PCM_HEADER_BYTES + 9600.
  const length = tailSlice.end - tailSlice.start
  const tail = readUpTo(handle, length, toFilePosition(tailSlice.start))
  // readUpTo comes up short only at the end of the file, so the planned tail is not all there.
  if (tail.length < length) throw new VaultError('corrupted')
  return tail
}

export async function openPcmSink(
  recordingId: string,
  channels: PcmChannels,
  resume?: PcmResumePoint,
): Promise<PcmSink> {
  const { handle, pcm } = await openPcmFile(recordingId)
  try {
    // The channel count decides how the tail is planned, so it has to match the header before
    // anything is read or written.
    if (pcm.header.channels !== channels) throw new VaultError('invalid-key')
    return {
      resumeTailFrame: resume ? readResumeTail(handle, pcm, channels, resume) : null,
      writeAt(offset, bytes, truncateTo) {
        const position = toFilePosition(offset)
        if (truncateTo === undefined) return writeAll(handle, bytes, position)
        // Worked out before the write, so an invalid length is refused while the file is still
        // unchanged.
        const end = toFilePosition(truncateTo)
        // With offset 100, 50 bytes and `truncateTo` 120, the first 20 bytes are written and the
        // payload ends at 120. With `truncateTo` 80 nothing is written and the payload is cut to
        // 80. With 200 all 50 bytes are written and zeros fill the rest.
        writeAll(handle, bytes.subarray(0, Math.max(0, truncateTo - offset)), position)
        handle.truncate(end)
      },
      truncate: (length) => handle.truncate(toFilePosition(length)),
      sync: () => handle.flush(),
      // A file shorter than its header counts as an empty payload.
      getPayloadSize: () => Math.max(0, handle.getSize() - PCM_HEADER_BYTES),
      close: () => handle.close(),
    }
  } catch (cause) {
    handle.close()
    throw cause
  }
}
