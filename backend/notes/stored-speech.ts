import { z } from 'zod'
import type { StoredAudio, StoredNote } from './stored-note'

const speakersSchema = z.record(z.string(), z.coerce.string()).catch({})

/** Clients store the fields of a transcript as JSON text, and the seed stores them as values. */
export function parseStoredField(value: unknown): unknown {
  try {
    return typeof value === 'string' ? JSON.parse(value) : value
  } catch {
    return undefined
  }
}

/** The contacts that the user has named as speakers, by the number of the speaker. */
export const speakersOf = ({ speakers }: StoredAudio) => speakersSchema.parse(parseStoredField(speakers))

export function speakerContactIdsOf({ memos }: StoredNote): Set<string> {
  return new Set(memos.flatMap(({ audio }) => (audio ? Object.values(speakersOf(audio)) : [])))
}
