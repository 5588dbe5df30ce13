import { recordingTitle } from '#renderer/messages/recording-status'
import { titleToFileName } from '#shared/files/safe-file-name'
import type { ExportOutcome } from '#shared/ipc/recording-vault'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import type { PlaybackMedia, RecordingVaultClient } from '../vault/vault-client'
import { reinspectEntry } from './inspect-directory'
import type { RecoveryEntry } from './recovery-entry'
import { recoveryEntryName } from './recovery-texts'

export type IsCurrent = () => boolean

export type RecoveryPlayback = Omit<PlaybackMedia, 'token'>

export function requireCurrent(isCurrent: IsCurrent): void {
  if (!isCurrent()) throw new Error('Recording recovery owner changed')
}

function toMediaRequest({ directory: recordingId, owner, backup, byteLength }: RecoveryEntry) {
  if (backup !== null) return { recordingId, owner, kind: 'm4a' } as const
  return { recordingId, owner, kind: 'pcm-as-wav', pinnedPayloadBytes: byteLength } as const
}

/** The lease keeps the audio in place until the playback is released. */
export async function openRecoveryPlayback(
  vault: RecordingVaultClient,
  entry: RecoveryEntry,
  isCurrent: IsCurrent,
): Promise<RecoveryPlayback> {
  requireCurrent(isCurrent)
  const lease = unwrapVaultResult(
    await vault.locks.acquireBackupReader(entry.directory),
    'Failed to acquire recording playback reader lease',
  )
  try {
    const request = toMediaRequest(await reinspectEntry(vault, entry))
    const media = unwrapVaultResult(await vault.openPlaybackMedia(request), 'Failed to open recording playback media')
    if (!isCurrent()) {
      await media.release()
      requireCurrent(isCurrent)
    }
    let releasing: Promise<void> | undefined
    return {
      ...media,
      release() {
        releasing ??= media.release().finally(lease.release)
        return releasing
      },
    }
  } catch (error) {
    await lease.release()
    throw error
  }
}

export async function exportRecoveryAudio(
  vault: RecordingVaultClient,
  entry: RecoveryEntry,
  isCurrent: IsCurrent,
  signal?: AbortSignal,
): Promise<ExportOutcome> {
  requireCurrent(isCurrent)
  const lease = unwrapVaultResult(
    await vault.locks.acquireBackupReader(entry.directory),
    'Failed to acquire recording export reader lease',
  )
  try {
    const fresh = await reinspectEntry(vault, entry)
    const name = titleToFileName(recoveryEntryName(fresh), recordingTitle())
    const suggestedFileName = `${name}.${fresh.backup === null ? 'wav' : 'm4a'}`
    return unwrapVaultResult(
      await vault.exportAudioToDisk({ ...toMediaRequest(fresh), suggestedFileName, signal }),
      'Failed to export recording audio',
    )
  } finally {
    await lease.release()
  }
}
