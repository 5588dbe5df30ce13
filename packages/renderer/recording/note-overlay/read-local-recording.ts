/*
 * Reads a recording's manifest and assets from the vault for display. A manifest passes from the
 * id check through the vault read to the parser, and ends as an observation of the same shape that
 * a live writer gives, or as a kind that says why there is none. Asset reads throw instead, with a
 * distinct error for a missing asset.
 */
import {
  type CustodyContent,
  parseRecordingManifestV1Json,
} from '#shared/recording-domain/storage/manifest-custody-view'
import { isSafeRecordingId } from '#shared/recording-domain/storage/vault-ids'
import { type RecordingOwner, sameVaultOwner } from '#shared/recording-domain/storage/vault-owner'
import type { RecordingObservation } from '../engine/custody/live-observation'
import type { RecordingVaultClient } from '../vault/vault-client'

// These read without a lease: another window may be holding the recording.

export type ManifestReading =
  | { readonly kind: 'observation'; readonly observation: RecordingObservation }
  | { readonly kind: 'not-owned' | 'missing-directory' }
  | { readonly kind: 'corrupt' | 'transient-error'; readonly error: Error }

const corrupt = (message: string): ManifestReading => ({ kind: 'corrupt', error: new Error(message) })

function readManifestObservation(text: string, recordingId: string, owner: RecordingOwner): ManifestReading {
  const parsed = parseRecordingManifestV1Json(text, recordingId)
  if (parsed.kind === 'corrupt') return parsed
  const { noteId, sealedAt, sealedContent, publication, abandon, releases, ...manifest } = parsed.manifest
  // The owner is checked before any content is returned, so a manifest of another account yields
  // only `not-owned`.
  if (!sameVaultOwner(manifest.owner, owner)) return { kind: 'not-owned' }

  // Sealing has begun but is not finished when newer sealed content exists without a seal time.
  // With content at revision 4 and sealed content at 5, revision 5 is shown. At equal revisions
  // the ordinary content is used.
  const isBeingSealed =
    sealedAt === null && sealedContent !== null && sealedContent.revision > manifest.content.revision
  const content = isBeingSealed ? sealedContent : manifest.content
  const stateOf = (assetId: string) => (releases.some(({ key }) => key === `asset:${assetId}`) ? 'released' : 'stored')
  // Both lists are needed, since the sealed content may name assets that the chosen content lacks.
  // An id in both lists ends as one key with the same state.
  const assets = [...content.assets, ...(sealedContent?.assets ?? [])]
  // What is read from disk is durable by definition, so both revisions are equal and no content is
  // pending. The baseline is the confirmed content, or the sealed content while nothing is
  // confirmed.
  const observation: RecordingObservation = {
    recordingId,
    noteId,
    source: 'opfs-disk',
    contentRevision: content.revision,
    durableContentRevision: content.revision,
    baselineContent: publication?.confirmedContent ?? sealedContent,
    content,
    submittedContent: publication?.submittedContent ?? null,
    pendingContent: false,
    hasValidPublication: publication !== null,
    blocked: false,
    abandoned: abandon !== null,
    remoteAssetFiles: publication?.remoteAssetFiles ?? [],
    assetStates: Object.fromEntries(assets.map(({ assetId }) => [assetId, stateOf(assetId)])),
  }
  return { kind: 'observation', observation }
}

async function readManifest(
  vault: RecordingVaultClient,
  recordingId: string,
  owner: RecordingOwner,
): Promise<ManifestReading> {
  const stored = await vault.readMeta(recordingId, { kind: 'manifest' })
  if (!stored.ok) {
    if (stored.code === 'corrupted') return corrupt('Corrupted Desktop recording manifest')
    if (stored.code === 'not-found') return { kind: 'missing-directory' }
    return { kind: 'transient-error', error: new Error(`Transient Desktop manifest error: ${stored.code}`) }
  }
  if (stored.value !== null) return readManifestObservation(stored.value, recordingId, owner)
  // A null manifest has two causes, which the listing separates: an id that is not listed has no
  // directory any more, while a listed one has a directory without its manifest and counts as
  // corrupt.
  const listed = await vault.listRecordings()
  if (listed.ok && !listed.value.includes(recordingId)) return { kind: 'missing-directory' }
  return corrupt('Recording manifest is missing in Desktop vault directory')
}

/** Never rejects. */
export async function readLocalRecordingManifest(
  vault: RecordingVaultClient,
  recordingId: string,
  owner: RecordingOwner,
): Promise<ManifestReading> {
  // Checked before the vault is touched, so a malformed id never reaches a read.
  if (!isSafeRecordingId(recordingId)) return corrupt('Invalid local recording identifier')
  try {
    // The `await` matters: without it a rejection would leave this function past the `catch`.
    return await readManifest(vault, recordingId, owner)
  } catch (cause) {
    return { kind: 'transient-error', error: new Error('Failed to read Desktop recording manifest', { cause }) }
  }
}

export async function readLocalRecordingAsset(
  vault: RecordingVaultClient,
  recordingId: string,
  { assetId, size, mimeType }: CustodyContent['assets'][number],
): Promise<Blob> {
  // A missing asset throws a `DOMException` named `NotFoundError`, whether the vault answers
  // `not-found` or null. Callers can so tell it from a failed read, which throws a plain `Error`.
  const stored = await vault.readAsset(recordingId, assetId)
  if (!stored.ok && stored.code !== 'not-found')
    throw new Error(`Failed to read Desktop recording asset: ${stored.code}`)
  if (!stored.ok || stored.value === null)
    throw new DOMException(`Recording asset missing: ${assetId}`, 'NotFoundError')
  // Bytes of another length than the manifest recorded are refused, so a partly written asset is
  // not shown as if it were whole.
  if (stored.value.length !== size) throw new Error('Recording asset size does not match its stored reference')
  return new Blob([stored.value], { type: mimeType })
}
