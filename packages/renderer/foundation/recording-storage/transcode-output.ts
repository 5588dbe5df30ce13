/*
 * Collects an M4A file in the scratch directory and publishes it when the writer is finalized.
 * Bytes go in through `writeOut`, followed by one `finalize` or `abort`, and a shared flag refuses
 * writes after that. On request, finalizing makes a second scratch file with the index in front
 * and keeps whichever file is to be used. A recording's output then moves into its directory,
 * while restored audio stays in scratch and is reported by name.
 */
import type { TranscodeOptions } from '#shared/ipc/recording-vault'
import { isCount } from '#shared/recording-domain/storage/bytes'
import { relocateMoovToFront } from '#shared/recording-domain/storage/mp4-fast-start'
import { isSafeRestoreId } from '#shared/recording-domain/storage/vault-ids'
import { VaultError } from '#shared/recording-domain/storage/vault-result'
import { createRecordingDirectory, M4A_FILE, openScratchDirectory, removeEntry } from './opfs-layout'
import { type SyncAccessHandle, writeAll } from './sync-access'

type Directory = FileSystemDirectoryHandle
export type TranscodeDestination = TranscodeOptions['destination']

/**
 * Limits how much of the file copyFile holds in memory at a time, here 4 MiB.
 */
const COPY_CHUNK_BYTES = 4 * 1024 * 1024

export interface TranscodeOutput {
  readonly byteLength: number
  readonly fastStartRelocated: boolean
  /** The name of restored audio in the scratch directory; null for the recording's own M4A file. */
  readonly ephemeralFileName: string | null
}

/** An M4A file that takes its place only when it is complete. Failures are thrown. */
export interface TranscodeOutputWriter {
  writeOut(offset: number, bytes: Uint8Array): void
  /** Ends the output, also when it fails. */
  finalize(fastStartRelocate: boolean): Promise<TranscodeOutput>
  /** Does nothing once the output has ended. */
  abort(): Promise<void>
}

async function openNewFile(directory: Directory, name: string): Promise<SyncAccessHandle> {
  try {
    const handle = await (await directory.getFileHandle(name, { create: true })).createSyncAccessHandle()
    // Opening with `create` keeps the content of a file that already exists, so it is emptied
    // here.
    handle.truncate(0)
    return handle
  } catch (cause) {
    await removeEntry(directory, name)
    throw cause
  }
}

/** Writes a copy with the index in front, and returns whether there is one. It does not replace the file. */
async function writeFastStartCopy(scratch: Directory, name: string, copyName: string): Promise<boolean> {
  const file = await (await scratch.getFileHandle(name)).getFile()
  const copy = await openNewFile(scratch, copyName)
  // Chunks arrive in order but without an offset, so the place for the next one is counted here.
  let position = 0
  try {
    const isRelocated = await relocateMoovToFront(
      { size: file.size, readRange: async (start, end) => new Uint8Array(await file.slice(start, end).arrayBuffer()) },
      {
        async write(chunk) {
          writeAll(copy, chunk, position)
          position += chunk.length
        },
      },
    )
    copy.flush()
    return isRelocated
  } finally {
    copy.close()
  }
}

/** The start of the file is written last: an interrupted copy must not look like a complete file. */
async function copyFile(file: File, target: FileSystemFileHandle): Promise<void> {
  const handle = await target.createSyncAccessHandle()
  try {
    handle.truncate(0)
    // A file of 9 MiB gives the starts 0, 4 and 8 MiB, which are then written as 8, 4, 0. The last
    // slice stops at the end of the file by itself. An empty file gives no starts, and the target
    // stays empty.
    const starts = Array.from(
      { length: Math.ceil(file.size / COPY_CHUNK_BYTES) },
      (_, index) => index * COPY_CHUNK_BYTES,
    )
    for (const start of starts.reverse()) {
      const chunk = await file.slice(start, start + COPY_CHUNK_BYTES).arrayBuffer()
      // Everything after the first chunk is flushed before that chunk is written, so the beginning
      // cannot reach the disk ahead of the rest.
      if (start === 0) handle.flush()
      writeAll(handle, new Uint8Array(chunk), start)
    }
    handle.flush()
  } finally {
    handle.close()
  }
}

async function publishRecordingM4a(scratch: Directory, name: string, recordingId: string): Promise<void> {
  const directory = await createRecordingDirectory(recordingId)
  const output = await scratch.getFileHandle(name)
  // A move takes the file out of scratch, so nothing is left to remove. Without `move` the content
  // is copied and the scratch file deleted, even if the copy fails.
  if (output.move) return output.move(directory, M4A_FILE)
  try {
    await copyFile(await output.getFile(), await directory.getFileHandle(M4A_FILE, { create: true }))
  } finally {
    await removeEntry(scratch, name)
  }
}

/**
 * The closing hyphen keeps the prefix for restore id 1 from matching files of restore id 12.
 */
export const restoreFilePrefix = (recordingId: string, restoreId: string) => `restore-${recordingId}-${restoreId}-`

/** `outputId` becomes part of the file's name. */
export async function openOpfsTranscodeOutput(
  recordingId: string,
  destination: TranscodeDestination,
  outputId: string = crypto.randomUUID(),
): Promise<TranscodeOutputWriter> {
  const isEphemeral = destination.kind === 'ephemeral-restore'
  // The restore id becomes part of a file name, so it is checked before anything is opened.
  if (isEphemeral && !isSafeRestoreId(destination.restoreId)) {
    throw new VaultError('invalid-key', 'Invalid ephemeral restoreId')
  }
  const scratch = await openScratchDirectory()
  const name = isEphemeral
    ? `${restoreFilePrefix(recordingId, destination.restoreId)}${outputId}.m4a`
    : `transcode-${recordingId}-${outputId}.m4a.tmp`
  // If relocation succeeds for restored audio, this is the name reported as `ephemeralFileName`.
  const relocatedName = `relocated-${name}`
  const handle = await openNewFile(scratch, name)
  let hasEnded = false

  function assertOpen(): void {
    // Applies after a successful finalize as well as after an abort.
    if (hasEnded) throw new VaultError('aborted')
  }

  async function publish(fastStartRelocate: boolean): Promise<TranscodeOutput> {
    const fastStartRelocated = fastStartRelocate && (await writeFastStartCopy(scratch, name, relocatedName))
    // If the copy has been relocated, the original is the spare and is deleted. Otherwise the
    // original is used and a copy that brought no change is deleted.
    const [written, spare] = fastStartRelocated ? [relocatedName, name] : [name, relocatedName]
    await removeEntry(scratch, spare)
    // Measured before publishing, because a move takes the file away from scratch.
    const { size: byteLength } = await (await scratch.getFileHandle(written)).getFile()
    if (!isEphemeral) await publishRecordingM4a(scratch, written, recordingId)
    return { byteLength, fastStartRelocated, ephemeralFileName: isEphemeral ? written : null }
  }

  return {
    writeOut(offset, bytes) {
      assertOpen()
      if (!isCount(offset)) throw new VaultError('invalid-key')
      writeAll(handle, bytes, offset)
    },
    async finalize(fastStartRelocate) {
      assertOpen()
      // Set before the first await, so a second finalize is refused and an abort during publishing
      // leaves the files alone.
      hasEnded = true
      try {
        handle.flush()
        handle.close()
        return await publish(fastStartRelocate)
      } catch (cause) {
        // Needed when the flush failed and the handle is still open. Closing one that is already
        // closed does nothing.
        handle.close()
        // The failure may have come before, during or after the copy was made, so both names are
        // cleared.
        await removeEntry(scratch, relocatedName)
        await removeEntry(scratch, name)
        throw cause
      }
    },
    async abort() {
      if (hasEnded) return
      hasEnded = true
      // The handle has to be closed first, since a file with an open access handle is locked
      // against removal.
      handle.close()
      await removeEntry(scratch, name)
    },
  }
}
