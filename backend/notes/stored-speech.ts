import { z } from 'zod'
import type { StoredNote } from './stored-note'

const speakersSchema = z.record(z.string(), z.coerce.string()).catch({})

/** Clients store the fields of a transcript as JSON text, and the seed stores them as values. */
export function parseStoredField(value: unknown): unknown {
  try {
    return typeof value === 'string' ? JSON.parse(value) : value
  } catch {
    return undefined
  }
}

export function speakerContactIdsOf({ memos }: StoredNote): Set<string> {
  const recordings = memos.flatMap(({ audio }) => audio ?? [])
  return new Set(recordings.flatMap(({ speakers }) => Object.values(speakersSchema.parse(parseStoredField(speakers)))))
}
