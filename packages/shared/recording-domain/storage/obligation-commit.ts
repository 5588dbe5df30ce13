import { parseRecordingManifestV1Json } from './manifest-custody-view'
import { parseLocalCustodyObligationDocumentJson, serializeLocalCustodyObligationDocument } from './obligation-document'
import {
  applyLocalCustodyObligationUpdate,
  type LocalCustodyObligationUpdate,
  type ObligationUpdateResult,
} from './obligation-update'
import { type VaultResult, vaultOk } from './vault-result'

export interface ObligationFiles {
  readDocument(): Promise<VaultResult<string | null>>
  writeDocument(text: string): Promise<VaultResult>
  readManifest(recordingId: string): Promise<VaultResult<string | null>>
}

/** The recording whose overlay an update wants to clear, if any. */
export function overlayToClear(update: LocalCustodyObligationUpdate): string | null {
  return update.kind !== 'reconcile' && update.phase === 'clear-overlay' ? update.recordingId : null
}

/** Reads, applies and stores one update. The caller keeps two commits from overlapping. */
export async function commitObligationUpdate(
  files: ObligationFiles,
  update: LocalCustodyObligationUpdate,
): Promise<VaultResult<ObligationUpdateResult>> {
  const stored = await files.readDocument()
  if (!stored.ok && stored.code !== 'corrupted') return stored
  // An unreadable document counts as none: it is only an index, and the next scan fills it again.
  const current = stored.ok && stored.value !== null ? parseLocalCustodyObligationDocumentJson(stored.value) : null

  const recordingId = overlayToClear(update)
  if (recordingId !== null) {
    const manifest = await files.readManifest(recordingId)
    if (!manifest.ok && manifest.code !== 'corrupted' && manifest.code !== 'not-found') return manifest
    const text = manifest.ok ? manifest.value : null
    const keepsOverlay = text !== null && parseRecordingManifestV1Json(text, recordingId).kind === 'ok'
    if (keepsOverlay) return vaultOk({ applied: false, stale: false, document: current })
  }

  const result = applyLocalCustodyObligationUpdate(current, update)
  if (!result.applied || result.document === null) return vaultOk(result)
  const written = await files.writeDocument(serializeLocalCustodyObligationDocument(result.document))
  return written.ok ? vaultOk(result) : written
}
