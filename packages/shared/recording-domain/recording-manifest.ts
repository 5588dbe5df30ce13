/*
 * Defines the shape of a recording manifest and reads one from JSON text. Small schemas are
 * combined into one for the whole manifest, and the exported types are derived from them, so a
 * changed schema changes its type too. Reading goes from a narrow custody check to the full
 * schema, then repairs the finish request, then applies rules that span several members. A refusal
 * at one of these steps throws, so a caller gets a whole manifest or none.
 */
import { z } from 'zod'
import {
  areReleasesConsistent,
  hasConsistentBackup,
  isPublicationConsistent,
  repairFinishRequest,
} from './publication/manifest-consistency'
import {
  assetFileSchema,
  byteRefSchema,
  manifestAssetSchema,
  manifestMemoSchema,
  parseRecordingManifestV1Json,
} from './storage/manifest-custody-view'
import { PCM_SAMPLE_RATE } from './storage/pcm-geometry'
import { isSafeAssetId, isSafeRecordingId } from './storage/vault-ids'
import { recordingOwnerSchema } from './storage/vault-owner'

/** Keeps members that another version wrote, while the type names only the known ones. */
function record<Shape extends z.ZodRawShape>(shape: Shape): z.ZodObject<Shape> {
  // A plain z.object would strip unknown keys, and writing the manifest back would lose them. The
  // cast affects the type alone, so code that names an unknown member does not compile.
  return z.looseObject(shape) as unknown as z.ZodObject<Shape>
}

/**
 * Rejects fractions, negative numbers and integers beyond 2^53 - 1, so sample arithmetic starts
 * from exact values.
 */
const count = z.int().nonnegative()
const id = z.string().min(1)
const channels = z.literal([1, 2])
const target = record({ noteId: id, memoId: id })
const format = record({ channels, sampleRate: z.literal(PCM_SAMPLE_RATE), encoding: z.literal('pcm-s16le') })

const memo = record(manifestMemoSchema.shape)
/**
 * The stricter assetId stands after the spread so that it wins over one in the shared shape.
 */
const asset = record({ ...manifestAssetSchema.shape, assetId: z.string().refine(isSafeAssetId) })

const marker = record({
  markerId: id,
  kind: z.enum(['text', 'image']),
  timestampSec: z.number().nonnegative(),
  text: z.string().optional(),
  imageIds: z.array(id).optional(),
})

/**
 * Absent markers read as an empty list, while an explicit null fails. The revision is what backups
 * and receipts are matched by.
 */
const content = record({
  revision: count,
  title: z.string(),
  memos: z.array(memo),
  assets: z.array(asset),
  markers: z.array(marker).default([]),
})

/**
 * A finish receipt carries a copy that must equal the manifest's own request as JSON, so a member
 * changed on one side breaks the match.
 */
const finishRequest = record({
  noteId: id,
  memoId: id,
  durationMs: count,
  title: z.string(),
  channelLayout: z.array(z.enum(['microphone', 'system'])).optional(),
  memos: z.array(record(manifestMemoSchema.omit({ title: true }).shape)),
  markers: z.array(record({ markerId: id, markerJson: z.string(), clientTs: count })),
  attachments: z.array(record({ fileId: id, fileType: asset.shape.fileType, fileName: z.string(), clientTs: count })),
})

/**
 * A plain object rather than a schema, so that it can be spread into two: the backup accepts a
 * segment without a checksum, while a descriptor requires one.
 */
const segmentSpan = { segmentId: id, startSample: count, sampleCount: count }
const storedAsset = record({ assetId: id, fileId: id.optional(), size: count })

/** Filled only by the older protocol, which streamed the audio to the cloud in segments. */
const backup = record({
  segments: z.array(record({ ...segmentSpan, sha256: z.string().nullish(), durable: z.boolean() })),
  content: record({ revision: count, sealedRevision: count.nullable(), assets: z.array(storedAsset) }).nullable(),
})

const descriptor = record({
  /** Absent for the older protocol, like `target`. */
  protocol: z.literal('rest-finish').optional(),
  commitId: id,
  target: target.optional(),
  sampleCount: count,
  content,
  segments: z.array(record({ ...segmentSpan, sha256: z.string(), format })),
  assets: z.array(storedAsset),
})

/**
 * Which optional members are needed depends on the proof: a finish receipt needs owner and
 * request, another one audio.size, and the older protocol also the matching recordSessionId.
 */
const receipt = record({
  commitId: id,
  recordingId: id,
  recordSessionId: id.optional(),
  noteId: id,
  memoId: id,
  sampleCount: count,
  contentRevision: count,
  audio: record({ fileId: id, channels, size: count.optional() }),
  assets: z.array(record(assetFileSchema.shape)).default([]),
  completedAt: count.optional(),
  verifiedBy: id.optional(),
  owner: recordingOwnerSchema.optional(),
  request: finishRequest.optional(),
  snapshotDigest: id.optional(),
  longAudio: z.boolean().optional(),
  transcriptionDurationExceeded: z.boolean().optional(),
})

const publication = record({
  descriptor,
  receipt,
  /** The content that the note is known to carry; null means the descriptor's. */
  confirmedContent: content.nullable().default(null),
  /** Sent to the note and not yet confirmed. */
  submittedContent: content.nullable().default(null),
  uploadedAssets: z.array(record(assetFileSchema.shape)).default([]),
  createdMemoIds: z.array(id).default([]),
})

const release = record({ ref: byteRefSchema, state: z.enum(['authorized', 'released']) })

/**
 * Salvaging builds this record anew with cleared set to false, so a new required member has to be
 * filled in there too.
 */
const abandon = record({
  operationId: id,
  /** Only older manifests say "pending". */
  status: z.enum(['pending', 'abandoned', 'published']),
  files: z.array(byteRefSchema),
  cleared: z.boolean(),
})

const captions = record({
  streamId: id.optional(),
  generation: count.optional(),
  segments: z.array(z.looseObject({})),
  coverage: record({
    revision: count,
    sampleCount: count,
    unknown: z.boolean(),
    gaps: z.array(record({ startSample: count, endSample: count, reason: id })),
  }),
})

/**
 * Salvaging takes members from the shape of this schema and unwraps content, target and
 * interruptions once each, so adding or removing an optional or default wrapper on them breaks it.
 */
export const recordingManifestSchema = record({
  formatVersion: z.literal(1),
  recordingId: z.string().refine(isSafeRecordingId),
  owner: recordingOwnerSchema,
  createdAt: count,
  /** Absent only in older manifests. */
  target: target.optional(),
  cloud: record({ noteId: id, memoId: id, recordSessionId: id, captureEnd: z.unknown().optional() })
    .nullable()
    .default(null),
  backup: backup.default(() => ({ segments: [], content: null })),
  interruptions: z.array(record({ sample: count, resumedAt: count })).default([]),
  format,
  /** The audio that is confirmed to be on disk. */
  audio: record({ totalFrames: count, tailBytes: count, sampleCount: count }),
  content: content.default(createEmptyContent),
  sealedContent: content.nullable().default(null),
  sealedAt: count.nullable(),
  finishRequest: finishRequest.optional(),
  publication: publication.nullish(),
  releases: z.array(release).optional(),
  abandon: abandon.nullish(),
  captions: captions.optional(),
  audioRescues: z.array(z.unknown()).optional(),
})

/**
 * The output type has the defaults applied: content and backup are present here although the JSON
 * may omit them.
 */
export type RecordingManifestV1 = z.output<typeof recordingManifestSchema>
export type RecordingContent = z.output<typeof content>
export type RecordingMemo = z.output<typeof memo>
export type RecordingAsset = z.output<typeof asset>
export type RecordingMarker = z.output<typeof marker>
export type RecordingFinishRequest = z.output<typeof finishRequest>
export type PublicationDescriptor = z.output<typeof descriptor>
export type SaveReceipt = z.output<typeof receipt>
export type RecordingPublication = z.output<typeof publication>
export type RecordingRelease = z.output<typeof release>
export type RecordingAbandon = z.output<typeof abandon>
export type RecordingCaptions = z.output<typeof captions>

export class CorruptManifestError extends SyntaxError {
  override readonly name = 'CorruptManifestError'
}

export function createEmptyContent(): RecordingContent {
  return { revision: 0, title: '', memos: [], assets: [], markers: [] }
}

/** Reads a whole manifest, or throws a `CorruptManifestError`. */
export function readRecordingManifestV1(text: string, recordingId: string): RecordingManifestV1 {
  // This step gets the expected id. The schema below checks that an id is safe, not that it is the
  // one asked for.
  const view = parseRecordingManifestV1Json(text, recordingId)
  if (view.kind === 'corrupt') throw new CorruptManifestError(view.error.message)
  const parsed = recordingManifestSchema.safeParse(JSON.parse(text))
  // Only the member's name: the details could quote the user's text.
  if (!parsed.success)
    throw new CorruptManifestError(`Manifest ${String(parsed.error.issues[0]?.path[0] ?? 'record')} is invalid`)
  // Comes before the checks so that they see the request in its repaired form. The stored text is
  // not rewritten here.
  const manifest = repairFinishRequest(parsed.data)
  // The rules from here on compare members with each other, which the schema does not do: a
  // release without a publication passes the schema and is refused here.
  if (!hasConsistentBackup(manifest)) throw new CorruptManifestError('Manifest backup is inconsistent')
  if (!isPublicationConsistent(manifest)) throw new CorruptManifestError('Manifest publication is inconsistent')
  if (!areReleasesConsistent(manifest)) throw new CorruptManifestError('Manifest releases are inconsistent')
  return manifest
}
