import {
  emptyLocalCustodyObligationDocument,
  type LocalCustodyObligationDocument,
  type OwnerObligations,
} from '#shared/recording-domain/storage/obligation-document'
import type { ObligationIndexBackend } from './obligation-backend'
import { completeEntriesOf } from './obligation-mirror'

export interface RebuiltOwner {
  readonly entries: OwnerObligations
  /** The root after the rebuild; null when the scan was incomplete, in which case nothing was written. */
  readonly document: LocalCustodyObligationDocument | null
}

/** Scans the directories for an owner that the root document does not list completely, and commits the result. */
export async function rebuildOwnerFromScan(
  backend: ObligationIndexBackend,
  root: LocalCustodyObligationDocument | null,
  ownerKey: string,
): Promise<RebuiltOwner> {
  const known = root ?? emptyLocalCustodyObligationDocument()
  const { owners, transientErrorIds } = await backend.scanDirectories()
  const entries = owners[ownerKey] ?? {}
  const isListed = (recordingId: string) => Object.values(known.owners).some((listed) => recordingId in listed)
  if (!transientErrorIds.every(isListed)) return { entries: { ...known.owners[ownerKey], ...entries }, document: null }

  const incompleteOwners = Object.entries(owners).filter(([key]) => completeEntriesOf(known, key) === null)
  const { stale, document } = await backend.updateRootObligation({
    kind: 'reconcile',
    expectedEpoch: known.epoch ?? 0,
    expectedRevision: known.revision ?? 0,
    owners: { ...Object.fromEntries(incompleteOwners), [ownerKey]: entries },
    preservedRecordingIds: transientErrorIds,
  })
  // A stale reconcile means that another writer was faster. Its entries count as well.
  return { entries: { ...(stale && entries), ...document?.owners[ownerKey] }, document }
}
