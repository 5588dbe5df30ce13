import { z } from 'zod'
import { defineCall } from './call'
import { lenient } from './lenient'
import { noteRecordSchema } from './notes'

const text = z.string().catch('')

const shareSchema = z.object({
  shareId: z.string(),
  /** "note", "chat" or "file". */
  sourceType: z.string(),
  sourceId: text,
  title: text,
  description: text,
  url: z.string().nullable().catch(null),
  createTime: text,
  /** False when what was shared is gone. */
  available: z.boolean().catch(true),
  note: lenient(noteRecordSchema),
})
export type Share = z.infer<typeof shareSchema>

export const listShares = defineCall({
  method: 'POST',
  path: '/share/page',
  body: z.strictObject({ page: z.int().positive(), pageSize: z.int().positive(), activeOnly: z.boolean() }),
  reply: z.object({ records: z.array(shareSchema), hasMore: z.boolean(), current: z.number(), pages: z.number() }),
})
