import type { RecordingVaultClient } from '../vault/vault-client'
import { type IsCurrent, openRecoveryPlayback, type RecoveryPlayback } from './entry-media'
import type { RecoveryEntry } from './recovery-entry'

interface Preview {
  readonly recordingId: string
  playback?: RecoveryPlayback
}

/** Holds the one recording that is open for listening, and its lease. */
export function createRecoveryPreview(vault: RecordingVaultClient) {
  let current: Preview | null = null

  return {
    /** Returns the audio's URL, or null if the preview was closed before it had opened. */
    async open(entry: RecoveryEntry, isCurrent: IsCurrent): Promise<string | null> {
      const preview: Preview = { recordingId: entry.directory }
      current = preview
      const playback = await openRecoveryPlayback(vault, entry, isCurrent)
      if (current !== preview) {
        await playback.release()
        return null
      }
      preview.playback = playback
      return playback.url
    },
    isOf: (recordingId: string): boolean => current?.recordingId === recordingId,
    /** Never rejects: the vault frees a page's media and leases when the page goes away. */
    async close(): Promise<void> {
      const closing = current
      current = null
      await closing?.playback?.release().catch(() => {})
    },
  }
}
