import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient } from '../../vault/vault-client'
import { MAX_KEPT_BACKUPS } from '../limits'
import { deleteRecordingBackupFiles, inspectRecordingBackup, type RecordingBackup } from './backup-audio'

async function isPcmGone(vault: RecordingVaultClient, recordingId: string): Promise<boolean> {
  const pcm = await vault.statPcm(recordingId)
  return pcm.ok && pcm.value === null
}

async function listReleasedBackups(vault: RecordingVaultClient, owner: RecordingOwner): Promise<RecordingBackup[]> {
  const recordingIds = unwrapVaultResult(await vault.listRecordings(), 'Failed to list recordings for backup pruning')
  const capturing = await vault.locks.getActiveCapturingIds()
  const backups: RecordingBackup[] = []
  for (const recordingId of recordingIds) {
    if ((capturing.ok && capturing.value.has(recordingId)) || !(await isPcmGone(vault, recordingId))) continue
    const state = await inspectRecordingBackup(vault, recordingId, owner)
    if (state.kind === 'valid') backups.push(state.backup)
  }
  return backups
}

/** Deletes all but the owner's newest backups. One that is being played stays until the next time. */
export async function pruneRecordingBackups(vault: RecordingVaultClient, owner: RecordingOwner): Promise<void> {
  const newestFirst = (await listReleasedBackups(vault, owner)).sort((a, b) => b.completedAt - a.completedAt)
  for (const { recordingId } of newestFirst.slice(MAX_KEPT_BACKUPS)) {
    const lease = await vault.locks.acquireBackupExclusive(recordingId)
    if (!lease.ok) continue
    try {
      if (await isPcmGone(vault, recordingId)) await deleteRecordingBackupFiles(vault, recordingId)
    } finally {
      await lease.value.release()
    }
  }
}
