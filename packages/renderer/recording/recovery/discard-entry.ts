import { vaultOwnerKey } from '#shared/recording-domain/storage/vault-owner'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import { getRecordingFaultReporter } from '../engine/faults/fault-reporter'
import type { RecordingObligationIndex } from '../engine/obligations/obligation-index'
import type { PageVaultContext } from '../engine/page-vault'
import { deleteRecordingBackupFiles, inspectRecordingBackup } from '../engine/store/backup-audio'
import { recordingsChanged } from '../engine/store/recordings-changed'
import { type IsCurrent, requireCurrent } from './entry-media'
import { reinspectEntry } from './inspect-directory'
import type { RecoveryEntry } from './recovery-entry'

export interface DiscardContext extends PageVaultContext {
  readonly index: Pick<RecordingObligationIndex, 'syncAfterVaultCommit'>
}

/** Forgets what a removed recording still owed. A failure only leaves an entry that the next start clears. */
export async function clearRecoveryObligations(
  { probe, index }: Pick<DiscardContext, 'probe' | 'index'>,
  { owner, directory: recordingId }: RecoveryEntry,
): Promise<void> {
  const update = { ownerKey: vaultOwnerKey(owner), recordingId, phase: 'after-write', desired: null } as const
  const updated = await probe.obligations.update(update)
  if (!updated.ok) {
    const data = { stage: 'update', code: updated.code }
    getRecordingFaultReporter()?.breadcrumb('recording.recovery.obligations-clear-failed', data)
  } else if (updated.value.document !== null) {
    const { document } = updated.value
    index.syncAfterVaultCommit({ owner, recordingId, document, entry: null, noteId: '', semanticChange: true })
  }
}

async function discardBackup({ vault }: DiscardContext, entry: RecoveryEntry, isCurrent: IsCurrent): Promise<void> {
  const { directory, owner } = entry
  const lease = unwrapVaultResult(
    await vault.locks.acquireBackupExclusive(directory),
    'Failed to acquire exclusive backup lock for discarding backup',
  )
  try {
    const state = await inspectRecordingBackup(vault, directory, owner)
    if (state.kind !== 'valid' || !isCurrent()) throw new Error('Recording backup owner changed')
    await deleteRecordingBackupFiles(vault, directory)
  } finally {
    await lease.release()
  }
}

/** Deletes the entry's audio. A recording that another window holds is discarded by that window. */
export async function discardRecoveryEntry(
  context: DiscardContext,
  entry: RecoveryEntry,
  isCurrent: IsCurrent,
): Promise<void> {
  requireCurrent(isCurrent)
  if (entry.backup !== null) return discardBackup(context, entry, isCurrent)
  const fresh = await reinspectEntry(context.vault, entry)
  if (fresh.backup !== null) throw new Error('Recording recovery evidence changed')
  requireCurrent(isCurrent)
  const { mode } = unwrapVaultResult(
    await context.requestCrossWindowDiscard(entry.directory),
    'Failed to discard recording across Desktop windows',
  )
  // The window that held the recording has cleared its obligation itself.
  if (mode === 'direct') await clearRecoveryObligations(context, entry)
  recordingsChanged.emit()
}
