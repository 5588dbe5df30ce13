import { gunzipSync } from 'node:zlib'
import { z } from 'zod'

const NEWLINE = 10

const envelopeHeaderSchema = z.object({ event_id: z.string().optional() })
const itemHeaderSchema = z.object({
  type: z.string(),
  /** Without it the content ends with its line. */
  length: z.number().int().min(0).optional(),
  filename: z.string().optional(),
})

export interface EnvelopeItem extends z.output<typeof itemHeaderSchema> {
  readonly content: Buffer
}

/** Takes a crash report apart: a line of JSON about the whole, then for each item a line about it and its content. */
export function parseEnvelope(body: Buffer, encoding: string | undefined) {
  const bytes = encoding === 'gzip' ? gunzipSync(body) : body
  let position = 0

  function take(length?: number): Buffer {
    const lineEnd = bytes.indexOf(NEWLINE, position)
    const end = length === undefined ? (lineEnd === -1 ? bytes.length : lineEnd) : position + length
    const part = bytes.subarray(position, end)
    position = end + 1
    return part
  }

  const { event_id: id } = envelopeHeaderSchema.parse(JSON.parse(take().toString('utf8')))
  const items: EnvelopeItem[] = []
  while (position < bytes.length) {
    const header = itemHeaderSchema.parse(JSON.parse(take().toString('utf8')))
    items.push({ ...header, content: take(header.length) })
  }
  return { id, items }
}
