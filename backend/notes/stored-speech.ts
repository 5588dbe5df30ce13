import { z } from 'zod'
import { parseJson } from '#shared/recording-domain/storage/parse-json'
import type { StoredAudio, StoredNote } from './stored-note'

const speakersSchema = z.record(z.string(), z.coerce.string()).catch({})

/** Clients store the fields of a transcript as JSON text, and the seed stores them as values. */
export const parseStoredField = (value: unknown) => (typeof value === 'string' ? parseJson(value) : value)

/** The contacts that the user has named as speakers, by the number of the speaker. */
export const speakersOf = ({ speakers }: StoredAudio) => speakersSchema.parse(parseStoredField(speakers))

export function speakerContactIdsOf({ memos }: StoredNote): Set<string> {
  return new Set(memos.flatMap(({ audio }) => (audio ? Object.values(speakersOf(audio)) : [])))
}
