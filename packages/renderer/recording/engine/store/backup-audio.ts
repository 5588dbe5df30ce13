import { z } from 'zod'
import { isPublicationConsistent } from '#shared/recording-domain/publication/manifest-consistency'
import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { type RecordingOwner, recordingOwnerSchema, sameVaultOwner } from '#shared/recording-domain/storage/vault-owner'
import { unwrapVaultResult, type VaultResult } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient } from '../../vault/vault-client'
import { SAMPLES_PER_MS } from '../limits'
import { ensureM4a, type M4aOptions, writeM4a } from './recording-m4a'
import { recordingsChanged } from './recordings-changed'

const BACKUP_KEY = { kind: 'audio-backup' } as const
const EXPORT_KEY = { kind: 'audio-export' } as const

const count = z.int().nonnegative()

/** Describes the M4A copy that stays on this machine after the PCM file is released. */
const recordingBackupSchema = z.object({
  formatVersion: z.literal(1),
  recordingId: z.string(),
  owner: recordingOwnerSchema,
  createdAt: count,
  durationMs: z.int().positive(),
  byteLength: count,
  completedAt: count,
  noteId: z.string().min(1),
  memoId: z.string().min(1),
  /** Identifies the saved publication that the backup belongs to. */
  snapshotDigest: z.string().min(1),
})

export type RecordingBackup = z.output<typeof recordingBackupSchema>

export type RecordingBackupState =
  | { readonly kind: 'absent' | 'corrupted' | 'foreign' }
  /** "incomplete": the audio file is missing or has another size. */
  | { readonly kind: 'valid' | 'incomplete'; readonly backup: RecordingBackup }

export async function inspectRecordingBackup(
  vault: RecordingVaultClient,
  recordingId: string,
  owner: RecordingOwner,
): Promise<RecordingBackupState> {
  const stored = await vault.readMeta(recordingId, BACKUP_KEY)
  if (!stored.ok && stored.code === 'corrupted') return { kind: 'corrupted' }
  const text = unwrapVaultResult(stored, 'Failed to read recording backup metadata')
  if (text === null) return { kind: 'absent' }
  const backup = parseJsonAs(recordingBackupSchema, text)
  if (backup === null) return { kind: 'corrupted' }
  if (backup.recordingId !== recordingId || !sameVaultOwner(backup.owner, owner)) return { kind: 'foreign' }
  const audio = unwrapVaultResult(await vault.statM4a(recordingId), 'Failed to inspect recording backup audio')
  return { kind: audio?.byteLength === backup.byteLength ? 'valid' : 'incomplete', backup }
}

/** Returns whether any backup file existed. */
export async function deleteRecordingBackupFiles(vault: RecordingVaultClient, recordingId: string): Promise<boolean> {
  const files: VaultResult<unknown>[] = await Promise.all([
    vault.readMeta(recordingId, BACKUP_KEY),
    vault.readMeta(recordingId, EXPORT_KEY),
    vault.statM4a(recordingId),
  ])
  unwrapVaultResult(await vault.deleteMeta(recordingId, BACKUP_KEY), 'Failed to delete recording backup metadata')
  unwrapVaultResult(await vault.deleteMeta(recordingId, EXPORT_KEY), 'Failed to delete recording export cache')
  unwrapVaultResult(await vault.deleteM4a(recordingId), 'Failed to delete recording backup audio')
  const existed = files.some((file) => (file.ok ? file.value !== null : file.code === 'corrupted'))
  if (existed) recordingsChanged.emit()
  return existed
}

/** The state of the backup of exactly this publication. That of another one is never overwritten. */
async function inspectOwnBackup(vault: RecordingVaultClient, record: RecordingManifestV1) {
  const { snapshotDigest, noteId, memoId, completedAt = 0 } = record.publication?.receipt ?? {}
  if (snapshotDigest === undefined || record.abandon || !isPublicationConsistent(record)) {
    throw new Error('Recording backup requires a complete save receipt')
  }
  const state = await inspectRecordingBackup(vault, record.recordingId, record.owner)
  if ('backup' in state && state.backup.snapshotDigest !== snapshotDigest)
    throw new Error('Recording backup identity changed')
  return { kind: state.kind, saved: { completedAt, noteId, memoId, snapshotDigest } }
}

/** Only with a valid backup may the PCM file be deleted. */
export async function requireAudioBackup(vault: RecordingVaultClient, record: RecordingManifestV1): Promise<void> {
  if ((await inspectOwnBackup(vault, record)).kind !== 'valid') throw new Error('Recording audio has no backup')
}

export async function writeRecordingBackupAudio(options: M4aOptions, record: RecordingManifestV1): Promise<void> {
  const { recordingId, owner, createdAt, audio } = record
  const { kind, saved } = await inspectOwnBackup(options.vault, record)
  if (kind === 'valid') return
  // The file that was uploaded becomes the backup, unless it has changed since it was described.
  const byteLength = await (kind === 'absent' ? ensureM4a : writeM4a)(options, record)
  const durationMs = Math.max(1, Math.floor(audio.sampleCount / SAMPLES_PER_MS))
  const backup = { formatVersion: 1, recordingId, owner, createdAt, durationMs, byteLength, ...saved }
  const text = JSON.stringify(recordingBackupSchema.parse(backup))
  unwrapVaultResult(
    await options.vault.writeMeta(recordingId, BACKUP_KEY, text),
    'Failed to persist recording backup metadata',
  )
  recordingsChanged.emit()
}
