/*
 * Finds out cheaply whether an owner may have recordings on disk, and only then runs the full scan
 * that takes custody of them. The index is asked first, then the obligations document, then the
 * mere existence of recording directories. Failures of single recordings and of the whole attempt
 * go to the reporter.
 */
import { getOwnerObligations } from '#shared/recording-domain/storage/obligation-document'
import { type RecordingOwner, vaultOwnerKey } from '#shared/recording-domain/storage/vault-owner'
import type { VaultProbe } from '#shared/recording-domain/storage/vault-probe'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import type { RecordingObligationIndex } from '../obligations/obligation-index'
import { reportRestoreFailures, type ScanOptions, scanRecordings } from './recording-scan'

export interface ContextRestoreOptions extends ScanOptions {
  readonly index: Pick<RecordingObligationIndex, 'hasKnownCustody'>
  readonly probe: VaultProbe
}

/** Whether the owner may have recordings on disk, found out without opening any of them. */
export async function probeRecordingCustody(owner: RecordingOwner, probe: VaultProbe): Promise<boolean> {
  const read = await probe.obligations.read()
  if (!read.ok && read.code === 'storage-unavailable') return false
  // A corrupted document proves nothing about the owner, so it becomes null and the directories
  // decide below.
  const document =
    !read.ok && read.code === 'corrupted' ? null : unwrapVaultResult(read, 'Recording obligations probe failed')
  const ownerKey = vaultOwnerKey(owner)
  // A partial owner's list may lack entries and is skipped. A complete but empty list is still
  // truthy, so it answers false on the next line without a look at the directories.
  const entries = document && !document.partialOwners?.includes(ownerKey) && getOwnerObligations(document, ownerKey)
  if (entries) return Object.keys(entries).length > 0

  // This question names no owner, so another account's directories also give true. The cost is a
  // scan that finds nothing for this owner.
  const listed = await probe.peek.hasRecordingDirectories()
  if (!listed.ok && listed.code === 'storage-unavailable') return false
  return unwrapVaultResult(listed, 'Recording storage directory probe failed')
}

/** Takes custody of the signed-in owner's recordings, so that their work goes on unseen. It never rejects. */
export async function restoreRecordingContext(options: ContextRestoreOptions, owner: RecordingOwner): Promise<void> {
  const { index, probe, reporter } = options
  try {
    if (!index.hasKnownCustody(owner) && !(await probeRecordingCustody(owner, probe))) return
    reportRestoreFailures(options, owner, await scanRecordings(options, owner))
  } catch (error) {
    const origin = reporter.captureOrigin({}, owner)
    reporter.report(error, { origin, scope: 'local:context-discovery', fingerprint: ['storage', 'context-discovery'] })
  }
}
