import { toTimedId } from '#shared/recording-domain/ids'
import { createEmptyContent, type RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import type { PcmHeaderInput, RecordingTarget } from '#shared/recording-domain/storage/pcm-header'
import { deriveNoteIdFromRecordingId } from '#shared/recording-domain/storage/vault-ids'

export type AudioPosition = RecordingManifestV1['audio']

export const NO_AUDIO: AudioPosition = { totalFrames: 0, tailBytes: 0, sampleCount: 0 }

export function toAudioPosition({ totalFrames, tailBytes, sampleCount }: AudioPosition): AudioPosition {
  return { totalFrames, tailBytes, sampleCount }
}

export function createRecordingTarget(recordingId: string, createdAtMs: number): RecordingTarget {
  return { noteId: deriveNoteIdFromRecordingId(recordingId), memoId: toTimedId(crypto.randomUUID(), createdAtMs) }
}

/** The manifest of a recording without content. Everything in it can be read from the header of its PCM file. */
export function createManifest(header: PcmHeaderInput, audio = NO_AUDIO): RecordingManifestV1 {
  const { recordingId, owner, channels, createdAtMs, target } = header
  return {
    formatVersion: 1,
    recordingId,
    owner: { account: owner.account, environment: owner.environment },
    createdAt: createdAtMs,
    target: target ?? createRecordingTarget(recordingId, createdAtMs),
    cloud: null,
    backup: { segments: [], content: null },
    interruptions: [],
    format: { channels, sampleRate: PCM_SAMPLE_RATE, encoding: 'pcm-s16le' },
    audio: toAudioPosition(audio),
    content: createEmptyContent(),
    sealedContent: null,
    sealedAt: null,
  }
}
