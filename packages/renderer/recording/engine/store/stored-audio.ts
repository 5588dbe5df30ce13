import type { ExportOutcome } from '#shared/ipc/recording-vault'
import { AUDIO_REF, isGivenUp } from '#shared/recording-domain/publication/byte-releases'
import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { sampleGridBytes } from '#shared/recording-domain/storage/pcm-geometry'
import type { PlaybackMedia, RecordingVaultClient } from '../../vault/vault-client'
import { type AudioPosition, toAudioPosition } from './new-manifest'
import { valueOrThrow } from './store-errors'

/** The PCM file was read and does not match its manifest. Unlike a failure of the disk, this does not pass. */
export class DamagedAudioError extends Error {
  override readonly name: string = 'DamagedAudioError'
}

/** The PCM file holds less than the manifest confirms. */
export class IncompleteAudioError extends DamagedAudioError {
  override readonly name = 'IncompleteAudioError'
  override readonly message = 'Confirmed recording audio is incomplete'
}

const confirmedBytesOf = ({ audio, format }: RecordingManifestV1) =>
  audio.sampleCount * sampleGridBytes(format.channels)

/** The size of the audio that the manifest confirms. Throws unless the file holds all of it. */
async function checkConfirmedBytes(vault: RecordingVaultClient, record: RecordingManifestV1): Promise<number> {
  if (isGivenUp(record, AUDIO_REF)) throw new Error('Recording audio has been released')
  const bytes = confirmedBytesOf(record)
  const pcm = valueOrThrow(await vault.statPcm(record.recordingId))
  const isComplete =
    pcm?.status === 'valid' &&
    pcm.header.channels === record.format.channels &&
    pcm.geometry.alignedPayloadBytes >= bytes
  if (bytes > 0 && !isComplete) throw new IncompleteAudioError()
  return bytes
}

async function toWavRequest(vault: RecordingVaultClient, record: RecordingManifestV1) {
  const { recordingId, owner } = record
  return {
    recordingId,
    owner,
    kind: 'pcm-as-wav',
    pinnedPayloadBytes: await checkConfirmedBytes(vault, record),
  } as const
}

export async function openPlaybackMedia(
  vault: RecordingVaultClient,
  record: RecordingManifestV1,
): Promise<PlaybackMedia> {
  return valueOrThrow(await vault.openPlaybackMedia(await toWavRequest(vault, record)))
}

export async function exportAudioToDisk(
  vault: RecordingVaultClient,
  record: RecordingManifestV1,
  suggestedFileName: string,
  signal?: AbortSignal,
): Promise<ExportOutcome> {
  const request = await toWavRequest(vault, record)
  return valueOrThrow(
    await vault.exportAudioToDisk({ ...request, suggestedFileName, allowActiveCapture: true, signal }),
  )
}

/** The audio that reached the disk after the last manifest write; null when the file matches the manifest. */
export async function recoverAudioCheckpoint(
  vault: RecordingVaultClient,
  record: RecordingManifestV1,
): Promise<{ readonly audio: AudioPosition } | null> {
  const { recordingId, audio, format, sealedAt } = record
  const pcm = valueOrThrow(await vault.statPcm(recordingId))
  if (pcm === null && audio.totalFrames === 0) return null
  if (pcm === null) throw new IncompleteAudioError()
  if (pcm.status !== 'valid') throw new DamagedAudioError('Recording PCM header is corrupted')
  if (pcm.header.channels !== format.channels) throw new DamagedAudioError('Recording PCM format mismatch')
  if (sealedAt !== null && pcm.geometry.needsTailRepair) throw new Error('Recording PCM is not sample-aligned')

  const geometry = pcm.geometry.needsTailRepair ? valueOrThrow(await vault.repairPcmTail(recordingId)) : pcm.geometry
  if (geometry.sampleCount < audio.sampleCount) throw new IncompleteAudioError()
  if (geometry.sampleCount === audio.sampleCount) return null
  if (sealedAt !== null) throw new Error('Sealed recording audio cannot be extended')
  return { audio: toAudioPosition(geometry) }
}
