import {
  deriveLocalCustodyObligation,
  readCustodyManifestFacts,
} from '#shared/recording-domain/custody/manifest-obligation'
import {
  CorruptManifestError,
  type RecordingManifestV1,
  readRecordingManifestV1,
} from '#shared/recording-domain/recording-manifest'
import type {
  LocalCustodyObligationDocument,
  ObligationEntry,
} from '#shared/recording-domain/storage/obligation-document'
import { type RecordingOwner, sameVaultOwner, vaultOwnerKey } from '#shared/recording-domain/storage/vault-owner'
import type { VaultProbe } from '#shared/recording-domain/storage/vault-probe'
import type { VaultResult } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient } from '../../vault/vault-client'
import type { RecordingObligationIndex } from '../obligations/obligation-index'
import { throwForVaultCode, valueOrThrow } from './store-errors'

const MANIFEST_KEY = { kind: 'manifest' } as const
export const UNREAD_MANIFEST_KEY = { kind: 'manifest-unread' } as const

export interface VaultStoreOptions {
  readonly vault: RecordingVaultClient
  readonly probe: VaultProbe
  readonly index: Pick<
    RecordingObligationIndex,
    'syncAfterVaultCommit' | 'syncAfterVaultReconcile' | 'reportIndexIssue'
  >
  /** Remembers that the signed-in credential belongs to this owner. */
  bindOwner(owner: RecordingOwner): Promise<VaultResult<boolean>>
}

export type StoredManifest =
  | { readonly kind: 'found'; readonly record: RecordingManifestV1 }
  | { readonly kind: 'missing' }
  /** The text is absent when the file could not even be read as text. */
  | { readonly kind: 'corrupt'; readonly text?: string }

export async function readStoredManifest(
  vault: RecordingVaultClient,
  recordingId: string,
  failureMessage?: string,
): Promise<StoredManifest> {
  const stored = await vault.readMeta(recordingId, MANIFEST_KEY)
  if (!stored.ok) {
    if (stored.code === 'corrupted') return { kind: 'corrupt' }
    return stored.code === 'not-found' ? { kind: 'missing' } : throwForVaultCode(stored.code, failureMessage)
  }
  if (stored.value === null) return { kind: 'missing' }
  try {
    return { kind: 'found', record: readRecordingManifestV1(stored.value, recordingId) }
  } catch (error) {
    if (error instanceof CorruptManifestError) return { kind: 'corrupt', text: stored.value }
    throw error
  }
}

/** A long recording has thousands of captions, which nothing here depends on. To parse them would block the page. */
function stringifyWithoutCaptions(record: RecordingManifestV1): string {
  return JSON.stringify({ ...record, captions: record.captions && { ...record.captions, segments: [] } })
}

function factsOf(record: RecordingManifestV1) {
  const facts = readCustodyManifestFacts(stringifyWithoutCaptions(record), record.recordingId)
  if (facts === null) throw new CorruptManifestError('Recording manifest is invalid')
  return facts.fact
}

export function obligationOf(record: RecordingManifestV1): ObligationEntry | null {
  return deriveLocalCustodyObligation(factsOf(record))
}

/**
 * Replaces the manifest between two updates of its obligation. The first only raises flags, so a crash in between
 * leaves an obligation too many and never one too few. Returns the obligations document as it is now. Other windows
 * look again unless `stored` means the same to them: audio progress and captions do not concern them.
 */
export async function commitManifest(
  { vault, probe, index }: VaultStoreOptions,
  record: RecordingManifestV1,
  stored?: RecordingManifestV1,
): Promise<LocalCustodyObligationDocument | null> {
  const { recordingId, owner } = record
  // Whatever is written must be readable again.
  readRecordingManifestV1(stringifyWithoutCaptions(record), recordingId)
  const fact = factsOf(record)
  const entry = deriveLocalCustodyObligation(fact)
  const semanticChange = !stored || JSON.stringify(factsOf(stored)) !== JSON.stringify(fact)
  const update = async (phase: 'before-write' | 'after-write') =>
    valueOrThrow(
      await probe.obligations.update({
        kind: 'entry',
        ownerKey: vaultOwnerKey(owner),
        recordingId,
        phase,
        desired: entry,
      }),
      'Failed to update recording obligations',
    ).document

  const before = await update('before-write')
  valueOrThrow(
    await vault.writeMeta(recordingId, MANIFEST_KEY, JSON.stringify(record)),
    'Failed to write recording manifest',
  )
  const document = (await update('after-write')) ?? before
  index.syncAfterVaultCommit({ owner, recordingId, document, entry, noteId: fact.noteId, semanticChange })
  return document
}

/** `written` is what the caller has written last and nobody can have replaced since. Without it the file is read. */
export async function writeManifest(
  options: VaultStoreOptions,
  record: RecordingManifestV1,
  written?: RecordingManifestV1,
): Promise<void> {
  if (record.sealedAt === null && record.sealedContent !== null) {
    throw new Error('Recording manifest cannot persist sealedContent before sealedAt')
  }
  valueOrThrow(await options.bindOwner(record.owner), 'Failed to persist offline owner binding')
  const read: StoredManifest = written
    ? { kind: 'found', record: written }
    : await readStoredManifest(options.vault, record.recordingId, 'Failed to inspect existing recording manifest')
  const stored = read.kind === 'found' ? read.record : undefined
  if (stored && !sameVaultOwner(stored.owner, record.owner)) throw new Error('Recording manifest ownership changed')
  await commitManifest(options, record, stored)
}
