import { isRecordingSettled } from '#shared/recording-domain/publication/byte-releases'
import { type RecordingOwner, vaultOwnerKey } from '#shared/recording-domain/storage/vault-owner'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { getRecordingFaultReporter } from '../engine/faults/fault-reporter'
import type { RecordingObligationIndex } from '../engine/obligations/obligation-index'
import type { PageVaultContext } from '../engine/page-vault'
import { deleteRecordingBackupFiles, inspectRecordingBackup } from '../engine/store/backup-audio'
import { recordingsChanged } from '../engine/store/recordings-changed'
import { type IsCurrent, requireCurrent } from './entry-media'
import { reinspectEntry } from './inspect-directory'
import type { RecoveryEntry } from './recovery-entry'

type HeldRecording = Pick<LocalRecordingHandle, 'id' | 'abandon'> & {
  getSnapshot(): Pick<ReturnType<LocalRecordingHandle['getSnapshot']>, 'phase'>
}

export interface DiscardContext extends PageVaultContext {
  /** Those that this page's recording session holds. Asking does not create the session. */
  listHeldRecordings(owner: RecordingOwner): readonly HeldRecording[]
  readonly index: Pick<RecordingObligationIndex, 'syncAfterVaultCommit'>
}

/** Forgets what a removed recording still owed. A failure only leaves an entry that the next start clears. */
export async function clearRecoveryObligations(
  { probe, index }: Pick<DiscardContext, 'probe' | 'index'>,
  { owner, directory: recordingId }: Pick<RecoveryEntry, 'owner' | 'directory'>,
): Promise<void> {
  const update = { ownerKey: vaultOwnerKey(owner), recordingId, phase: 'after-write', desired: null } as const
  const updated = await probe.obligations.update(update)
  if (!updated.ok) {
    const data = { stage: 'update', code: updated.code }
    getRecordingFaultReporter()?.breadcrumb('recording.recovery.obligations-clear-failed', data)
  } else if (updated.value.document !== null) {
    const { document } = updated.value
    index.syncAfterVaultCommit({ owner, recordingId, document, entry: null, noteId: null, semanticChange: true })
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

/** Deletes everything that this machine keeps of a recording. The page that holds it does so itself. */
export async function discardWholeRecording(
  context: DiscardContext,
  { owner, directory }: Pick<RecoveryEntry, 'owner' | 'directory'>,
): Promise<void> {
  const held = context.listHeldRecordings(owner).find(({ id }) => id === directory)
  if (held) {
    await held.abandon()
  } else {
    const { mode } = unwrapVaultResult(
      await context.requestCrossWindowDiscard(directory),
      'Failed to discard recording across Desktop windows',
    )
    if (mode === 'direct') await clearRecoveryObligations(context, { owner, directory })
  }
  recordingsChanged.emit()
}

/** Deletes the entry's audio, and its texts too unless edits still have to reach the note. */
export async function discardRecoveryEntry(
  context: DiscardContext,
  entry: RecoveryEntry,
  isCurrent: IsCurrent,
): Promise<void> {
  requireCurrent(isCurrent)
  const { backup, manifest } = await reinspectEntry(context.vault, entry)
  if ((backup === null) !== (entry.backup === null)) throw new Error('Recording recovery evidence changed')
  requireCurrent(isCurrent)
  // This is refused while somebody plays or restores it.
  if (backup !== null) await discardBackup(context, entry, isCurrent)
  const hasUnsentEdits = backup !== null && manifest !== null && !isRecordingSettled(manifest)
  if (!hasUnsentEdits) await discardWholeRecording(context, entry)
}
