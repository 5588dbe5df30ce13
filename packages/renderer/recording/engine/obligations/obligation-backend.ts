/*
 * Adapts a vault to the three operations that the obligation index needs. Root states that a scan
 * can make up for are returned as 'missing' or 'corrupt', while other failures become a thrown
 * VaultError that keeps the vault's code.
 */
import {
  type LocalCustodyObligationDocument,
  parseLocalCustodyObligationDocumentJson,
} from '#shared/recording-domain/storage/obligation-document'
import type {
  LocalCustodyObligationUpdate,
  ObligationUpdateResult,
} from '#shared/recording-domain/storage/obligation-update'
import type { ProbedVault } from '#shared/recording-domain/storage/vault-probe'
import { VaultError } from '#shared/recording-domain/storage/vault-result'
import { type DirectoryScan, type DirectoryScanOptions, scanDirectories } from './directory-scan'

type RootDocumentRead =
  | { readonly kind: 'found'; readonly document: LocalCustodyObligationDocument }
  | { readonly kind: 'missing' | 'corrupt' }

/** Where the root obligations document and the recordings are stored. */
export interface ObligationIndexBackend {
  readRootDocument(): Promise<RootDocumentRead>
  updateRootObligation(update: LocalCustodyObligationUpdate): Promise<ObligationUpdateResult>
  scanDirectories(): Promise<DirectoryScan>
}

export function createObligationBackend(
  vault: Required<ProbedVault>,
  options?: DirectoryScanOptions,
): ObligationIndexBackend {
  return {
    scanDirectories: () => scanDirectories(vault, options),

    async readRootDocument() {
      const stored = await vault.readRootMeta({ kind: 'obligations' })
      if (!stored.ok) {
        if (stored.code === 'corrupted') return { kind: 'corrupt' }
        if (stored.code === 'not-found') return { kind: 'missing' }
        // Throwing keeps a passing read failure apart from a missing root, which would make the
        // index rebuild from a scan.
        throw new VaultError(stored.code, `Failed to read Desktop obligation index: ${stored.code}`)
      }
      if (stored.value === null) return { kind: 'missing' }
      // Text that was read without trouble but does not parse is treated like a root the vault
      // itself calls corrupted.
      const document = parseLocalCustodyObligationDocumentJson(stored.value)
      return document === null ? { kind: 'corrupt' } : { kind: 'found', document }
    },

    async updateRootObligation(update) {
      const updated = await vault.updateObligation(update)
      // Success here means that the vault answered, not that it changed anything; the caller still
      // has to look at the result's applied flag.
      if (updated.ok) return updated.value
      throw new VaultError(updated.code, `Failed to update Desktop obligation index: ${updated.code}`)
    },
  }
}
