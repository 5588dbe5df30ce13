import { latestPermanentDeletion } from '#renderer/data/notes/permanent-deletions'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'

/**
 * Takes off this machine what it still keeps of deleted notes: recordings, and unsent questions. The code for that loads
 * when something is deleted.
 */
export function followPermanentDeletions(): void {
  latestPermanentDeletion.subscribe(() => {
    const deletion = latestPermanentDeletion.get()
    if (deletion === null) return
    import('#renderer/recording/recovery/forget-deleted-recordings')
      .then(({ forgetDeletedRecordings }) => forgetDeletedRecordings(deletion))
      .catch((error: unknown) => reportRendererError(error, 'recording', { scope: 'forget-deleted' }))
    import('#renderer/chat/composer/discard-with-notes')
      .then(({ discardWithNotes }) => discardWithNotes(deletion))
      .catch((error: unknown) => reportRendererError(error, 'ai', { scope: 'discard-with-notes' }))
  })
}
