import { formatChatTime } from '#renderer/chat/messages/format-chat-time'
import { boardsToday, boardsYesterday } from '#renderer/messages/boards'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { clearDayLabel, dayBucketOf, mediumDateTime, timeLabel } from '#renderer/messages/date-texts'
import { recordingDiscardDetail, recordingDiscardNoteStays, recordingStorageFull } from '#renderer/messages/recording'
import { recordingPlaybackFailed } from '#renderer/messages/recording-finish'
import * as m from '#renderer/messages/recording-recovery'
import type { RecoveryEntry } from './recovery-entry'
import type { RecoveryAction, RecoveryError, RecoveryObstacle } from './recovery-snapshot'

const titleOf = ({ manifest }: RecoveryEntry) => manifest?.content.title.trim() ?? ''

/** The title, or else the time at which the recording began. */
export function recoveryEntryName(entry: RecoveryEntry): string {
  return titleOf(entry) || mediumDateTime(entry.createdAt, getCurrentLocale())
}

function dayOf(atMs: number): string {
  const bucket = dayBucketOf(atMs, Date.now())
  if (bucket === 'older') return clearDayLabel(atMs, getCurrentLocale())
  return bucket === 'today' ? boardsToday() : boardsYesterday()
}

/** Without a title, the day is the heading and the time of day stands below it. */
export function describeEntry(entry: RecoveryEntry): { heading: string; time: string } {
  const title = titleOf(entry)
  if (title !== '') return { heading: title, time: formatChatTime(new Date(entry.createdAt).toISOString()) }
  return { heading: dayOf(entry.createdAt), time: timeLabel(entry.createdAt, getCurrentLocale()) }
}

const FAILED: Readonly<Record<RecoveryAction | 'scan', () => string>> = {
  scan: m.recoveryScanFailed,
  preview: recordingPlaybackFailed,
  open: m.recoveryOpenFailed,
  restore: m.recoveryRestoreFailed,
  export: m.recoveryExportFailed,
  discard: m.recoveryDiscardFailed,
}

const OBSTACLES: Readonly<Record<RecoveryObstacle, () => string>> = {
  'in-use': m.recoveryInUse,
  'storage-full': recordingStorageFull,
}

/** What has failed, and the reason where it helps. */
export function describeFailure({ action, message, obstacle }: RecoveryError): { text: string; reason: string | null } {
  return { text: FAILED[action](), reason: obstacle ? OBSTACLES[obstacle]() : message }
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
