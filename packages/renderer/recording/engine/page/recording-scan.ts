import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import type { LocalCustodyCoordinator } from '../custody/coordinator'
import type { RecordingFaultReporter } from '../faults/fault-reporter'
import { reportReconstructedManifests, reportUnreadableDirectories } from '../faults/storage-warnings'
import { isStoreInUse, RecordingStoreUnavailableError } from '../store/store-errors'
import type { LocalRecordingStore } from '../store/vault-recording-store'

export interface ScanOptions {
  readonly coordinator: Pick<LocalCustodyCoordinator, 'restoreLocalRecording'>
  readonly store: Pick<LocalRecordingStore, 'discover'>
  readonly reporter: RecordingFaultReporter
  isSignedIn(owner: RecordingOwner): boolean
}

/** A recording that the scan could not take custody of. Those that are gone, or finished and held elsewhere, do not count. */
export interface Unrestored {
  readonly recordingId: string
  /** "in-use": another window holds it and may be recording. */
  readonly reason: 'in-use' | 'failed'
  readonly error?: unknown
}

/** Finds the owner's recordings on disk and restores them all. One that fails does not keep the others away. */
export async function scanRecordings(options: ScanOptions, owner: RecordingOwner): Promise<Unrestored[]> {
  const { coordinator, store, reporter, isSignedIn } = options
  const { recordings, unreadableDirectories, inUseDirectories, reconstructedDirectories } = await store.discover(owner)
  reportUnreadableDirectories(reporter, owner, unreadableDirectories)
  reportReconstructedManifests(reporter, owner, reconstructedDirectories)

  async function restore(recordingId: string, isSealed: boolean | 'unknown'): Promise<Unrestored[]> {
    if (!isSignedIn(owner)) return []
    try {
      const isRestored = (await coordinator.restoreLocalRecording(recordingId, owner)) !== null
      return isRestored || isSealed !== 'unknown' ? [] : [{ recordingId, reason: 'in-use' }]
    } catch (error) {
      if (!isStoreInUse(error)) return [{ recordingId, reason: 'failed', error }]
      return isSealed === true ? [] : [{ recordingId, reason: 'in-use' }]
    }
  }

  const restores = recordings.map((record) => restore(record.recordingId, record.sealedAt !== null))
  const unrestored = (await Promise.all(restores)).flat()
  if (unrestored.every(({ reason }) => reason !== 'failed')) {
    for (const recordingId of inUseDirectories) unrestored.push(...(await restore(recordingId, 'unknown')))
  }
  return unrestored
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

/** Throws when any recording could not be restored, or is being recorded in another window. */
export function throwIfBlocked(unrestored: readonly Unrestored[]): void {
  const failed = unrestored.find(({ reason }) => reason === 'failed')
  if (failed) throw failed.error
  if (unrestored.length > 0) throw new RecordingStoreUnavailableError('in-use')
}
