import { latestPermanentDeletion } from '#renderer/data/notes/permanent-deletions'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'

/** Takes what this machine still keeps of deleted notes off it: recordings, and unsent questions. The code for that loads when something is deleted. */
export function followPermanentDeletions(): void {
  latestPermanentDeletion.subscribe(() => {
    const deletion = latestPermanentDeletion.get()
    if (deletion === null) return
    import('./forget-deleted-recordings')
      .then(({ forgetDeletedRecordings }) => forgetDeletedRecordings(deletion))
      .catch((error: unknown) => reportRendererError(error, 'recording', { scope: 'forget-deleted' }))
    import('#renderer/chat/composer/discard-with-notes')
      .then(({ discardWithNotes }) => discardWithNotes())
      .catch((error: unknown) => reportRendererError(error, 'unknown', { scope: 'discard-with-notes' }))
  })
}
