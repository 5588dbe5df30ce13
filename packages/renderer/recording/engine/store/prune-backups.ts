import { type RecordingOwner, sameVaultOwner } from '#shared/recording-domain/storage/vault-owner'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient, VaultLocks } from '../../vault/vault-client'
import { MAX_KEPT_BACKUPS } from '../limits'
import { deleteRecordingBackupFiles, inspectRecordingBackup, type RecordingBackup } from './backup-audio'
import { isFinished } from './discover-recordings'
import { readStoredManifest } from './manifest-file'

async function isPcmGone(vault: RecordingVaultClient, recordingId: string): Promise<boolean> {
  const pcm = await vault.statPcm(recordingId)
  return pcm.ok && pcm.value === null
}

async function listReleasedRecordings(vault: RecordingVaultClient, owner: RecordingOwner) {
  const recordingIds = unwrapVaultResult(await vault.listRecordings(), 'Failed to list recordings for backup pruning')
  const capturing = await vault.locks.getActiveCapturingIds()
  const backups: RecordingBackup[] = []
  const idsWithoutBackup: string[] = []
  for (const recordingId of recordingIds) {
    if ((capturing.ok && capturing.value.has(recordingId)) || !(await isPcmGone(vault, recordingId))) continue
    const state = await inspectRecordingBackup(vault, recordingId, owner)
    if (state.kind === 'valid') backups.push(state.backup)
    if (state.kind === 'absent') idsWithoutBackup.push(recordingId)
  }
  return { backups, idsWithoutBackup }
}

/** Does nothing while anybody uses the recording. */
async function underLease(
  acquire: VaultLocks['acquireWriter'],
  recordingId: string,
  task: () => Promise<unknown>,
): Promise<void> {
  const lease = await acquire(recordingId)
  if (!lease.ok) return
  await task().finally(lease.value.release)
}

/**
 * Deletes all but the owner's newest backups. One that is being played stays until the next time. Finished recordings
 * without a backup go altogether, since their manifests would be read at every start.
 */
export async function pruneRecordingBackups(vault: RecordingVaultClient, owner: RecordingOwner): Promise<void> {
  const { acquireBackupExclusive, acquireWriter } = vault.locks
  const { backups, idsWithoutBackup } = await listReleasedRecordings(vault, owner)
  const newestFirst = backups.sort((a, b) => b.completedAt - a.completedAt)
  for (const { recordingId } of newestFirst.slice(MAX_KEPT_BACKUPS)) {
    await underLease(acquireBackupExclusive, recordingId, () => deleteRecordingBackupFiles(vault, recordingId))
  }
  for (const recordingId of idsWithoutBackup) {
    await underLease(acquireWriter, recordingId, async () => {
      const stored = await readStoredManifest(vault, recordingId)
      const isOwnFinished =
        stored.kind === 'found' && sameVaultOwner(stored.record.owner, owner) && isFinished(stored.record)
      if (isOwnFinished && (await isPcmGone(vault, recordingId))) await vault.removeRecording(recordingId)
    })
  }
}
