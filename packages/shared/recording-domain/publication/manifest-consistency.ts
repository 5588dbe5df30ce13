import type { RecordingFinishRequest, RecordingManifestV1 } from '../recording-manifest'
import { byteRefKey } from '../storage/manifest-custody-view'
import { isSameJson } from './canonical-json'
import { attachFinishRequest, buildFinishRequest } from './finish-request'
import { buildPublicationDescriptor, matchesSaveReceipt } from './publication-descriptor'

const isDistinct = (keys: readonly string[]) => new Set(keys).size === keys.length

/**
 * What the note will hold. Other details depend on the version that built the request, which may have been sent since,
 * so they must stay as they are.
 */
function contentOfRequest({ noteId, memoId, title, memos, markers, attachments }: RecordingFinishRequest) {
  return {
    noteId,
    memoId,
    title,
    memos: memos.map((memo) => [memo.memoId, memo.content]),
    markerIds: markers.map(({ markerId }) => markerId),
    fileIds: attachments.map(({ fileId }) => fileId),
  }
}

function isFinishRequestConsistent(manifest: RecordingManifestV1): boolean {
  const { finishRequest, target, sealedAt, sealedContent: content, audio } = manifest
  if (finishRequest === undefined) return true
  if (!target || sealedAt === null || content === null) return false
  const expected = buildFinishRequest(manifest, { target, content, sampleCount: audio.sampleCount })
  return isSameJson(contentOfRequest(finishRequest), contentOfRequest(expected))
}

/** Replaces a finish request that does not fit the sealed content, unless the recording has become a note with it. */
export function repairFinishRequest(manifest: RecordingManifestV1): RecordingManifestV1 {
  if (manifest.publication || isFinishRequestConsistent(manifest)) return manifest
  return attachFinishRequest({ ...manifest, finishRequest: undefined })
}

/** Whether the stored finish request and publication fit what this manifest would produce. */
export function isPublicationConsistent(manifest: RecordingManifestV1): boolean {
  if (!isFinishRequestConsistent(manifest)) return false
  const { publication, content } = manifest
  if (!publication) return true
  const descriptor = buildPublicationDescriptor(manifest)
  if (descriptor === null || !isSameJson(descriptor, publication.descriptor)) return false
  if (!matchesSaveReceipt(manifest, descriptor, publication.receipt)) return false

  const published = descriptor.content.revision
  const confirmed = publication.confirmedContent?.revision ?? published
  const submitted = publication.submittedContent?.revision ?? confirmed
  return published <= confirmed && confirmed <= submitted && submitted <= content.revision
}

export function hasConsistentBackup({ backup, audio, content, sealedContent }: RecordingManifestV1): boolean {
  let nextSample = 0
  for (const { startSample, sampleCount, durable, sha256 } of backup.segments) {
    if (startSample !== nextSample || (durable && !sha256)) return false
    nextSample += sampleCount
  }
  if (nextSample > audio.sampleCount || !isDistinct(backup.segments.map(({ segmentId }) => segmentId))) return false
  if (backup.content === null) return true
  const { revision, sealedRevision, assets } = backup.content
  return (
    revision <= content.revision &&
    (sealedRevision === null || sealedRevision === sealedContent?.revision) &&
    isDistinct(assets.map(({ assetId }) => assetId))
  )
}

/** Only what the user discarded or the cloud holds may be released. */
export function areReleasesConsistent(manifest: RecordingManifestV1): boolean {
  const { releases = [], abandon, publication } = manifest
  const keys = releases.map(({ ref }) => byteRefKey(ref))
  if (!isDistinct(keys)) return false
  if (abandon) {
    const files = abandon.files.map(byteRefKey)
    const isReleased = (key: string) => releases[keys.indexOf(key)]?.state === 'released'
    return (
      abandon.operationId === `abandon:${manifest.recordingId}` &&
      isDistinct(files) &&
      keys.every((key) => files.includes(key)) &&
      (!abandon.cleared || files.every(isReleased))
    )
  }
  if (releases.length === 0) return true
  if (!publication || !isPublicationConsistent(manifest)) return false
  const inCloud = [...publication.receipt.assets, ...publication.uploadedAssets].map(({ assetId }) => assetId)
  return releases.every(({ ref }) => ref.kind === 'audio' || (ref.kind === 'asset' && inCloud.includes(ref.id)))
}
