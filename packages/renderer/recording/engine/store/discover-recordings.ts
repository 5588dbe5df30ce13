import { isRecordingSettled } from '#shared/recording-domain/publication/byte-releases'
import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import type { LocalCustodyObligationDocument } from '#shared/recording-domain/storage/obligation-document'
import { type RecordingOwner, sameVaultOwner, vaultOwnerKey } from '#shared/recording-domain/storage/vault-owner'
import { isVaultError, unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient } from '../../vault/vault-client'
import { obligationOf, readStoredManifest, type StoredManifest, type VaultStoreOptions } from './manifest-file'
import { toAudioPosition } from './new-manifest'
import { type RebuildOutcome, rebuildManifest } from './rebuild-manifest'
import { recordingsChanged } from './recordings-changed'
import { isStoreInUse, RecordingStoreUnavailableError, valueOrThrow } from './store-errors'

const PARALLEL_READS = 32

export interface RecordingDiscoveryResult {
  /** The owner's recordings that still need something. */
  readonly recordings: RecordingManifestV1[]
  readonly unreadableDirectories: string[]
  readonly inUseDirectories: string[]
  /** Those whose manifest was rebuilt just now. */
  readonly reconstructedDirectories: string[]
}

/** The state of the obligations document that the scan began with. */
interface Baseline {
  readonly expectedEpoch: number
  readonly expectedRevision: number
}

type DirectoryOutcome = RebuildOutcome | { readonly kind: 'found'; readonly record: RecordingManifestV1 }

async function readBaseline({ probe }: VaultStoreOptions): Promise<Baseline> {
  const read = await probe.obligations.read()
  const isAbsent = !read.ok && (read.code === 'corrupted' || read.code === 'not-found')
  const document = isAbsent ? null : unwrapVaultResult(read, 'Failed to read recording obligations before discovery')
  return { expectedEpoch: document?.epoch ?? 0, expectedRevision: document?.revision ?? 0 }
}

/** A rebuild's own update must not make the final reconcile stale. Anybody else's must. */
function followOwnCommit(baseline: Baseline, { epoch, revision }: LocalCustodyObligationDocument): Baseline {
  const { expectedEpoch, expectedRevision } = baseline
  const isNext = revision === expectedRevision + 1 && (expectedRevision === 0 || (epoch ?? 0) === expectedEpoch)
  return isNext ? { expectedEpoch: epoch ?? expectedEpoch, expectedRevision: revision } : baseline
}

/** A read can fail because another window is replacing the file; the writer lease rules that out. */
async function readForDiscovery(vault: RecordingVaultClient, recordingId: string): Promise<StoredManifest> {
  try {
    return await readStoredManifest(vault, recordingId)
  } catch (error) {
    if (!isVaultError(error) || error.code !== 'io-failed') throw error
    const lease = valueOrThrow(await vault.locks.acquireWriter(recordingId))
    return readStoredManifest(vault, recordingId).finally(lease.release)
  }
}

/** Every start of a recording waits for this, and each published one has left a manifest, so they are read in groups. */
function* readManifests(vault: RecordingVaultClient, recordingIds: readonly string[]) {
  for (let at = 0; at < recordingIds.length; at += PARALLEL_READS) {
    yield* recordingIds.slice(at, at + PARALLEL_READS).map((recordingId) => {
      const reading = readForDiscovery(vault, recordingId)
      // A failure is thrown when it is this directory's turn.
      reading.catch(() => {})
      return { recordingId, reading }
    })
  }
}

/** The manifest of an interrupted recording lags behind its audio. */
async function withAudioOnDisk(vault: RecordingVaultClient, record: RecordingManifestV1): Promise<RecordingManifestV1> {
  if (record.sealedAt !== null || record.abandon) return record
  const stat = await vault.statPcm(record.recordingId)
  const pcm = stat.ok ? stat.value : null
  const isLonger =
    pcm?.status === 'valid' &&
    pcm.header.channels === record.format.channels &&
    pcm.geometry.sampleCount > record.audio.sampleCount
  return isLonger ? { ...record, audio: toAudioPosition(pcm.geometry) } : record
}

async function classifyDirectory(
  options: VaultStoreOptions,
  id: string,
  reading: Promise<StoredManifest>,
  owner: RecordingOwner,
): Promise<DirectoryOutcome> {
  try {
    const stored = await reading
    if (stored.kind !== 'found') return await rebuildManifest(options, id, owner, stored)
    if (!sameVaultOwner(stored.record.owner, owner)) return { kind: 'foreign' }
    return { kind: 'found', record: await withAudioOnDisk(options.vault, stored.record) }
  } catch (error) {
    if (isStoreInUse(error)) return { kind: 'in-use' }
    if (error instanceof RecordingStoreUnavailableError) throw error
    return { kind: 'unreadable' }
  }
}

async function reconcile(
  options: VaultStoreOptions,
  owner: RecordingOwner,
  baseline: Baseline,
  found: RecordingDiscoveryResult,
) {
  const entries = found.recordings.flatMap((record) => {
    const entry = obligationOf(record)
    return entry === null ? [] : [[record.recordingId, entry] as const]
  })
  const updated = await options.probe.obligations.update({
    kind: 'reconcile',
    ...baseline,
    owners: { [vaultOwnerKey(owner)]: Object.fromEntries(entries) },
    preservedRecordingIds: [...found.inUseDirectories, ...found.unreadableDirectories],
  })
  const { stale, document } = unwrapVaultResult(updated, 'Failed to persist reconciled recording obligations')
  if (!stale && document !== null) options.index.syncAfterVaultReconcile({ owner, document })
}

/** Opens every directory of the vault, and brings the obligations document in line with what it finds. */
export async function discoverRecordings(
  options: VaultStoreOptions,
  owner: RecordingOwner,
): Promise<RecordingDiscoveryResult> {
  const reportIssue = (error: unknown) => void options.index.reportIndexIssue('discovery-reconcile-failed', error)
  const found: RecordingDiscoveryResult = {
    recordings: [],
    unreadableDirectories: [],
    inUseDirectories: [],
    reconstructedDirectories: [],
  }
  let baseline = await readBaseline(options).catch(reportIssue)

  const recordingIds = valueOrThrow(await options.vault.listRecordings())
  for (const { recordingId, reading } of readManifests(options.vault, recordingIds)) {
    const outcome = await classifyDirectory(options, recordingId, reading, owner)
    if (outcome.kind === 'in-use') found.inUseDirectories.push(recordingId)
    if (outcome.kind === 'unreadable') found.unreadableDirectories.push(recordingId)
    if (outcome.kind === 'recovered') {
      found.reconstructedDirectories.push(recordingId)
      if (baseline && outcome.committedDocument) baseline = followOwnCommit(baseline, outcome.committedDocument)
    }
    if ('record' in outcome && !isFinished(outcome.record)) found.recordings.push(outcome.record)
  }

  if (baseline) await reconcile(options, owner, baseline, found).catch(reportIssue)
  if (found.reconstructedDirectories.length > 0) recordingsChanged.emit()
  return found
}

/** Nothing of the recording is wanted here any more. */
export function isFinished(record: RecordingManifestV1): boolean {
  return record.abandon ? obligationOf(record) === null : isRecordingSettled(record)
}
