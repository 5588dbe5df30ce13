import { z } from 'zod'
import { defineStreamCall } from './call'
import { lenientNumber, lenientText } from './lenient'

const translatedEntrySchema = z.object({ start: z.number(), end: z.number(), text: z.string(), language: lenientText })

const count = z.number().int().min(0)
/** In sentences. `translated` includes those that an earlier run has stored. */
const progressSchema = z.object({ total: count, translated: count })
const source = { sourceId: z.string(), sourceType: z.string() }

/** Ends with `completed` or `error`. The memo's `translatedSentences` then hold what was translated. */
export const translateMemo = defineStreamCall({
  method: 'POST',
  path: '/note/memo/translate',
  body: z.strictObject({ noteId: z.string(), ...source, language: z.string().min(1) }),
  events: {
    started: progressSchema.extend({ ...source, language: z.string() }),
    batch: progressSchema.extend({ sentences: z.array(translatedEntrySchema) }),
    completed: progressSchema.extend(source),
    error: z.object({ code: lenientNumber, desc: lenientText }),
  },
})
