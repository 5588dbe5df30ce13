import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { salvageManifest } from '#shared/recording-domain/salvage-manifest'
import type { RecordingMetaKey } from '#shared/recording-domain/storage/meta-keys'
import type { LocalCustodyObligationDocument } from '#shared/recording-domain/storage/obligation-document'
import { isJsonObject, parseJson } from '#shared/recording-domain/storage/parse-json'
import {
  extractRecordingOwnerFromJson,
  type RecordingOwner,
  sameVaultOwner,
} from '#shared/recording-domain/storage/vault-owner'
import type { RecordingVaultClient } from '../../vault/vault-client'
import { FINISHED_MARKER_KEYS } from '../obligations/directory-scan'
import {
  commitManifest,
  readStoredManifest,
  type StoredManifest,
  UNREAD_MANIFEST_KEY,
  type VaultStoreOptions,
} from './manifest-file'
import { createManifest } from './new-manifest'
import { isStoreInUse, valueOrThrow } from './store-errors'

export type RebuildOutcome =
  | {
      readonly kind: 'recovered'
      readonly record: RecordingManifestV1
      readonly committedDocument?: LocalCustodyObligationDocument | null
    }
  | { readonly kind: 'foreign' | 'ignore' | 'unreadable' | 'in-use' }

type LostManifest = Exclude<StoredManifest, { kind: 'found' }>

async function readMetas(vault: RecordingVaultClient, recordingId: string, keys: readonly RecordingMetaKey[]) {
  const results = await Promise.all(keys.map((key) => vault.readMeta(recordingId, key)))
  // A damaged file still counts as present.
  return results.flatMap((result) => (!result.ok && result.code === 'corrupted' ? '' : (valueOrThrow(result) ?? [])))
}

/** A manifest that a newer version wrote is not damaged, and must not be replaced. */
function isOfLaterFormat(lost: LostManifest): boolean {
  const record = lost.kind === 'corrupt' ? parseJson(lost.text ?? '') : undefined
  return isJsonObject(record) && typeof record.formatVersion === 'number' && record.formatVersion > 1
}

/** Decides what a directory without a usable manifest holds. "recovered" means that it can be rebuilt as `record`. */
async function inspectDirectory(
  vault: RecordingVaultClient,
  recordingId: string,
  owner: RecordingOwner,
  lost: LostManifest,
): Promise<RebuildOutcome> {
  const pcm = valueOrThrow(await vault.statPcm(recordingId))
  if (pcm?.status === 'valid' && !sameVaultOwner(pcm.header.owner, owner)) return { kind: 'foreign' }
  const markers = await readMetas(vault, recordingId, FINISHED_MARKER_KEYS)

  if (pcm?.status === 'valid') {
    // Audio that was already published or restored as a note must not come back as an unfinished recording.
    if (markers.length > 0 || isOfLaterFormat(lost)) return { kind: 'unreadable' }
    const bare = createManifest(pcm.header, pcm.geometry)
    const record = lost.kind === 'corrupt' ? salvageManifest(lost.text ?? '', bare) : bare
    const isEmpty = pcm.geometry.alignedPayloadBytes === 0 && record.content.revision === 0
    return isEmpty ? { kind: 'ignore' } : { kind: 'recovered', record }
  }

  const texts = lost.kind === 'corrupt' ? [lost.text ?? '', ...markers] : markers
  const namedOwners = texts.flatMap((text) => extractRecordingOwnerFromJson(text, recordingId) ?? [])
  if (pcm === null && namedOwners.some((named) => !sameVaultOwner(named, owner))) return { kind: 'foreign' }
  const isEmpty =
    texts.length === 0 &&
    !pcm?.hasNonEmptyBytes &&
    valueOrThrow(await vault.listAssets(recordingId)).length === 0 &&
    valueOrThrow(await vault.statM4a(recordingId)) === null
  return { kind: isEmpty ? 'ignore' : 'unreadable' }
}

async function rebuildUnderLease(
  options: VaultStoreOptions,
  recordingId: string,
  owner: RecordingOwner,
): Promise<RebuildOutcome> {
  const stored = await readStoredManifest(options.vault, recordingId)
  if (stored.kind === 'found') {
    return sameVaultOwner(stored.record.owner, owner)
      ? { kind: 'recovered', record: stored.record }
      : { kind: 'foreign' }
  }
  const outcome = await inspectDirectory(options.vault, recordingId, owner, stored)
  if (outcome.kind !== 'recovered') return outcome
  // Not everything in it may have been understood.
  if (stored.kind === 'corrupt' && stored.text) {
    valueOrThrow(await options.vault.writeMeta(recordingId, UNREAD_MANIFEST_KEY, stored.text))
  }
  return { ...outcome, committedDocument: await commitManifest(options, outcome.record) }
}

/**
 * Rebuilds a missing or damaged manifest from the header of the PCM file and whatever can be read of the old text, which
 * is kept beside it. A failure leaves the directory as it is.
 */
export async function rebuildManifest(
  options: VaultStoreOptions,
  recordingId: string,
  owner: RecordingOwner,
  lost: LostManifest,
): Promise<RebuildOutcome> {
  try {
    const outcome = await inspectDirectory(options.vault, recordingId, owner, lost)
    if (outcome.kind !== 'recovered') return outcome
    const lease = valueOrThrow(await options.vault.locks.acquireWriter(recordingId))
    return await rebuildUnderLease(options, recordingId, owner).finally(lease.release)
  } catch (error) {
    return { kind: isStoreInUse(error) ? 'in-use' : 'unreadable' }
  }
}
