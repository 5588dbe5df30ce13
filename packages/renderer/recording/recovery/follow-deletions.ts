import { latestPermanentDeletion } from '#renderer/data/notes/permanent-deletions'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'

/** Takes the recordings of deleted notes off this machine. The code for that loads when something is deleted. */
export function followPermanentDeletions(): void {
  latestPermanentDeletion.subscribe(() => {
    const deletion = latestPermanentDeletion.get()
    if (deletion === null) return
    import('./forget-deleted-recordings')
      .then(({ forgetDeletedRecordings }) => forgetDeletedRecordings(deletion))
      .catch((error: unknown) => reportRendererError(error, 'recording', { scope: 'forget-deleted' }))
  })
}
