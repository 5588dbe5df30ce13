import { M4A_HEAD_BYTES, readM4aDuration } from '#shared/recording-domain/m4a/mp4-boxes'
import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { PCM_SAMPLE_RATE, sampleGridBytes } from '#shared/recording-domain/storage/pcm-geometry'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient } from '../../vault/vault-client'
import type { TranscodeAudio, TranscodeRequest } from './transcode-audio'

export interface M4aOptions {
  readonly vault: RecordingVaultClient
  readonly transcodeAudio: TranscodeAudio
}

export type TranscodeObserver = Pick<TranscodeRequest, 'signal' | 'onProgress'>

/** The vault publishes an M4A file whole or not at all, so one of the right length is the right one. */
async function findCompleteM4a(vault: RecordingVaultClient, { recordingId, audio }: RecordingManifestV1) {
  const file = unwrapVaultResult(await vault.statM4a(recordingId), 'Failed to inspect recording backup audio')
  if (file === null || file.byteLength < M4A_HEAD_BYTES) return null
  const seconds = readM4aDuration(unwrapVaultResult(await vault.readM4aRange(recordingId, 0, M4A_HEAD_BYTES)))
  return seconds !== null && Math.round(seconds * PCM_SAMPLE_RATE) === audio.sampleCount ? file : null
}

/** Makes the recording's M4A file of its PCM, and returns the file's size. */
export async function writeM4a(
  { vault, transcodeAudio }: M4aOptions,
  { recordingId, audio, format }: RecordingManifestV1,
  observer?: TranscodeObserver,
): Promise<number> {
  const pcmBytes = audio.sampleCount * sampleGridBytes(format.channels)
  const pcm = unwrapVaultResult(await vault.statPcm(recordingId), 'Failed to inspect recording PCM for backup')
  if (pcm?.status !== 'valid' || pcm.geometry.alignedPayloadBytes < pcmBytes) {
    throw new Error('Recording backup source is incomplete')
  }
  const destination = { kind: 'recording-m4a' } as const
  return (await transcodeAudio({ recordingId, pcmBytes, destination, ...observer })).sizeBytes
}

/** One file serves the upload, each repeat of it, and the backup. Returns its size. */
export async function ensureM4a(
  options: M4aOptions,
  record: RecordingManifestV1,
  observer?: TranscodeObserver,
): Promise<number> {
  return (await findCompleteM4a(options.vault, record))?.byteLength ?? writeM4a(options, record, observer)
}
