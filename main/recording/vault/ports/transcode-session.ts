import { randomUUID } from 'node:crypto'
import { createSerialQueue } from '#shared/async/serial-queue'
import type { TranscodeOptions, VaultBytes } from '#shared/ipc/recording-vault'
import { isValidRange } from '#shared/recording-domain/storage/bytes'
import { relocateMoovToFront } from '#shared/recording-domain/storage/mp4-fast-start'
import { requireValidPcm } from '#shared/recording-domain/storage/pcm-file'
import { type PcmChannels, resolveClampedAlignedPcmBytes } from '#shared/recording-domain/storage/pcm-geometry'
import { PCM_HEADER_BYTES } from '#shared/recording-domain/storage/pcm-header'
import { unwrapVaultResult, VaultError } from '#shared/recording-domain/storage/vault-result'
import { readExact, writeAll } from '../disk/exact-io'
import { statPcmFile } from '../disk/pcm-file'
import { type PosixFs, type StagedFile, TEMP_SUFFIX } from '../disk/posix-fs'
import type { VaultDisk } from '../disk/vault-disk'

export interface TranscodeOutput {
  readonly file: string
  readonly byteLength: number
  readonly fastStartRelocated: boolean
}

/** The core's half of a transcode: a page's worker reads the PCM and writes the M4A. Failures are thrown. */
export interface TranscodeSession {
  readonly channels: PcmChannels
  /** Fixed when the session opens; audio appended later is not exposed. */
  readonly pcmByteLength: number
  readPcm(start: number, end: number): Promise<VaultBytes>
  writeOut(offset: number, bytes: Uint8Array): Promise<void>
  /** Publishes the output and ends the session, also when it fails. */
  finalize(fastStartRelocate: boolean): Promise<TranscodeOutput>
  /** Never fails. During a finalize it only waits for it. */
  abort(): Promise<void>
}

async function publishWithFastStart(fs: PosixFs, staged: StagedFile, size: number, file: string): Promise<boolean> {
  const relocated = await fs.stageFile(file, `${file}.${randomUUID()}.faststart${TEMP_SUFFIX}`)
  let position = 0
  async function write(chunk: Uint8Array): Promise<void> {
    await writeAll(relocated.handle, chunk, position)
    position += chunk.length
  }
  try {
    const readRange = (start: number, end: number) => readExact(staged.handle, end - start, start)
    const isRelocated = await relocateMoovToFront({ size, readRange }, { write })
    if (isRelocated) await relocated.publish()
    return isRelocated
  } finally {
    await relocated.discard()
  }
}

async function publish(fs: PosixFs, staged: StagedFile, file: string, relocate: boolean): Promise<TranscodeOutput> {
  try {
    const { size } = await staged.handle.stat()
    const fastStartRelocated = relocate && (await publishWithFastStart(fs, staged, size, file))
    if (!fastStartRelocated) await staged.publish()
    return { file, byteLength: size, fastStartRelocated }
  } finally {
    await staged.discard()
  }
}

export async function openTranscodeSession(disk: VaultDisk, options: TranscodeOptions): Promise<TranscodeSession> {
  const { fs, layout, bulkIo } = disk
  const { recordingId, destination, maxPcmBytes } = options
  const file =
    destination.kind === 'recording-m4a'
      ? layout.m4a(recordingId)
      : `${layout.restorePrefix(recordingId, destination.restoreId)}${randomUUID()}.m4a`
  const { header, geometry } = requireValidPcm(await statPcmFile(disk, recordingId))
  const { channels } = header
  const pcmByteLength = unwrapVaultResult(
    resolveClampedAlignedPcmBytes(maxPcmBytes, geometry.alignedPayloadBytes, channels),
  )
  await disk.ensureParentDir(file)
  const staged = await fs.stageFile(file)
  const enqueue = createSerialQueue()
  let hasEnded = false

  function assertOpen(): void {
    if (hasEnded) throw new VaultError('aborted')
  }

  return {
    channels,
    pcmByteLength,
    async readPcm(start, end) {
      assertOpen()
      if (!isValidRange(start, end, pcmByteLength)) throw new VaultError('invalid-key')
      return bulkIo.run(() => {
        assertOpen()
        return fs.readOnDemandRange(layout.pcm(recordingId), PCM_HEADER_BYTES + start, end - start)
      })
    },
    writeOut: (offset, bytes) =>
      enqueue(() => {
        assertOpen()
        return writeAll(staged.handle, bytes, offset)
      }),
    finalize: (fastStartRelocate) =>
      enqueue(() => {
        assertOpen()
        hasEnded = true
        return bulkIo.run(() => publish(fs, staged, file, fastStartRelocate))
      }),
    abort: () =>
      enqueue(() => {
        hasEnded = true
        return staged.discard()
      }),
  }
}
