import { normalizeCloudId } from '../ids'
import type { RecordingContent, RecordingFinishRequest, RecordingManifestV1 } from '../recording-manifest'
import { PCM_SAMPLE_RATE } from '../storage/pcm-geometry'
import type { RecordingTarget } from '../storage/pcm-header'
import { toCanonicalJson } from './canonical-json'

export interface FinishSubject {
  readonly target: RecordingTarget
  readonly sampleCount: number
  readonly content: RecordingContent
}

/** What makes the note. It is stored before it is sent, and every repeat sends it as it was stored. */
export function buildFinishRequest(
  { createdAt, format }: Pick<RecordingManifestV1, 'createdAt' | 'format'>,
  { target, sampleCount, content }: FinishSubject,
): RecordingFinishRequest {
  return {
    noteId: target.noteId,
    memoId: target.memoId,
    durationMs: Math.floor(sampleCount / (PCM_SAMPLE_RATE / 1000)),
    title: content.title,
    ...(format.channels === 2 && { channelLayout: ['microphone', 'system'] }),
    memos: content.memos.map(({ memoId, content, color, createTime, updateTime }) => ({
      memoId: normalizeCloudId(memoId),
      content,
      color,
      createTime,
      updateTime,
    })),
    markers: content.markers.map((marker) => ({
      markerId: marker.markerId,
      markerJson: toCanonicalJson({ ...marker, imageIds: marker.imageIds?.map(normalizeCloudId) }),
      clientTs: createdAt + Math.floor(marker.timestampSec * 1000),
    })),
    // A marker's pictures travel in its JSON.
    attachments: content.assets
      .filter((asset) => asset.target.kind === 'attachment')
      .map(({ assetId, fileType, name }) => ({
        fileId: normalizeCloudId(assetId),
        fileType,
        fileName: name,
        clientTs: createdAt,
      })),
  }
}

/** Returns the same manifest unless it is sealed and still lacks its finish request. */
export function attachFinishRequest(manifest: RecordingManifestV1): RecordingManifestV1 {
  const { target, sealedAt, sealedContent: content, audio, finishRequest, abandon } = manifest
  if (finishRequest || abandon || !target || sealedAt === null || content === null) return manifest
  return {
    ...manifest,
    finishRequest: buildFinishRequest(manifest, { target, content, sampleCount: audio.sampleCount }),
  }
}
