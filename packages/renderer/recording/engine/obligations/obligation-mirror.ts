import {
  emptyLocalCustodyObligationDocument,
  getOwnerObligations,
  type LocalCustodyObligationDocument,
  type OwnerObligations,
  parseLocalCustodyObligationDocumentJson,
  serializeLocalCustodyObligationDocument,
} from '#shared/recording-domain/storage/obligation-document'
import { replaceOwnerObligations } from '#shared/recording-domain/storage/obligation-update'

export type OwnerIndexInspection =
  | { readonly kind: 'verified' | 'partial'; readonly entries: OwnerObligations; readonly hasStartup: boolean }
  | { readonly kind: 'degraded'; readonly cachedEntries: OwnerObligations | null }
  | { readonly kind: 'needs-hydration' }

export interface MirrorStorage {
  read(): string | null
  /** Returns whether the text was stored. */
  write(text: string | null): boolean
}

export function hasStartupObligation(entries: OwnerObligations): boolean {
  return Object.values(entries).some(({ startup }) => startup)
}

/** Null unless the document is known to list all of the owner's obligations. */
export function completeEntriesOf(document: LocalCustodyObligationDocument, ownerKey: string): OwnerObligations | null {
  return document.partialOwners?.includes(ownerKey) ? null : (getOwnerObligations(document, ownerKey) ?? null)
}

/** A copy of the root document that all windows can read without waiting. */
export function createObligationMirror(storage: MirrorStorage) {
  /** Browser storage loses its last writes in a crash, so a copy proves nothing until this page has seen the root. */
  const confirmedOwners = new Set<string>()
  /** Takes over once the storage has refused a write. */
  let inMemory: LocalCustodyObligationDocument | null = null
  let version = 0

  const readStored = () => parseLocalCustodyObligationDocumentJson(storage.read() ?? '')

  return {
    version: () => version,

    inspect(ownerKey: string): OwnerIndexInspection {
      if (inMemory !== null) return { kind: 'degraded', cachedEntries: completeEntriesOf(inMemory, ownerKey) }
      const document = readStored()
      const entries = document && getOwnerObligations(document, ownerKey)
      if (!document || !entries) return { kind: 'needs-hydration' }
      const isVerified = confirmedOwners.has(ownerKey) && completeEntriesOf(document, ownerKey) !== null
      return { kind: isVerified ? 'verified' : 'partial', entries, hasStartup: hasStartupObligation(entries) }
    },

    /** Copies one owner from the root. Returns false when this write made the mirror degraded. */
    adopt(root: LocalCustodyObligationDocument, ownerKey: string): boolean {
      version += 1
      confirmedOwners.add(ownerKey)
      const { document } = replaceOwnerObligations(
        inMemory ?? readStored() ?? emptyLocalCustodyObligationDocument(),
        ownerKey,
        getOwnerObligations(root, ownerKey) ?? {},
        completeEntriesOf(root, ownerKey) === null ? 'partial' : 'complete',
      )
      if (inMemory !== null) inMemory = document
      else if (!storage.write(serializeLocalCustodyObligationDocument(document))) {
        // Other windows must not go on trusting the outdated copy.
        storage.write(null)
        inMemory = document
        return false
      }
      return true
    },

    /** Another window changed the owner's obligations. */
    invalidate(ownerKey: string, { distrust }: { readonly distrust: boolean }): void {
      version += 1
      if (distrust) confirmedOwners.delete(ownerKey)
      if (inMemory !== null) inMemory = emptyLocalCustodyObligationDocument()
    },
  }
}
