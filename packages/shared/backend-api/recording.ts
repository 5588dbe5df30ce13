import { z } from 'zod'
import { defineCall } from './call'

const id = z.string().min(1)
const epochMs = z.number()

const finishRequestSchema = z.strictObject({
  noteId: id,
  /** Also the id of the audio file. */
  memoId: id,
  durationMs: z.number().nonnegative(),
  title: z.string(),
  channelLayout: z.array(z.enum(['microphone', 'system'])).optional(),
  memos: z.array(
    z.strictObject({
      memoId: id,
      content: z.string(),
      color: z.string().optional(),
      createTime: epochMs,
      updateTime: epochMs,
    }),
  ),
  markers: z.array(z.strictObject({ markerId: id, markerJson: z.string(), clientTs: epochMs })),
  attachments: z.array(
    z.strictObject({ fileId: id, fileType: z.enum(['image', 'document']), fileName: z.string(), clientTs: epochMs }),
  ),
})
export type FinishRequest = z.infer<typeof finishRequestSchema>

const finishReceiptSchema = z.object({
  noteId: id,
  memoId: id,
  /** As the backend received it, which keeps only its digest. Absent in the answer to another request. */
  request: z.unknown(),
  /** The SHA-256 of the stored request. */
  snapshotDigest: id,
  audio: z.object({ fileId: id, channels: z.literal([1, 2]) }),
  /** The attachments and the markers' pictures that the note holds. */
  fileIds: z.array(id),
  completedAt: z.int().nonnegative(),
  longAudio: z.boolean().catch(false),
  transcriptionDurationExceeded: z.boolean().catch(false),
})
export type FinishReceipt = z.infer<typeof finishReceiptSchema>

/**
 * Makes a note of a recording whose files were uploaded before; a missing one is refused with `API_CODE.notFound`.
 * Every repeat for the same memo gets the first receipt and changes nothing.
 */
export const finishRecording = defineCall({
  method: 'POST',
  path: '/note/record/finish',
  body: finishRequestSchema,
  reply: finishReceiptSchema,
})
