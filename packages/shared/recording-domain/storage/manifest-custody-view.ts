/*
 * Turns the text of a stored manifest into a checked, read-only view. The exported parser calls
 * readCustodyView, which checks the identity of the manifest first, then its members one by one,
 * then the publication, which depends on the members before it. The first failed check throws, and
 * the parser turns that into a corrupt result. The schemas drop members they don't name, so the
 * view holds only what is declared here.
 */
import { z } from 'zod'
import { isJsonObject, parseJson } from './parse-json'
import { deriveNoteIdFromRecordingId, isSafeRecordingId, normalizeCustodyNoteId } from './vault-ids'
import { type RecordingOwner, recordingOwnerSchema, vaultOwnerKey } from './vault-owner'

/**
 * Fits revisions, sizes and times alike: zero is allowed, while fractions, negatives and integers
 * beyond the safe range fail.
 */
const count = z.int().nonnegative()
const id = z.string().min(1)

export const manifestMemoSchema = z.object({
  memoId: id,
  title: z.string(),
  content: z.string(),
  createTime: count,
  updateTime: count,
  color: z.string().optional(),
})

export const manifestAssetSchema = z.object({
  assetId: id,
  name: z.string(),
  mimeType: z.string(),
  size: count,
  fileType: z.enum(['image', 'document']),
  target: z.discriminatedUnion('kind', [
    z.object({ kind: z.literal('attachment') }),
    z.object({ kind: z.literal('marker'), markerId: id }),
  ]),
})

/** Names stored bytes of a recording that can be released. */
export const byteRefSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('audio') }),
  z.object({ kind: z.literal('asset'), id }),
  z.object({ kind: z.literal('rescue'), id }),
])

export const assetFileSchema = z.object({ assetId: id, fileId: id })

const contentSchema = z.object({
  revision: count,
  title: z.string(),
  memos: z.array(manifestMemoSchema),
  assets: z.array(manifestAssetSchema),
})
const abandonSchema = z.object({
  cleared: z.boolean(),
  status: z.enum(['pending', 'abandoned', 'published']).optional(),
})
const releasesSchema = z.array(z.object({ ref: byteRefSchema, state: z.enum(['authorized', 'released']) }))
/**
 * Accepts any object and keeps all its members, so that they can be checked later with a more
 * fitting message.
 */
const objectSchema = z.record(z.string(), z.unknown())
/**
 * Takes only the revision from the descriptor's content; the title, memos and assets in it are not
 * checked.
 */
const descriptorSchema = z.object({ commitId: id, content: z.object({ revision: count }) })
const noteRefSchema = z.object({ noteId: id })

export type RecordingByteRef = z.output<typeof byteRefSchema>
export type CustodyContent = z.output<typeof contentSchema>

interface CustodyPublication {
  readonly receiptNoteId: string
  readonly confirmedContent: CustodyContent | null
  readonly submittedContent: CustodyContent | null
  /** The receipt's assets, then those uploaded later. */
  readonly remoteAssetFiles: readonly z.output<typeof assetFileSchema>[]
}

/**
 * A byte reference flattened together with its state, plus a string key for lookups.
 */
type CustodyRelease = RecordingByteRef & { readonly key: string; readonly state: 'authorized' | 'released' }

/** The members of a manifest that decide what a note shows of a recording and what is still owed for it. */
interface ManifestCustodyView {
  readonly recordingId: string
  readonly owner: RecordingOwner
  readonly ownerKey: string
  /** Normalized. */
  readonly noteId: string
  readonly sealedAt: number | null
  readonly content: CustodyContent
  readonly sealedContent: CustodyContent | null
  readonly abandon: z.output<typeof abandonSchema> | null
  readonly releases: readonly CustodyRelease[]
  readonly audioRescueCount: number
  readonly publication: CustodyPublication | null
}

export type ManifestParseResult =
  { readonly kind: 'ok'; readonly manifest: ManifestCustodyView } | { readonly kind: 'corrupt'; readonly error: Error }

/**
 * The kind prefix keeps an asset and a rescue with the same id apart: asset:a and rescue:a. Audio
 * needs no id, as there is one per recording.
 */
export function byteRefKey(ref: RecordingByteRef): string {
  return ref.kind === 'audio' ? 'audio' : `${ref.kind}:${ref.id}`
}

/**
 * Replaces the schema's own issues with one fixed message, which is what callers see.
 */
function read<Schema extends z.ZodType>(schema: Schema, value: unknown, message: string): z.output<Schema> {
  const parsed = schema.safeParse(value)
  if (!parsed.success) throw new SyntaxError(message)
  return parsed.data
}

/**
 * Expects members that have already been parsed, since it measures the publication against the
 * seal and the current revision.
 */
function parsePublication(
  value: unknown,
  manifest: Pick<ManifestCustodyView, 'recordingId' | 'sealedAt' | 'sealedContent' | 'content'>,
): CustodyPublication | null {
  // A missing publication is normal and means that nothing was published; only a present one can
  // be invalid.
  if (value === undefined || value === null) return null
  // A publication needs both the time of sealing and the sealed content.
  if (!isJsonObject(value) || manifest.sealedAt === null || manifest.sealedContent === null) {
    throw new SyntaxError('Manifest publication is invalid')
  }
  const partsSchema = z.object({ descriptor: objectSchema, receipt: objectSchema })
  const { descriptor, receipt } = read(partsSchema, value, 'Manifest publication descriptor/receipt invalid')

  const mismatch = 'Manifest publication receipt mismatch'
  const { commitId, content: finished } = read(descriptorSchema, descriptor, mismatch)
  const receiptNoteId = read(id, receipt.noteId, mismatch)
  // The receipt must answer this very descriptor: same commit and same revision. A receipt for
  // revision 3 does not fit a descriptor of revision 2, even with an equal commitId.
  const isForThisCommit = receipt.commitId === commitId && receipt.contentRevision === finished.revision
  if (!isForThisCommit || receipt.recordingId !== manifest.recordingId) throw new SyntaxError(mismatch)

  // Both ends of the range are inclusive, and the upper one is the manifest's current revision. A
  // missing or null content passes as null.
  const readContent = (name: string, minRevision: number) => {
    const inRange = ({ revision }: CustodyContent) => revision >= minRevision && revision <= manifest.content.revision
    return read(contentSchema.refine(inRange).nullish(), value[name], `Manifest ${name} is invalid`) ?? null
  }
  const confirmedContent = readContent('confirmedContent', finished.revision)
  // Submitted content may not be older than what was confirmed. With the descriptor at 2,
  // confirmed at 3 and the manifest at 4, submitted may be 3 or 4; without confirmed content, 2 is
  // allowed too.
  const submittedContent = readContent('submittedContent', (confirmedContent ?? finished).revision)
  // The receipt's files stay in front, and duplicates are kept. A missing list counts as empty,
  // but null is an error.
  const remoteAssetFiles = [receipt.assets, value.uploadedAssets].flatMap((files) =>
    read(z.array(assetFileSchema).default([]), files, 'Manifest publication asset refs are invalid'),
  )
  return { receiptNoteId, confirmedContent, submittedContent, remoteAssetFiles }
}

/**
 * Throws on the first problem, so the order of the checks decides which message a manifest with
 * several faults gets.
 */
function readCustodyView(text: string, recordingId: string): ManifestCustodyView {
  // The prefix must be in lower case, while the check of the whole id ignores case.
  if (!recordingId.startsWith('local-') || !isSafeRecordingId(recordingId.toLowerCase())) {
    throw new Error('Invalid local recording identifier')
  }
  const raw = parseJson(text)
  if (raw === undefined) throw new SyntaxError('Invalid manifest JSON')
  if (!isJsonObject(raw)) throw new SyntaxError('Manifest root is not an object')
  // Compares the id exactly as given, so one that differs only in case is a mismatch.
  if (raw.formatVersion !== 1 || raw.recordingId !== recordingId)
    throw new Error('Recording manifest directory mismatch')

  const member = <Schema extends z.ZodType>(name: string, schema: Schema) =>
    read(schema, raw[name], `Manifest ${name} is invalid`)
  const owner = member('owner', recordingOwnerSchema)
  // Null means not sealed, but the member must be there: leaving it out makes the manifest
  // corrupt.
  const sealedAt = member('sealedAt', count.nullable())
  // A manifest without content gets an empty one at revision 0. An explicit null is refused.
  const content = member('content', contentSchema.optional()) ?? { revision: 0, title: '', memos: [], assets: [] }
  const sealedContent = member('sealedContent', contentSchema.nullish()) ?? null
  const abandon = member('abandon', abandonSchema.nullish()) ?? null
  const releases = read(releasesSchema.default([]), raw.releases, 'Manifest releases are invalid')
  // Only the number of rescues matters, so the entries themselves are not checked.
  const audioRescueCount = member('audioRescues', z.array(z.unknown()).default([])).length
  // Has to follow the reads above, whose results it takes as limits.
  const publication = parsePublication(raw.publication, { recordingId, sealedAt, sealedContent, content })

  // The receipt wins because it names the note that was published to. A target or cloud member of
  // the wrong shape is skipped rather than refused. Once an id is picked there is no falling back:
  // if a target's noteId can't be normalized, the manifest is corrupt even when the cloud one
  // would do.
  const noteId = normalizeCustodyNoteId(
    publication?.receiptNoteId ??
      noteRefSchema.safeParse(raw.target).data?.noteId ??
      noteRefSchema.safeParse(raw.cloud).data?.noteId ??
      deriveNoteIdFromRecordingId(recordingId),
  )
  if (noteId === null) throw new SyntaxError('Manifest noteId is invalid')
  return {
    recordingId,
    owner,
    ownerKey: vaultOwnerKey(owner),
    noteId,
    sealedAt,
    content,
    sealedContent,
    abandon,
    releases: releases.map(({ ref, state }) => ({ key: byteRefKey(ref), ...ref, state })),
    audioRescueCount,
    publication,
  }
}

/** Never throws. Members that only the recording engine reads cannot make a manifest corrupt here. */
export function parseRecordingManifestV1Json(text: string, expectedRecordingId: string): ManifestParseResult {
  try {
    return { kind: 'ok', manifest: readCustodyView(text, expectedRecordingId) }
  } catch (error) {
    // Wraps a thrown value that is not an Error, so the result always carries one.
    return { kind: 'corrupt', error: error instanceof Error ? error : new Error(String(error)) }
  }
}
