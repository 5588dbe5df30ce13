/*
 * Computes the next obligation document from the current one and a single update, without any file
 * access. An update is validated, a reconcile is also checked for staleness, and the change then
 * goes through the entry or the reconcile path; both store owners through the same replace
 * function, which detects when nothing changed. Only a real change receives a new revision, so
 * callers can skip the write otherwise. Inputs are copied rather than modified, and the one piece
 * of shared state is the last epoch handed out in this process.
 */
import { isCount } from './bytes'
import {
  buildObligationDocument,
  cleanObligationEntry,
  cleanOwnerObligations,
  emptyLocalCustodyObligationDocument,
  getOwnerObligations,
  hasValidObligationKeys,
  isValidOwnerKey,
  type LocalCustodyObligationDocument,
  type ObligationEntry,
  type OwnerObligations,
} from './obligation-document'
import { isSafeRecordingId } from './vault-ids'

/**
 * "before-write" only raises flags and "after-write" sets them exactly. A crash around a manifest write therefore
 * leaves an obligation too many, never one too few.
 */
export const OBLIGATION_PHASES = ['before-write', 'after-write', 'clear-overlay'] as const

export interface ObligationEntryUpdate {
  readonly kind?: 'entry' | undefined
  readonly ownerKey: string
  readonly recordingId: string
  readonly phase: (typeof OBLIGATION_PHASES)[number]
  /**
   * Null removes the entry in "after-write" and adds no flag in "before-write". "clear-overlay"
   * does not read this field.
   */
  readonly desired: ObligationEntry | null
}

/** The result of a directory scan. The expectations are those read before the scan, or 0 without a document. */
export interface ObligationReconcileUpdate {
  readonly kind: 'reconcile'
  /**
   * Compared only when `expectedRevision` is above 0.
   */
  readonly expectedEpoch: number
  readonly expectedRevision: number
  /**
   * Must name at least one owner. Each named owner is replaced as a whole, and owners not named
   * keep their entries.
   */
  readonly owners: Readonly<Record<string, OwnerObligations>>
  /** Recordings that the scan could not read; their entries are kept. */
  readonly preservedRecordingIds?: string[] | undefined
}

export type LocalCustodyObligationUpdate = ObligationEntryUpdate | ObligationReconcileUpdate

export interface ObligationUpdateResult {
  /** The document changed and must be stored. */
  readonly applied: boolean
  /** A reconcile was refused because the document changed after the caller read it. */
  readonly stale: boolean
  /**
   * When nothing was applied, this is the document passed in, which may be null.
   */
  readonly document: LocalCustodyObligationDocument | null
}

/**
 * An intermediate result: the epoch and revision in `document` are still the old ones until the
 * update is stamped.
 */
interface DocumentChange {
  readonly document: LocalCustodyObligationDocument
  readonly changed: boolean
}

let lastEpoch = 0

/** Strictly increasing within a process, even if the clock steps back. */
export function nextObligationEpoch(): number {
  // If the last epoch was 1000 and the clock now reads 990, the result is 1001.
  lastEpoch = Math.max(Date.now(), lastEpoch + 1)
  return lastEpoch
}

/**
 * An update that fails here is ignored by the apply function and reported as neither applied nor
 * stale. For a reconcile only the keys of `owners` are checked; the entries are cleaned later.
 */
export function isValidLocalCustodyObligationUpdate(update: LocalCustodyObligationUpdate): boolean {
  if (update.kind !== 'reconcile') {
    const { ownerKey, recordingId, phase } = update
    return isValidOwnerKey(ownerKey) && isSafeRecordingId(recordingId) && OBLIGATION_PHASES.includes(phase)
  }
  const { expectedEpoch, expectedRevision, owners, preservedRecordingIds = [] } = update
  return (
    isCount(expectedEpoch) &&
    isCount(expectedRevision) &&
    hasValidObligationKeys(owners) &&
    Object.keys(owners).length > 0 &&
    preservedRecordingIds.every(isSafeRecordingId)
  )
}

/**
 * Two missing entries are equal, while a missing and a stored entry differ, because undefined is
 * not equal to false.
 */
function sameEntry(a: ObligationEntry | undefined, b: ObligationEntry | undefined): boolean {
  return a?.noteId === b?.noteId && a?.overlay === b?.overlay && a?.startup === b?.startup
}

/**
 * Key order does not matter: with equal counts, an id that is absent from `b` gives undefined and
 * fails the entry comparison.
 */
export function sameOwnerObligations(a: OwnerObligations, b: OwnerObligations): boolean {
  const ids = Object.keys(a)
  return ids.length === Object.keys(b).length && ids.every((id) => sameEntry(a[id], b[id]))
}

/**
 * Flags are combined with OR, so none can be lost. A desired note id wins, and null falls back to
 * the current one: { n1, overlay } with { null, startup } becomes n1 with both flags.
 */
export function mergeBeforeWriteObligation(
  current: ObligationEntry | undefined,
  desired: ObligationEntry | null,
): ObligationEntry | null {
  return cleanObligationEntry({
    noteId: desired?.noteId ?? current?.noteId ?? null,
    overlay: Boolean(current?.overlay || desired?.overlay),
    startup: Boolean(current?.startup || desired?.startup),
  })
}

function isPartial(document: LocalCustodyObligationDocument, ownerKey: string): boolean {
  return document.partialOwners?.includes(ownerKey) ?? false
}

export function replaceOwnerObligations(
  document: LocalCustodyObligationDocument,
  ownerKey: string,
  entries: OwnerObligations,
  completeness: 'complete' | 'partial' = 'complete',
): DocumentChange {
  if (!isValidOwnerKey(ownerKey)) return { document, changed: false }
  const cleaned = cleanOwnerObligations(entries)
  const existing = getOwnerObligations(document, ownerKey)
  const partial = completeness === 'partial'
  // A change of completeness alone counts as a change, so a complete scan that confirms the same
  // entries still lifts the partial mark.
  if (existing && isPartial(document, ownerKey) === partial && sameOwnerObligations(existing, cleaned)) {
    return { document, changed: false }
  }
  // The owner is taken out before it is added again, so it cannot appear twice.
  const partialOwners = (document.partialOwners ?? []).filter((key) => key !== ownerKey).concat(partial ? ownerKey : [])
  const owners = { ...document.owners, [ownerKey]: cleaned }
  return { document: buildObligationDocument({ ...document, owners, partialOwners }), changed: true }
}

export function upsertLocalCustodyObligation(
  document: LocalCustodyObligationDocument,
  ownerKey: string,
  recordingId: string,
  entry: ObligationEntry | null,
): DocumentChange {
  if (!isValidOwnerKey(ownerKey) || !isSafeRecordingId(recordingId)) return { document, changed: false }
  const existing = getOwnerObligations(document, ownerKey)
  const cleaned = cleanObligationEntry(entry)
  // Both sides are undefined when an absent entry is removed. Returning here keeps such a removal
  // from creating an owner.
  if (sameEntry(existing?.[recordingId], cleaned ?? undefined)) return { document, changed: false }

  const entries = { ...existing }
  if (cleaned === null) delete entries[recordingId]
  else entries[recordingId] = cleaned
  // A single entry says nothing about the other recordings of a new owner.
  const partial = existing === undefined || isPartial(document, ownerKey)
  // An empty partial owner holds no knowledge worth storing, so it is dropped, and rebuilding the
  // document also removes it from `partialOwners`. A complete owner stays with an empty record,
  // which states that it has no obligations.
  if (partial && Object.keys(entries).length === 0) {
    const owners = { ...document.owners }
    delete owners[ownerKey]
    return { document: buildObligationDocument({ ...document, owners }), changed: true }
  }
  return replaceOwnerObligations(document, ownerKey, entries, partial ? 'partial' : 'complete')
}

function applyEntry(document: LocalCustodyObligationDocument, update: ObligationEntryUpdate): DocumentChange {
  const { ownerKey, recordingId, phase, desired } = update
  const existing = getOwnerObligations(document, ownerKey)?.[recordingId]
  // The targets are not cleaned here. Clearing the overlay of an entry without start-up work
  // leaves both flags false, which the upsert turns into a removal.
  const targets = {
    'before-write': mergeBeforeWriteObligation(existing, desired),
    'after-write': desired,
    'clear-overlay': existing ? { ...existing, overlay: false } : null,
  }
  return upsertLocalCustodyObligation(document, ownerKey, recordingId, targets[phase])
}

function applyReconcile(current: LocalCustodyObligationDocument, update: ObligationReconcileUpdate): DocumentChange {
  const preservedIds = update.preservedRecordingIds ?? []
  // An unreadable recording that some owner already holds is accounted for. An unknown one could
  // belong to any scanned owner, so a single such id marks all of them partial.
  const isIndexed = (id: string) => Object.values(current.owners).some((entries) => id in entries)
  const completeness = preservedIds.every(isIndexed) ? 'complete' : 'partial'
  let document = current
  for (const [ownerKey, scanned] of Object.entries(update.owners)) {
    const entries = { ...cleanOwnerObligations(scanned) }
    // A scanned entry takes precedence over the held one, and an id is restored only under the
    // owner that held it.
    for (const id of preservedIds) {
      const held = getOwnerObligations(current, ownerKey)?.[id]
      if (held) entries[id] ??= held
    }
    document = replaceOwnerObligations(document, ownerKey, entries, completeness).document
  }
  // An unchanged owner returns the same object, so identity tells whether anything changed. A
  // document without a revision counts as changed even so, which gives it its first stamp.
  return { document, changed: document !== current || current.revision === undefined }
}

function isStale(current: LocalCustodyObligationDocument | null, update: ObligationReconcileUpdate): boolean {
  if ((current?.revision ?? 0) !== update.expectedRevision) return true
  // Revisions start again at 1 in a new document, so an equal number could belong to a different
  // one; the epoch tells them apart. At 0 there is nothing to compare.
  return update.expectedRevision > 0 && (current?.epoch ?? 0) !== update.expectedEpoch
}

export function applyLocalCustodyObligationUpdate(
  current: LocalCustodyObligationDocument | null,
  update: LocalCustodyObligationUpdate,
  allocateEpoch: () => number = nextObligationEpoch,
): ObligationUpdateResult {
  const unchanged = { applied: false, stale: false, document: current }
  if (!isValidLocalCustodyObligationUpdate(update)) return unchanged
  if (update.kind === 'reconcile' && isStale(current, update)) return { ...unchanged, stale: true }
  const base = current ?? emptyLocalCustodyObligationDocument()
  const { document, changed } = update.kind === 'reconcile' ? applyReconcile(base, update) : applyEntry(base, update)
  if (!changed) return unchanged
  // The epoch is kept once it is set. A new one is allocated only after a change is certain.
  const stamps = { epoch: base.epoch ?? allocateEpoch(), revision: (base.revision ?? 0) + 1 }
  return { applied: true, stale: false, document: buildObligationDocument({ ...document, ...stamps }) }
}
