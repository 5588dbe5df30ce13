/*
 * Works out from a recording's stored manifest whether the recording still owes something. The
 * text is parsed and reduced to plain facts, and the facts alone then decide between an obligation
 * and null. Text that does not parse as a current manifest can still yield its owner and note by a
 * separate path.
 */
import { z } from 'zod'
import { parseRecordingManifestV1Json } from '../storage/manifest-custody-view'
import type { LocalCustodyObligationDocument, ObligationEntry } from '../storage/obligation-document'
import { parseJsonAs } from '../storage/parse-json'
import { deriveNoteIdFromRecordingId, isSafeRecordingId, normalizeCustodyNoteId } from '../storage/vault-ids'
import { extractRecordingOwnerFromJson, isStableUidOwner, vaultOwnerKey } from '../storage/vault-owner'

/** What decides whether a recording still owes something. */
export interface CustodyManifestFacts {
  readonly recordingId: string
  readonly noteId: string
  readonly sealedAt: number | null
  readonly hasSealedContent: boolean
  readonly contentRevision: number
  readonly hasValidPublication: boolean
  readonly hasSubmittedContent: boolean
  /**
   * Null without a confirmed publication; it then equals no revision, so the content counts as
   * unconfirmed.
   */
  readonly confirmedContentRevision: number | null
  readonly abandon: { readonly cleared: boolean; readonly status?: string | undefined } | null
  readonly audioRescueCount: number
  readonly contentAssetIds: readonly string[]
  readonly releases: readonly { readonly key: string; readonly state: 'authorized' | 'released' }[]
}

/** Null for a manifest that does not parse. */
export function readCustodyManifestFacts(
  text: string,
  recordingId: string,
): { readonly ownerKey: string; readonly fact: CustodyManifestFacts } | null {
  const parsed = parseRecordingManifestV1Json(text, recordingId)
  // This null means that nothing is known, unlike the null of deriveLocalCustodyObligation, which
  // means that nothing is owed.
  if (parsed.kind === 'corrupt') return null
  const { ownerKey, noteId, sealedAt, sealedContent, content, publication, abandon, audioRescueCount, releases } =
    parsed.manifest
  const fact = {
    recordingId,
    noteId,
    sealedAt,
    hasSealedContent: sealedContent !== null,
    contentRevision: content.revision,
    hasValidPublication: publication !== null,
    hasSubmittedContent: publication?.submittedContent != null,
    confirmedContentRevision: publication?.confirmedContent?.revision ?? null,
    abandon,
    audioRescueCount,
    contentAssetIds: content.assets.map(({ assetId }) => assetId),
    releases: releases.map(({ key, state }) => ({ key, state })),
  }
  return { ownerKey, fact }
}

function areAllBytesReleased({ contentAssetIds, releases }: CustodyManifestFacts): boolean {
  // With the assets a and b, the keys "audio", "asset:a" and "asset:b" must each have a release. A
  // single release that is only authorized holds up the whole recording, even under another key.
  // An empty list of releases passes the first check but fails the second, since "audio" is always
  // required.
  const required = ['audio', ...contentAssetIds.map((id) => `asset:${id}`)]
  return (
    releases.every(({ state }) => state === 'released') &&
    required.every((key) => releases.some((release) => release.key === key))
  )
}

/** Null for a recording that owes nothing. */
export function deriveLocalCustodyObligation(fact: CustodyManifestFacts): ObligationEntry | null {
  const { abandon } = fact
  const noteId = normalizeCustodyNoteId(fact.noteId)
  // Abandonment is judged first and alone: publication, seal and releases no longer count. The
  // debt ends once the abandonment is cleared and its status is not "pending"; a missing status
  // does not hold it up.
  if (abandon !== null) {
    return abandon.cleared && abandon.status !== 'pending' ? null : { noteId, overlay: false, startup: true }
  }
  // Content at revision 5 with revision 4 confirmed is not confirmed, and neither is content with
  // a submission still present.
  const isConfirmed =
    fact.hasValidPublication && !fact.hasSubmittedContent && fact.confirmedContentRevision === fact.contentRevision
  const isSettled =
    isConfirmed &&
    fact.sealedAt !== null &&
    fact.hasSealedContent &&
    fact.audioRescueCount === 0 &&
    areAllBytesReleased(fact)
  // The overlay is for unconfirmed content only. A confirmed recording whose audio is not yet
  // released still gets an entry, with overlay false.
  return isSettled ? null : { noteId, overlay: !isConfirmed, startup: true }
}

/**
 * Other keys are ignored, so records of differing layouts pass as long as they name a target note.
 */
const legacyTargetSchema = z.object({ target: z.object({ noteId: z.string().min(1) }) })

/** The owner and note named by a record of the older layout, or by a manifest that no longer parses. */
export function extractLegacyCustodyOwner(text: string, recordingId: string) {
  // An id that fails the check is not used to look for an owner, and the result is null.
  const owner = isSafeRecordingId(recordingId) ? extractRecordingOwnerFromJson(text, recordingId) : null
  if (owner === null || !isStableUidOwner(owner)) return null
  // Without a usable target in the text, the note id is derived from the recording id.
  const noteId = parseJsonAs(legacyTargetSchema, text)?.target.noteId ?? deriveNoteIdFromRecordingId(recordingId)
  return { ownerKey: vaultOwnerKey(owner), noteId: normalizeCustodyNoteId(noteId) }
}

/** Counts only: no accounts and no ids. */
export function summarizeObligationDocument(document: LocalCustodyObligationDocument | null) {
  // A null document counts as one without owners, so the counts are 0 and the other values null.
  const owners = Object.values(document?.owners ?? {})
  const entries = owners.flatMap((obligations) => Object.values(obligations))
  return {
    status: document === null ? 'empty' : 'ok',
    version: document?.version ?? null,
    epoch: document?.epoch ?? null,
    revision: document?.revision ?? null,
    ownerCount: owners.length,
    totalObligationCount: entries.length,
    startupCount: entries.filter(({ startup }) => startup).length,
    overlayCount: entries.filter(({ overlay }) => overlay).length,
    partialOwnerCount: document?.partialOwners?.length ?? 0,
  }
}
