/*
 * Finds out which recordings on this machine still owe edits to a note. `resolveNoteOverlayScope`
 * answers from memory, `hydrateIndex` asks the index to resolve the owner's entries, and
 * `discoverOverlay` reads the manifests of the ids that either of them produced. Failures come
 * back as outcomes, so the caller can tell a proven absence from a read worth repeating.
 */
import type { OwnerObligations } from '#shared/recording-domain/storage/obligation-document'
import { normalizeCustodyNoteId } from '#shared/recording-domain/storage/vault-ids'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import { isVaultError } from '#shared/recording-domain/storage/vault-result'
import type { RecordingObservation } from '../engine/custody/live-observation'
import type { RecordingObligationIndex } from '../engine/obligations/obligation-index'
import type { IndexOutcome, ScopeMode } from './obligation-state'
import type { ManifestReading } from './read-local-recording'

/** Where the overlay finds the recordings of this machine. */
export interface OverlayStorage {
  readonly index: Pick<
    RecordingObligationIndex,
    'inspectOwnerSync' | 'resolveOwnerObligations' | 'subscribe' | 'clearOverlayObligation' | 'getLiveWriterSource'
  >
  readManifest(recordingId: string, owner: RecordingOwner): Promise<ManifestReading>
  report(error: unknown): void
}

export interface OverlaySubject {
  readonly owner: RecordingOwner
  /** Normalized. */
  readonly noteId: string
}

export function overlayRecordingIds(entries: OwnerObligations, noteId: string): string[] {
  return Object.entries(entries).flatMap(([recordingId, entry]) =>
    entry.overlay && normalizeCustodyNoteId(entry.noteId) === noteId ? recordingId : [],
  )
}

/** Most notes are cleared here, from memory and without a read of the disk. */
export function resolveNoteOverlayScope({ index }: OverlayStorage, { owner, noteId }: OverlaySubject): ScopeMode {
  // Entries count even when the result is not verified, but their absence counts as `clear` only
  // when it is. Otherwise the index has to be hydrated first.
  const seen = index.inspectOwnerSync(owner)
  const recordingIds = 'entries' in seen ? overlayRecordingIds(seen.entries, noteId) : []
  if (recordingIds.length > 0) return { kind: 'discover', recordingIds }
  return seen.kind === 'verified' ? 'clear' : 'hydrate-index'
}

export async function hydrateIndex(
  { index, report }: OverlayStorage,
  { owner, noteId }: OverlaySubject,
): Promise<IndexOutcome> {
  try {
    const { status, entries } = await index.resolveOwnerObligations(owner)
    const recordingIds = overlayRecordingIds(entries, noteId)
    // A match wins over the status: one matching entry gives `overlay` even with
    // `transient-error`. The status matters only when no entry matches.
    if (recordingIds.length > 0) return { kind: 'overlay', recordingIds }
    return { kind: status === 'transient-error' ? status : 'clear' }
  } catch (error) {
    // Unavailable storage is treated as having no overlay and is not reported. Other errors are
    // reported and stay retryable.
    if (isVaultError(error) && error.code === 'storage-unavailable') return { kind: 'clear' }
    report(error)
    return { kind: 'transient-error' }
  }
}

export type Discovery =
  | { readonly kind: 'found'; readonly observations: readonly RecordingObservation[] }
  | { readonly kind: 'corrupt'; readonly recordingId: string }
  | { readonly kind: 'failed' | 'clear' }

/** Reads the manifests, and clears the obligations of recordings that are gone or beyond repair. */
export async function discoverOverlay(
  { index, readManifest, report }: OverlayStorage,
  { owner, noteId }: OverlaySubject,
  recordingIds: readonly string[],
): Promise<Discovery> {
  // The manifests are read one after another, and one bad reading does not stop the rest. A
  // recording of another owner or another note adds nothing to the result.
  const observations: RecordingObservation[] = []
  const corruptIds: string[] = []
  let hasFailed = false
  for (const recordingId of recordingIds) {
    const reading = await readManifest(recordingId, owner)
    if ('error' in reading) report(reading.error)
    if (reading.kind === 'observation' && reading.observation.noteId === noteId) observations.push(reading.observation)
    if (reading.kind === 'missing-directory') void index.clearOverlayObligation(owner, recordingId)
    if (reading.kind === 'corrupt') corruptIds.push(recordingId)
    hasFailed ||= reading.kind === 'transient-error'
  }
  // The machine clears the one that decides the outcome.
  const decisiveId = observations.length > 0 || hasFailed ? undefined : corruptIds.shift()
  // With corrupt recordings A and B and nothing else, A is taken out as the decisive one and B is
  // cleared here. If an observation was found or a read failed, there is no decisive one and both
  // are cleared here.
  for (const recordingId of corruptIds) void index.clearOverlayObligation(owner, recordingId)
  // The order ranks the outcomes: an observation outweighs a failed read of another recording, and
  // a failed read outweighs corruption, because `decisiveId` is then undefined.
  if (observations.length > 0) return { kind: 'found', observations }
  if (decisiveId !== undefined) return { kind: 'corrupt', recordingId: decisiveId }
  return { kind: hasFailed ? 'failed' : 'clear' }
}
