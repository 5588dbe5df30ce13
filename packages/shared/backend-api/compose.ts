import { z } from 'zod'
import { defineStreamCall } from './call'

export const streamCompose = defineStreamCall({
  method: 'POST',
  path: '/agent/compose',
  /** More than 10,000 units of selected text are refused with HTTP 400 and a `detail` that names the field. */
  body: z.strictObject({ instruction: z.string().max(4000), selectedText: z.string().optional() }),
  events: {
    status: z.object({ tool: z.string() }),
    delta: z.object({ text: z.string() }),
    reset: z.object({}),
    done: z.object({
      result_type: z.enum(['answer', 'no_instruction', 'not_found', 'unsupported']),
      /** Not blank with `answer`. */
      reply: z.string().optional(),
      apply: z.enum(['paste', 'card']).optional(),
      run_id: z.string().optional(),
      truncated: z.boolean().optional(),
    }),
    error: z.object({
      code: z.string().optional(),
      error_code: z.number().optional(),
      run_id: z.string().optional(),
    }),
    heartbeat: z.object({}),
  },
})
