import { AUDIO_REF, isGivenUp } from '#shared/recording-domain/publication/byte-releases'
import {
  CorruptManifestError,
  type RecordingManifestV1,
  readRecordingManifestV1,
} from '#shared/recording-domain/recording-manifest'
import { sampleGridBytes } from '#shared/recording-domain/storage/pcm-geometry'
import type { PcmFileStatus } from '#shared/recording-domain/storage/pcm-header'
import {
  extractRecordingOwnerFromJson,
  type RecordingOwner,
  sameVaultOwner,
} from '#shared/recording-domain/storage/vault-owner'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import { SAMPLES_PER_MS } from '../engine/limits'
import { inspectRecordingBackup, type RecordingBackupState } from '../engine/store/backup-audio'
import type { RecordingVaultClient } from '../vault/vault-client'
import type { RecoveryEntry } from './recovery-entry'

export type RecoveryManifestState =
  | { readonly kind: 'valid'; readonly manifest: RecordingManifestV1 }
  | { readonly kind: 'absent' | 'corrupted' | 'foreign' }

export interface DirectoryStates {
  readonly backup: RecordingBackupState
  readonly manifest: RecoveryManifestState
  readonly pcm: PcmFileStatus | null
  /** Read only when no backup record describes the file. */
  readonly m4aBytes: number
}

export type DirectoryInspection =
  | { readonly kind: 'entry'; readonly entry: RecoveryEntry }
  /** "unreadable": there is audio, but it cannot be offered. */
  | { readonly kind: 'unreadable' | 'ignore' }

const IGNORED = { kind: 'ignore' } as const
const UNREADABLE = { kind: 'unreadable' } as const

export async function readRecoveryManifestState(
  vault: RecordingVaultClient,
  directory: string,
  owner: RecordingOwner,
): Promise<RecoveryManifestState> {
  const stored = await vault.readMeta(directory, { kind: 'manifest' })
  if (!stored.ok && stored.code === 'corrupted') return { kind: 'corrupted' }
  const text = unwrapVaultResult(stored, 'Failed to read recording manifest')
  if (text === null) return { kind: 'absent' }
  // A damaged manifest can still name its owner.
  const named = extractRecordingOwnerFromJson(text, directory)
  if (named !== null && !sameVaultOwner(named, owner)) return { kind: 'foreign' }
  try {
    const manifest = readRecordingManifestV1(text, directory)
    return sameVaultOwner(manifest.owner, owner) ? { kind: 'valid', manifest } : { kind: 'foreign' }
  } catch (error) {
    if (error instanceof CorruptManifestError) return { kind: 'corrupted' }
    throw error
  }
}

/** Decides what a directory offers its owner. */
export function classifyRecoveryDirectory(
  directory: string,
  owner: RecordingOwner,
  { backup, manifest: manifestState, pcm, m4aBytes }: DirectoryStates,
): DirectoryInspection {
  const manifest = manifestState.kind === 'valid' ? manifestState.manifest : null
  const header = pcm?.status === 'valid' ? pcm.header : null
  const isForeignPcm = header !== null && !sameVaultOwner(header.owner, owner)
  if (backup.kind === 'foreign' || manifestState.kind === 'foreign' || isForeignPcm) return IGNORED
  if (manifest?.abandon) return IGNORED
  const common = { directory, owner, manifest }

  if (backup.kind === 'valid') {
    const { byteLength, durationMs, createdAt } = backup.backup
    const channels = manifest?.format.channels ?? header?.channels ?? null
    const entry = { ...common, channels, byteLength, durationMs, backup: backup.backup }
    return { kind: 'entry', entry: { ...entry, createdAt: manifest?.createdAt ?? createdAt } }
  }
  if (backup.kind === 'incomplete') return UNREADABLE

  if (pcm?.status === 'valid') {
    // The cloud holds the recording, and its bytes here are about to go.
    if (manifest !== null && isGivenUp(manifest, AUDIO_REF)) return IGNORED
    const { channels, createdAtMs } = pcm.header
    const sampleBytes = sampleGridBytes(channels)
    const { alignedPayloadBytes } = pcm.geometry
    const sealedBytes = manifest?.sealedAt ? manifest.audio.sampleCount * sampleBytes : Number.POSITIVE_INFINITY
    const byteLength = Math.min(sealedBytes, alignedPayloadBytes)
    if (byteLength <= 0) return IGNORED
    const durationMs = byteLength / sampleBytes / SAMPLES_PER_MS
    const entry = { ...common, channels, byteLength, durationMs, backup: null }
    return { kind: 'entry', entry: { ...entry, createdAt: manifest?.createdAt ?? createdAtMs } }
  }
  const hasDamagedAudio = pcm?.hasNonEmptyBytes || m4aBytes > 0
  return hasDamagedAudio ? UNREADABLE : IGNORED
}

export async function inspectRecoveryDirectory(
  vault: RecordingVaultClient,
  directory: string,
  owner: RecordingOwner,
): Promise<DirectoryInspection> {
  const backup = await inspectRecordingBackup(vault, directory, owner)
  const manifest = await readRecoveryManifestState(vault, directory, owner)
  const pcm = unwrapVaultResult(await vault.statPcm(directory), 'Failed to inspect recording PCM')
  const isUndescribed = backup.kind === 'absent' || backup.kind === 'corrupted'
  const m4a = isUndescribed
    ? unwrapVaultResult(await vault.statM4a(directory), 'Failed to inspect recording backup audio')
    : null
  return classifyRecoveryDirectory(directory, owner, { backup, manifest, pcm, m4aBytes: m4a?.byteLength ?? 0 })
}

/** Looks at a listed entry again. The fresh one decides what is played, exported or discarded. */
export async function reinspectEntry(
  vault: RecordingVaultClient,
  { directory, owner }: RecoveryEntry,
): Promise<RecoveryEntry> {
  const found = await inspectRecoveryDirectory(vault, directory, owner)
  if (found.kind !== 'entry') throw new Error('Recording recovery evidence changed')
  return found.entry
}
