import { z } from 'zod'
import { isJsonObject, parseJson } from './parse-json'
import { isSafeRecordingId, normalizeCustodyNoteId } from './vault-ids'

export const LOCAL_CUSTODY_OBLIGATION_VERSION = 1

/** What a local recording still needs. An entry with both flags false is never stored. */
export interface ObligationEntry {
  readonly noteId: string | null
  /** The note view must merge the recording's local content into the note. */
  readonly overlay: boolean
  /** The engine has work to resume at start-up. */
  readonly startup: boolean
}

/** By recording id. */
export type OwnerObligations = Readonly<Record<string, ObligationEntry>>

/** The index of all local recordings that still need something, so that nobody has to open every directory. */
export interface LocalCustodyObligationDocument {
  readonly version: 1
  /** By owner key. An owner without entries is known to have no obligations. */
  readonly owners: Readonly<Record<string, OwnerObligations>>
  /** Changes only when the file was lost and a new one begins. */
  readonly epoch?: number | undefined
  readonly revision?: number | undefined
  /** Owners whose entries may be incomplete. */
  readonly partialOwners?: readonly string[] | undefined
}

const FORBIDDEN_KEYS = ['__proto__', 'constructor', 'prototype']

const documentSchema = z.strictObject({
  version: z.literal(LOCAL_CUSTODY_OBLIGATION_VERSION),
  owners: z.record(
    z.string(),
    z.record(
      z.string(),
      z.strictObject({
        noteId: z
          .string()
          .regex(/^[a-z0-9]{1,64}$/)
          .nullable(),
        overlay: z.boolean(),
        startup: z.boolean(),
      }),
    ),
  ),
  epoch: z.int().positive().optional(),
  revision: z.int().positive().optional(),
  partialOwners: z.array(z.string()).optional(),
})

export function isValidOwnerKey(ownerKey: string): boolean {
  return ownerKey !== '' && !FORBIDDEN_KEYS.includes(ownerKey)
}

/** Checks the keys of both levels: owner keys, and recording ids below them. */
export function hasValidObligationKeys(owners: unknown): boolean {
  if (!isJsonObject(owners)) return false
  return Object.entries(owners).every(
    ([key, entries]) => isValidOwnerKey(key) && isJsonObject(entries) && Object.keys(entries).every(isSafeRecordingId),
  )
}

export function emptyLocalCustodyObligationDocument(): LocalCustodyObligationDocument {
  return { version: LOCAL_CUSTODY_OBLIGATION_VERSION, owners: {} }
}

export function getOwnerObligations(
  document: LocalCustodyObligationDocument,
  ownerKey: string,
): OwnerObligations | undefined {
  return Object.hasOwn(document.owners, ownerKey) ? document.owners[ownerKey] : undefined
}

/** The entry as it is stored, or null if it asks for nothing. */
export function cleanObligationEntry(entry: ObligationEntry | null): ObligationEntry | null {
  if (entry === null || !(entry.overlay || entry.startup)) return null
  return { noteId: normalizeCustodyNoteId(entry.noteId), overlay: entry.overlay, startup: entry.startup }
}

export function cleanOwnerObligations(entries: OwnerObligations): OwnerObligations {
  const cleaned: Record<string, ObligationEntry> = {}
  for (const [recordingId, entry] of Object.entries(entries)) {
    const cleanedEntry = cleanObligationEntry(entry)
    if (cleanedEntry !== null && isSafeRecordingId(recordingId)) cleaned[recordingId] = cleanedEntry
  }
  return cleaned
}

function cleanOwners(owners: LocalCustodyObligationDocument['owners']): LocalCustodyObligationDocument['owners'] {
  const validOwners = Object.entries(owners).filter(([ownerKey]) => isValidOwnerKey(ownerKey))
  return Object.fromEntries(validOwners.map(([ownerKey, entries]) => [ownerKey, cleanOwnerObligations(entries)]))
}

/** Puts the members in their stored order, with `partialOwners` sorted and reduced to owners that exist. */
export function buildObligationDocument(
  parts: Omit<LocalCustodyObligationDocument, 'version'>,
): LocalCustodyObligationDocument {
  const { owners, epoch, revision } = parts
  const partialOwners = [...new Set(parts.partialOwners)].filter((key) => Object.hasOwn(owners, key)).sort()
  return {
    version: LOCAL_CUSTODY_OBLIGATION_VERSION,
    owners,
    ...(epoch !== undefined && { epoch }),
    ...(revision !== undefined && { revision }),
    ...(partialOwners.length > 0 && { partialOwners }),
  }
}

/** All or nothing: returns null for any text outside the format. */
export function parseLocalCustodyObligationDocumentJson(text: string): LocalCustodyObligationDocument | null {
  const raw = parseJson(text)
  // The keys are checked first because the schema skips "__proto__" without complaint.
  if (!isJsonObject(raw) || !hasValidObligationKeys(raw.owners)) return null
  const parsed = documentSchema.safeParse(raw)
  if (!parsed.success) return null
  const { partialOwners = [], owners, ...stamps } = parsed.data
  if (new Set(partialOwners).size !== partialOwners.length) return null
  if (!partialOwners.every((ownerKey) => Object.hasOwn(owners, ownerKey))) return null
  return { ...stamps, owners: cleanOwners(owners), ...(partialOwners.length > 0 && { partialOwners }) }
}

export function serializeLocalCustodyObligationDocument(document: LocalCustodyObligationDocument): string {
  return JSON.stringify(buildObligationDocument({ ...document, owners: cleanOwners(document.owners) }))
}
