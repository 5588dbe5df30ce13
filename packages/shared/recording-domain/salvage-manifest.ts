import { z } from 'zod'
import { AUDIO_REF } from './publication/byte-releases'
import { repairFinishRequest } from './publication/manifest-consistency'
import {
  createEmptyContent,
  type RecordingContent,
  type RecordingManifestV1,
  recordingManifestSchema,
} from './recording-manifest'
import { isJsonObject, parseJson } from './storage/parse-json'

const { content, target, finishRequest, captions, interruptions } = recordingManifestSchema.shape
const { memos, assets, markers } = content.unwrap().shape
const count = z.int().nonnegative()

/** Only its text and its id make a memo worth keeping. */
const memo = memos.element.extend({
  title: z.string().catch(''),
  createTime: count.catch(0),
  updateTime: count.catch(0),
  color: z.string().optional().catch(undefined),
})

function read<Schema extends z.ZodType>(schema: Schema, value: unknown): z.output<Schema> | undefined {
  return schema.safeParse(value).data
}

function readItems<Schema extends z.ZodType>(schema: Schema, value: unknown): z.output<Schema>[] {
  return Array.isArray(value) ? value.flatMap((item: unknown) => read(schema, item) ?? []) : []
}

function salvageContent(value: unknown): RecordingContent {
  if (!isJsonObject(value)) return createEmptyContent()
  return {
    revision: read(count, value.revision) ?? 1,
    title: read(z.string(), value.title) ?? '',
    memos: readItems(memo, value.memos),
    assets: readItems(assets.element, value.assets),
    markers: readItems(markers.unwrap().element, value.markers),
  }
}

/**
 * Takes over what can be read of a manifest that is invalid as a whole. `base` comes from the audio file. A recording
 * that was published is sent again under the same ids, which makes no second note.
 */
export function salvageManifest(text: string, base: RecordingManifestV1): RecordingManifestV1 {
  const stored = parseJson(text)
  if (!isJsonObject(stored)) return base
  const newest = salvageContent(stored.content)
  const sealedAt = read(count, stored.sealedAt) ?? null
  const sealedContent =
    sealedAt === null || !isJsonObject(stored.sealedContent) ? null : salvageContent(stored.sealedContent)
  const salvaged: RecordingManifestV1 = {
    ...base,
    target: read(target.unwrap(), stored.target) ?? base.target,
    interruptions: readItems(interruptions.unwrap().element, stored.interruptions),
    captions: read(captions, stored.captions),
    content: { ...newest, revision: Math.max(newest.revision, sealedContent?.revision ?? 0) },
    ...(sealedContent && { sealedContent, sealedAt, finishRequest: read(finishRequest, stored.finishRequest) }),
    // The next start finishes the discard.
    ...(isJsonObject(stored.abandon) && {
      abandon: { operationId: `abandon:${base.recordingId}`, status: 'abandoned', files: [AUDIO_REF], cleared: false },
    }),
  }
  return repairFinishRequest(salvaged)
}
