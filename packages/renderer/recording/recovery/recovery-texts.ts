import { toApiErrorCopy } from '#renderer/foundation/errors/api-error-copy'
import { boardsToday, boardsYesterday } from '#renderer/messages/boards'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { dayBucketOf, mediumDate, mediumDateTime, timeLabel } from '#renderer/messages/date-texts'
import { recordingDiscardDetail, recordingDiscardNoteStays, recordingStorageFull } from '#renderer/messages/recording'
import { recordingPlaybackFailed } from '#renderer/messages/recording-finish'
import * as m from '#renderer/messages/recording-recovery'
import { isVaultError } from '#shared/recording-domain/storage/vault-result'
import { isQuotaError } from '../engine/recording-failure'
import { isStoreInUse } from '../engine/store/store-errors'
import type { RecoveryEntry } from './recovery-entry'
import type { RecoveryAction, RecoverySnapshot } from './recovery-snapshot'

const titleOf = ({ manifest }: RecoveryEntry) => manifest?.content.title.trim() ?? ''

/** The title, or else the time at which the recording began. */
export function recoveryEntryName(entry: RecoveryEntry): string {
  return titleOf(entry) || mediumDateTime(entry.createdAt, getCurrentLocale())
}

function dayOf(atMs: number): string {
  const bucket = dayBucketOf(atMs, Date.now())
  if (bucket === 'older') return mediumDate(atMs, getCurrentLocale())
  return bucket === 'today' ? boardsToday() : boardsYesterday()
}

/** Without a title, the day is the heading and the time of day stands below it. */
export function describeEntry(entry: RecoveryEntry): { heading: string; time: string } {
  const title = titleOf(entry)
  if (title !== '') return { heading: title, time: mediumDateTime(entry.createdAt, getCurrentLocale()) }
  return { heading: dayOf(entry.createdAt), time: timeLabel(entry.createdAt, getCurrentLocale()) }
}

/** What the user can do something about; null when the action's own text says enough. */
export function explainFailure(error: unknown, action: RecoveryAction | 'scan'): string | null {
  const code = isVaultError(error) ? error.code : null
  if (code === 'storage-full' || isQuotaError(error)) return recordingStorageFull()
  if (code === 'lock-conflict' || isStoreInUse(error)) return m.recoveryInUse()
  return action === 'restore' ? (toApiErrorCopy(error, m.recoveryRestoreFailed)?.message ?? null) : null
}

const FAILED: Readonly<Record<RecoveryAction | 'scan', () => string>> = {
  scan: m.recoveryScanFailed,
  preview: recordingPlaybackFailed,
  open: m.recoveryOpenFailed,
  restore: m.recoveryRestoreFailed,
  export: m.recoveryExportFailed,
  discard: m.recoveryDiscardFailed,
}

export function describeFailure({ error }: RecoverySnapshot): string {
  return error?.message ?? FAILED[error?.action ?? 'scan']()
}

export function describeDeletion(entry: RecoveryEntry): { title: string; description: string } {
  const name = recoveryEntryName(entry)
  if (entry.backup !== null) {
    return { title: m.recoveryDeleteBackupTitle({ name }), description: m.recoveryDeleteBackupDetail() }
  }
  const mayHaveNote = Boolean(entry.manifest?.sealedAt)
  const description = [recordingDiscardDetail(), ...(mayHaveNote ? [recordingDiscardNoteStays()] : [])].join(' ')
  return { title: m.recoveryDiscardTitle({ name }), description }
}
