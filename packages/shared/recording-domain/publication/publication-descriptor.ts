/*
 * Turns a sealed recording into a description of what the cloud should hold, and later tells
 * whether a save receipt agrees with it. A manifest with a target takes the rest-finish path; one
 * without falls back to segments that were already backed up. When something is lacking, the
 * result is null rather than a partial descriptor. The receipt check reads the manifest as well as
 * the descriptor, so both must belong to the same recording.
 */
import { WAV_HEADER_BYTES } from '../../audio/wav'
import { normalizeCloudId } from '../ids'
import type { PublicationDescriptor, RecordingContent, RecordingManifestV1, SaveReceipt } from '../recording-manifest'
import { sampleGridBytes } from '../storage/pcm-geometry'
import { sameVaultOwner } from '../storage/vault-owner'
import { isSameJson } from './canonical-json'

/** The older protocol commits segments that were streamed to the cloud during the recording. */
function buildSegmentDescriptor(
  manifest: RecordingManifestV1,
  content: RecordingContent,
): PublicationDescriptor | null {
  const { recordingId, cloud, backup, audio, format } = manifest
  // The backup must have been sealed at the revision being published: content at revision 3 with a
  // backup sealed at 2 yields null.
  if (cloud?.captureEnd == null || backup.content?.sealedRevision !== content.revision) return null

  const segments: PublicationDescriptor['segments'] = []
  let nextSample = 0
  for (const { segmentId, startSample, sampleCount, sha256, durable } of backup.segments) {
    // Segments must join in list order without a gap or overlap: after one that starts at 0 with
    // 16,000 samples, the next has to start at 16,000.
    if (!durable || !sha256 || startSample !== nextSample) return null
    segments.push({ segmentId, startSample, sampleCount, sha256, format })
    nextSample += sampleCount
  }
  const backedUp = backup.content.assets
  const assets = content.assets.flatMap(
    ({ assetId, size }) => backedUp.find((asset) => asset.assetId === assetId && asset.size === size) ?? [],
  )
  // An asset without a backed-up copy of equal size drops out above, so a shorter list reveals it
  // here.
  if (nextSample !== audio.sampleCount || assets.length !== content.assets.length) return null
  return { commitId: `commit:${recordingId}`, sampleCount: audio.sampleCount, content, segments, assets }
}

/** What a sealed recording publishes; null while it cannot be published. */
export function buildPublicationDescriptor(manifest: RecordingManifestV1): PublicationDescriptor | null {
  const { target, sealedAt, sealedContent: content, audio } = manifest
  if (sealedAt === null || content === null || audio.sampleCount === 0) return null
  if (!target) return buildSegmentDescriptor(manifest, content)
  return {
    protocol: 'rest-finish',
    commitId: `finish:${target.memoId}`,
    target,
    sampleCount: audio.sampleCount,
    content,
    segments: [],
    assets: content.assets.map(({ assetId, size }) => ({ assetId, fileId: normalizeCloudId(assetId), size })),
  }
}

function hasMatchingAssets(descriptor: PublicationDescriptor, receipt: SaveReceipt): boolean {
  // Equal lengths refuse a receipt that lists more assets than were described. A descriptor entry
  // without a fileId accepts whatever file id was saved.
  return (
    receipt.assets.length === descriptor.assets.length &&
    descriptor.assets.every(({ assetId, fileId }) =>
      receipt.assets.some((saved) => saved.assetId === assetId && saved.fileId === (fileId ?? saved.fileId)),
    )
  )
}

/** Whether the receipt proves that the cloud holds what the descriptor names. */
export function matchesSaveReceipt(
  manifest: RecordingManifestV1,
  descriptor: PublicationDescriptor,
  receipt: SaveReceipt,
): boolean {
  const { finishRequest, owner, cloud, format } = manifest
  const isFinish = descriptor.protocol === 'rest-finish'
  const ids = isFinish ? descriptor.target : cloud
  if (isFinish ? receipt.verifiedBy === undefined : receipt.recordSessionId !== cloud?.recordSessionId) return false

  // A finish receipt needs no size, since it must repeat the owner and the request. Other receipts
  // are judged by the exact WAV size, so a missing size fails.
  const isAudioProven =
    receipt.verifiedBy === 'finish-receipt'
      ? isFinish &&
        finishRequest !== undefined &&
        receipt.owner !== undefined &&
        sameVaultOwner(receipt.owner, owner) &&
        isSameJson(receipt.request, finishRequest)
      : receipt.audio.size === WAV_HEADER_BYTES + descriptor.sampleCount * sampleGridBytes(format.channels)

  // The order matters because ids may be undefined: a receipt's noteId is a string, so that
  // comparison fails first and ids.memoId is not read.
  return (
    isAudioProven &&
    receipt.commitId === descriptor.commitId &&
    receipt.recordingId === manifest.recordingId &&
    receipt.noteId === ids?.noteId &&
    receipt.memoId === ids.memoId &&
    receipt.sampleCount === descriptor.sampleCount &&
    receipt.contentRevision === descriptor.content.revision &&
    receipt.audio.fileId === ids.memoId &&
    receipt.audio.channels === format.channels &&
    hasMatchingAssets(descriptor, receipt)
  )
}
