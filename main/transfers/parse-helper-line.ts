import type { z } from 'zod'

/** Undefined for a line that is not JSON or not a known message. */
export function parseHelperLine<Message>(line: string, schema: z.ZodType<Message>): Message | undefined {
  try {
    return schema.safeParse(JSON.parse(line)).data
  } catch {
    return undefined
  }
}
