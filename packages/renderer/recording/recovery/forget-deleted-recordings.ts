import { isNoteDeleted } from '#renderer/data/notes/note-fetches'
import type { PermanentDeletion } from '#renderer/data/notes/permanent-deletions'
import { currentAccessToken } from '#renderer/foundation/session/session'
import { isRecordingSettled } from '#shared/recording-domain/publication/byte-releases'
import { isSameCloudId } from '#shared/recording-domain/publication/content-difference'
import type { RecordingTarget } from '#shared/recording-domain/storage/pcm-header'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import { inspectRecordingBackup } from '../engine/store/backup-audio'
import { type DiscardContext, discardWholeRecording } from './discard-entry'
import { readRecoveryManifestState } from './inspect-directory'
import { createPageRecoveryHost } from './page-recovery-host'

/** Where the recording was published; null while all of it, or what must be kept of it, exists only here. */
async function findPublishedTarget(
  { vault }: DiscardContext,
  recordingId: string,
  owner: RecordingOwner,
  mustBeSettled: boolean,
): Promise<RecordingTarget | null> {
  const stored = await readRecoveryManifestState(vault, recordingId, owner)
  if (stored.kind === 'valid') {
    const isKept = mustBeSettled && !isRecordingSettled(stored.manifest)
    return isKept ? null : (stored.manifest.publication?.receipt ?? null)
  }
  const state = await inspectRecordingBackup(vault, recordingId, owner)
  return 'backup' in state ? state.backup : null
}

async function isDeleted(deletion: PermanentDeletion, target: RecordingTarget, token: string): Promise<boolean> {
  if (deletion.kind !== 'memo') return isNoteDeleted(deletion, target.noteId, token)
  return isSameCloudId(deletion.noteId, target.noteId) && isSameCloudId(deletion.memoId, target.memoId)
}

/** Deletes the audio, captions and texts that this machine still keeps of recordings which were deleted for good. */
export async function forgetDeletedRecordings(
  deletion: PermanentDeletion,
  host = createPageRecoveryHost(),
): Promise<void> {
  const owner = host.owners.get()
  if (owner === null) return
  // For the next user, none of this one's notes would exist.
  const token = currentAccessToken()
  const recordingIds = unwrapVaultResult(await host.vault.listRecordings(), 'Failed to list recording directories')
  const mustBeSettled = deletion.kind === 'notes' && deletion.isElsewhere === true
  const failures: unknown[] = []
  for (const recordingId of recordingIds) {
    try {
      const target = await findPublishedTarget(host, recordingId, owner, mustBeSettled)
      if (target !== null && (await isDeleted(deletion, target, token)))
        await discardWholeRecording(host, { owner, directory: recordingId })
    } catch (error) {
      failures.push(error)
    }
  }
  if (failures.length > 0) throw failures[0]
}
