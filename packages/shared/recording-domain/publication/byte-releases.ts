import type { RecordingManifestV1, RecordingRelease } from '../recording-manifest'
import { byteRefKey, type RecordingByteRef } from '../storage/manifest-custody-view'
import { isPublicationConsistent } from './manifest-consistency'

type Releases = { readonly releases?: readonly RecordingRelease[] | undefined }

export const AUDIO_REF: RecordingByteRef = { kind: 'audio' }

export function assetRef(id: string): RecordingByteRef {
  return { kind: 'asset', id }
}

export function distinctByteRefs(refs: readonly RecordingByteRef[]): RecordingByteRef[] {
  return [...new Map(refs.map((ref) => [byteRefKey(ref), ref])).values()]
}

export function findRelease({ releases }: Releases, ref: RecordingByteRef): RecordingRelease | undefined {
  return releases?.find((release) => byteRefKey(release.ref) === byteRefKey(ref))
}

/** Bytes may no longer be read once their release is authorized, even if they are not deleted yet. */
export function isGivenUp(manifest: Releases, ref: RecordingByteRef): boolean {
  return findRelease(manifest, ref) !== undefined
}

function listRefsHeldByCloud(manifest: RecordingManifestV1): RecordingByteRef[] {
  const { publication, content } = manifest
  if (!publication || !isPublicationConsistent(manifest)) return []
  const { descriptor, receipt, confirmedContent, submittedContent } = publication
  const isEditedSince = content.revision > (confirmedContent ?? descriptor.content).revision
  const stillNeeded = [...(isEditedSince ? content.assets : []), ...(submittedContent?.assets ?? [])]
  const assets = [...receipt.assets, ...(confirmedContent?.assets ?? [])]
    .filter(({ assetId }) => !stillNeeded.some((needed) => needed.assetId === assetId))
    .map(({ assetId }) => assetRef(assetId))
  return distinctByteRefs([AUDIO_REF, ...assets])
}

/** The bytes whose release may be authorized now. */
export function listReleasableByteRefs(manifest: RecordingManifestV1): RecordingByteRef[] {
  return (manifest.abandon?.files ?? listRefsHeldByCloud(manifest)).filter((ref) => !isGivenUp(manifest, ref))
}

/** Nothing remains to publish or to release. */
export function isRecordingSettled(manifest: RecordingManifestV1): boolean {
  const { abandon, publication, content, releases = [] } = manifest
  if (abandon || !publication || !isPublicationConsistent(manifest)) return false
  return (
    publication.submittedContent === null &&
    publication.confirmedContent?.revision === content.revision &&
    [AUDIO_REF, ...content.assets.map(({ assetId }) => assetRef(assetId))].every((ref) => isGivenUp(manifest, ref)) &&
    releases.every(({ state }) => state === 'released')
  )
}
