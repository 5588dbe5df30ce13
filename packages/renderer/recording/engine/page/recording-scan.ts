import { deriveNoteIdFromRecordingId, normalizeCustodyNoteId } from '#shared/recording-domain/storage/vault-ids'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import type { LocalCustodyCoordinator } from '../custody/coordinator'
import { noteIdOf } from '../custody/snapshot'
import type { RecordingFaultReporter } from '../faults/fault-reporter'
import { reportReconstructedManifests, reportUnreadableDirectories } from '../faults/storage-warnings'
import { isStoreInUse, RecordingStoreUnavailableError } from '../store/store-errors'
import type { LocalRecordingStore } from '../store/vault-recording-store'

export interface ScanOptions {
  readonly coordinator: Pick<LocalCustodyCoordinator, 'restoreLocalRecording'>
  readonly store: Pick<LocalRecordingStore, 'discover' | 'load'>
  readonly reporter: RecordingFaultReporter
  isSignedIn(owner: RecordingOwner): boolean
}

/** A recording that the scan could not take custody of. */
export interface Unrestored {
  readonly recordingId: string
  readonly noteId: string | null
  /** "in-use": another window holds it and may be recording. "skipped": it is gone, or finished and held elsewhere. */
  readonly reason: 'in-use' | 'failed' | 'skipped'
  readonly error?: unknown
}

export interface RecordingScan {
  readonly owner: RecordingOwner
  readonly unrestored: readonly Unrestored[]
  readonly unreadableDirectories: readonly string[]
}

export type DiscoveryStatus = 'complete' | 'partial'

/** Finds the owner's recordings on disk and restores them all. One that fails does not keep the others away. */
export async function scanRecordings(options: ScanOptions, owner: RecordingOwner): Promise<RecordingScan> {
  const { coordinator, store, reporter, isSignedIn } = options
  const { recordings, unreadableDirectories, inUseDirectories, reconstructedDirectories } = await store.discover(owner)
  reportUnreadableDirectories(reporter, owner, unreadableDirectories)
  reportReconstructedManifests(reporter, owner, reconstructedDirectories)

  async function restore(recordingId: string, noteId: string, isSealed: boolean | 'unknown'): Promise<Unrestored[]> {
    const subject = { recordingId, noteId: normalizeCustodyNoteId(noteId || deriveNoteIdFromRecordingId(recordingId)) }
    if (!isSignedIn(owner)) return [{ ...subject, reason: 'skipped' }]
    try {
      if (await coordinator.restoreLocalRecording(recordingId, owner)) return []
      return [{ ...subject, reason: isSealed === 'unknown' ? 'in-use' : 'skipped' }]
    } catch (error) {
      if (!isStoreInUse(error)) return [{ ...subject, reason: 'failed', error }]
      return [{ ...subject, reason: isSealed === true ? 'skipped' : 'in-use' }]
    }
  }

  const restores = recordings.map((record) => restore(record.recordingId, noteIdOf(record), record.sealedAt !== null))
  const unrestored = (await Promise.all(restores)).flat()
  if (unrestored.every(({ reason }) => reason !== 'failed')) {
    for (const recordingId of inUseDirectories) unrestored.push(...(await restore(recordingId, '', 'unknown')))
  }
  return { owner, unrestored, unreadableDirectories }
}

export function reportRestoreFailures(
  { reporter }: ScanOptions,
  owner: RecordingOwner,
  unrestored: readonly Unrestored[],
): void {
  for (const { recordingId, error } of unrestored.filter(({ reason }) => reason === 'failed')) {
    const origin = reporter.captureOrigin({ recordingId }, owner)
    reporter.report(error, { origin, scope: 'local:context-restore', fingerprint: ['storage', 'context-restore'] })
  }
}

function throwIfBlocked(unrestored: readonly Unrestored[]): void {
  const failed = unrestored.find(({ reason }) => reason === 'failed')
  if (failed) throw failed.error
  if (unrestored.some(({ reason }) => reason === 'in-use')) throw new RecordingStoreUnavailableError('in-use')
}

/** Throws when any recording could not be restored, or is being recorded in another window. */
export function judgeScan({ unrestored, unreadableDirectories }: RecordingScan): DiscoveryStatus {
  throwIfBlocked(unrestored)
  return unrestored.length === 0 && unreadableDirectories.length === 0 ? 'complete' : 'partial'
}

/** The same for one note. Other notes' failures are only reported. */
export async function judgeScanForNote(
  options: ScanOptions,
  scan: RecordingScan,
  noteId: string,
): Promise<DiscoveryStatus> {
  const { coordinator, store, isSignedIn } = options
  if (!isSignedIn(scan.owner)) return 'partial'
  const wanted = normalizeCustodyNoteId(noteId)
  const own = scan.unrestored.filter((entry) => entry.noteId === null || entry.noteId === wanted)
  reportRestoreFailures(
    options,
    scan.owner,
    scan.unrestored.filter((entry) => !own.includes(entry)),
  )
  throwIfBlocked(own)
  if (own.length > 0) return 'partial'

  const recordingId = scan.unreadableDirectories.find((id) => deriveNoteIdFromRecordingId(id) === wanted)
  try {
    if (recordingId === undefined || (await store.load(recordingId, scan.owner)) === null) return 'complete'
    return (await coordinator.restoreLocalRecording(recordingId, scan.owner)) ? 'complete' : 'partial'
  } catch (error) {
    if (error instanceof RecordingStoreUnavailableError) throw error
    return error instanceof SyntaxError ? 'complete' : 'partial'
  }
}
