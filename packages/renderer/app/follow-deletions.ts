import { latestPermanentDeletion, type PermanentDeletion } from '#renderer/data/notes/permanent-deletions'
import { noteDeletions } from '#renderer/data/sync/received-changes'
import { lockNameOf } from '#renderer/foundation/recording-storage/named-lock'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'

/** Every window hears of a deletion, and two that discard the same recording would get in each other's way. */
async function forgetRecordings(deletion: PermanentDeletion): Promise<void> {
  try {
    const { forgetDeletedRecordings } = await import('#renderer/recording/recovery/forget-deleted-recordings')
    await navigator.locks?.request(lockNameOf('forget-deleted'), () => forgetDeletedRecordings(deletion))
  } catch (error) {
    reportRendererError(error, 'recording', { scope: 'forget-deleted' })
  }
}

/**
 * Takes off this machine what it still keeps of deleted notes: recordings, and unsent questions. The code for that loads
 * when something is deleted.
 */
export function followPermanentDeletions(): void {
  latestPermanentDeletion.subscribe(() => {
    const deletion = latestPermanentDeletion.get()
    if (deletion === null) return
    // The backend then names each note. One that is merely gone may be newer than the copy of the data it went back to.
    if (deletion.kind !== 'trash') void forgetRecordings(deletion)
    import('#renderer/chat/composer/discard-with-notes')
      .then(({ discardWithNotes }) => discardWithNotes(deletion))
      .catch((error: unknown) => reportRendererError(error, 'ai', { scope: 'discard-with-notes' }))
  })
  noteDeletions.add((noteIds) => void forgetRecordings({ kind: 'notes', noteIds, isElsewhere: true }))
}
