/*
 * Works out from the recording directories which obligations each owner still has. The scan
 * classifies the listed ids one after another, trying the manifest first, then the markers of
 * finished work, then the audio, and stops at the first that decides. A directory that cannot be
 * read is noted by id and the scan goes on, while a failed listing throws.
 */
import {
  deriveLocalCustodyObligation,
  extractLegacyCustodyOwner,
  readCustodyManifestFacts,
} from '#shared/recording-domain/custody/manifest-obligation'
import type { RecordingMetaKey } from '#shared/recording-domain/storage/meta-keys'
import type { ObligationEntry } from '#shared/recording-domain/storage/obligation-document'
import { isSafeRecordingId, normalizeCustodyNoteId } from '#shared/recording-domain/storage/vault-ids'
import { vaultOwnerKey } from '#shared/recording-domain/storage/vault-owner'
import type { ProbedVault } from '#shared/recording-domain/storage/vault-probe'
import { VaultError } from '#shared/recording-domain/storage/vault-result'

/** Any of these files shows that a recording was backed up, exported or restored as a note. */
export const FINISHED_MARKER_KEYS: readonly RecordingMetaKey[] = [
  { kind: 'audio-backup' },
  { kind: 'audio-export' },
  { kind: 'restored-receipt', target: 'audio' },
  { kind: 'restored-receipt', target: 'backup' },
]

export interface DirectoryScan {
  /** By owner key, then by recording id. */
  readonly owners: Record<string, Record<string, ObligationEntry>>
  /** Directories that could not be read this time. */
  readonly transientErrorIds: string[]
}

export interface DirectoryScanOptions {
  /** A browser may hold audio of the older layout. It has no header, so the record beside it names the owner. */
  readonly readsLegacyRecords?: boolean
}

/**
 * A null entry is not the same as 'empty': the owner is known and owes nothing for this recording,
 * whereas 'empty' names no owner at all.
 */
type Classification =
  { readonly ownerKey: string; readonly entry: ObligationEntry | null } | 'empty' | 'transient-error'

const owedAtStartup = (noteId: string | null): ObligationEntry => ({ noteId, overlay: false, startup: true })

async function classifyDirectory(
  vault: ProbedVault,
  recordingId: string,
  { readsLegacyRecords = false }: DirectoryScanOptions,
): Promise<Classification> {
  const manifest = await vault.readMeta(recordingId, { kind: 'manifest' })
  // A damaged or absent manifest still lets the other files decide. Any other failure leaves the
  // question open, and treating it as 'empty' would hide a recording that may be owed.
  if (!manifest.ok && manifest.code !== 'corrupted' && manifest.code !== 'not-found') return 'transient-error'
  const facts = manifest.ok && manifest.value !== null ? readCustodyManifestFacts(manifest.value, recordingId) : null
  if (facts) return { ownerKey: facts.ownerKey, entry: deriveLocalCustodyObligation(facts.fact) }

  for (const key of FINISHED_MARKER_KEYS) {
    const marker = await vault.readMeta(recordingId, key)
    // A damaged marker counts too: its content does not matter here, only that it exists.
    if (marker.ok ? marker.value !== null : marker.code === 'corrupted') return 'empty'
    if (!marker.ok && marker.code !== 'not-found') return 'transient-error'
  }

  const pcm = await vault.statPcm(recordingId)
  if (!pcm.ok) return pcm.code === 'not-found' ? 'empty' : 'transient-error'
  // A valid header with no payload behind it holds no audio to save, so it falls through and ends
  // as 'empty'.
  if (pcm.value?.status === 'valid' && pcm.value.geometry.alignedPayloadBytes > 0) {
    const { owner, target } = pcm.value.header
    return { ownerKey: vaultOwnerKey(owner), entry: owedAtStartup(normalizeCustodyNoteId(target?.noteId)) }
  }
  const isHeaderless = pcm.value?.status === 'corrupted-header' && pcm.value.hasNonEmptyBytes
  // The owner of headerless audio can come only from the record, so a manifest that failed to read
  // ends the search here.
  if (!readsLegacyRecords || !isHeaderless || !manifest.ok) return 'empty'
  const legacy = extractLegacyCustodyOwner(manifest.value ?? '', recordingId)
  return legacy ? { ownerKey: legacy.ownerKey, entry: owedAtStartup(legacy.noteId) } : 'empty'
}

/** Reads every owner's obligations from the recordings themselves, without leases and without writing. */
export async function scanDirectories(vault: ProbedVault, options: DirectoryScanOptions = {}): Promise<DirectoryScan> {
  const listed = await vault.listRecordings()
  if (!listed.ok) throw new VaultError(listed.code, `Failed to list Desktop recording directories: ${listed.code}`)
  const scan: DirectoryScan = { owners: {}, transientErrorIds: [] }
  for (const recordingId of listed.value.filter(isSafeRecordingId)) {
    const found = await classifyDirectory(vault, recordingId, options)
    if (found === 'transient-error') scan.transientErrorIds.push(recordingId)
    if (typeof found === 'string') continue
    // Spreading a null entry adds nothing, but the assignment still creates the owner's key. An
    // owner whose only recording is settled therefore appears as {} instead of being absent.
    scan.owners[found.ownerKey] = { ...scan.owners[found.ownerKey], ...(found.entry && { [recordingId]: found.entry }) }
  }
  return scan
}
