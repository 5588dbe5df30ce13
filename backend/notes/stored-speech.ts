import { z } from 'zod'
import { parseJson } from '#shared/recording-domain/storage/parse-json'
import type { Account } from '../account/account-store'
import type { StoredAudio, StoredNote } from './stored-note'

const speakersSchema = z.record(z.string(), z.coerce.string()).catch({})

/** Clients store the fields of a transcript as JSON text, and the seed stores them as values. */
export const parseStoredField = (value: unknown) => (typeof value === 'string' ? parseJson(value) : value)

/** The contacts that the user has named as speakers, by the number of the speaker. */
export const speakersOf = ({ speakers }: StoredAudio) => speakersSchema.parse(parseStoredField(speakers))

export function speakerContactIdsOf({ memos }: StoredNote): Set<string> {
  return new Set(memos.flatMap(({ audio }) => (audio ? Object.values(speakersOf(audio)) : [])))
}

/** For a speaker who has another name from now on: summaries of recordings say who has said what. */
export function renewSummaries({ data }: Account, contactId: string): void {
  for (const { audio } of Object.values(data.notes).flatMap(({ memos }) => memos)) {
    if (audio?.summary && Object.values(speakersOf(audio)).includes(contactId)) audio.isSummaryOld = true
  }
}
