import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import type { PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import type { RecordingBackup } from '../engine/store/backup-audio'

/** Audio on this machine that can be played, exported, discarded or made into a note. */
export interface RecoveryEntry {
  /** The recording's id, which is also the name of its directory. */
  readonly directory: string
  readonly owner: RecordingOwner
  readonly createdAt: number
  /** Null when neither the manifest nor the PCM file can say. */
  readonly channels: PcmChannels | null
  /** The size of the M4A file or of the PCM payload. */
  readonly byteLength: number
  readonly durationMs: number | null
  readonly manifest: RecordingManifestV1 | null
  /** Present when the audio is the copy that is kept after the recording has become a note. */
  readonly backup: RecordingBackup | null
}

/** Begins with the recording's id and a colon. An interrupted recording that becomes a backup is another entry. */
export function recoveryEntryKey({ directory, backup }: Pick<RecoveryEntry, 'directory' | 'backup'>): string {
  return `${directory}:${backup === null ? 'audio' : 'backup'}`
}
