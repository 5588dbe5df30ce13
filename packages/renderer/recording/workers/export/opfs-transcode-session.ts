import { findRecordingDirectory, PCM_FILE, readFileRange } from '#renderer/foundation/recording-storage/opfs-layout'
import { statPcmFile } from '#renderer/foundation/recording-storage/pcm-files'
import { openOpfsTranscodeOutput } from '#renderer/foundation/recording-storage/transcode-output'
import type { TranscodeOptions } from '#shared/ipc/recording-vault'
import { isValidRange } from '#shared/recording-domain/storage/bytes'
import { requireValidPcm } from '#shared/recording-domain/storage/pcm-file'
import { resolveClampedAlignedPcmBytes } from '#shared/recording-domain/storage/pcm-geometry'
import { PCM_HEADER_BYTES } from '#shared/recording-domain/storage/pcm-header'
import { unwrapVaultResult, VaultError } from '#shared/recording-domain/storage/vault-result'
import type { PcmSource, TranscodeSink } from './transcode-job'

/** Reads the PCM from the browser's file store and writes the M4A file there. Failures are `VaultError`s. */
export async function openOpfsTranscodeSession({
  recordingId,
  destination,
  maxPcmBytes,
  outputId,
}: TranscodeOptions & { readonly outputId: string }): Promise<PcmSource & TranscodeSink> {
  const directory = await findRecordingDirectory(recordingId)
  const { header, geometry } = requireValidPcm(await statPcmFile(directory, recordingId))
  // Audio that is appended later is not read.
  const byteLength = unwrapVaultResult(
    resolveClampedAlignedPcmBytes(maxPcmBytes, geometry.alignedPayloadBytes, header.channels),
  )
  const output = await openOpfsTranscodeOutput(recordingId, destination, outputId)

  return {
    channels: header.channels,
    byteLength,
    async read(start, end) {
      if (!isValidRange(start, end, byteLength)) throw new VaultError('invalid-key')
      const bytes = await readFileRange(directory, PCM_FILE, () => [PCM_HEADER_BYTES + start, PCM_HEADER_BYTES + end])
      if (bytes?.length !== end - start) throw new VaultError('corrupted')
      return new Int16Array(bytes.buffer)
    },
    async writeOut(offset, bytes) {
      output.writeOut(offset, bytes)
    },
    finalize: ({ fastStartRelocate }) => output.finalize(fastStartRelocate),
    abort: output.abort,
  }
}
