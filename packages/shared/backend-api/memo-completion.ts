/*
 * Declares the streamed call that completes a memo, with a schema for each event it can send.
 */
import { z } from 'zod'
import { defineStreamCall } from './call'
import { lenientText } from './lenient'

/**
 * Only `content` is required. One tag that is not a string makes all `tags` read as absent,
 * whereas `lenientList` would drop just that item.
 */
const completionSchema = z.object({
  content: z.string(),
  title: lenientText,
  summary: lenientText,
  tags: z.array(z.string()).optional().catch(undefined),
})
export type MemoCompletion = z.infer<typeof completionSchema>

/** Ends with `completed`, whose text is stored already, or with `error`. */
export const completeMemo = defineStreamCall({
  method: 'POST',
  path: '/note/memo/complete',
  body: z.strictObject({ noteId: z.string(), memoId: z.string() }),
  events: {
    delta: z.object({ text: z.string() }),
    completed: completionSchema,
    error: z.object({ code: z.number(), desc: lenientText }),
  },
})
