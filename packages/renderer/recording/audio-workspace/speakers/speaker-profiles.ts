import type { NoteAudio } from '#renderer/data/notes/model/note'
import { type Contact, SELF_CONTACT_ID } from '#shared/backend-api/contacts'

export type SpeakerProfile = Pick<Contact, 'name' | 'photo' | 'email' | 'phone' | 'notes'>

/** Speaker id to contact id. */
export type SpeakerLinks = Readonly<Record<string, string>>

interface SpeakerProfileSources {
  readonly audio: Pick<NoteAudio, 'speakerMap' | 'speakerContactMap'>
  readonly contacts: readonly Contact[]
  readonly links: SpeakerLinks
  /** Speakers whose stored names no longer apply. */
  readonly suppressedIds: ReadonlySet<string>
  readonly self: SpeakerProfile | undefined
}

const SELF_NAME = '__self__'

/** A speaker without a usable name gets no entry. */
export function buildSpeakerProfiles({
  audio,
  contacts,
  links,
  suppressedIds,
  self,
}: SpeakerProfileSources): Map<string, SpeakerProfile> {
  function profileOf(speakerId: string): SpeakerProfile | undefined {
    const link = links[speakerId]
    if (link === SELF_CONTACT_ID) return self
    if (link !== undefined) return contacts.find(({ contactId, name }) => contactId === link && name.trim() !== '')
    const name = suppressedIds.has(speakerId) ? undefined : audio.speakerMap[speakerId]?.trim()
    if (name === SELF_NAME) return self
    return name ? { name } : undefined
  }

  const speakerIds = Object.keys({ ...audio.speakerMap, ...audio.speakerContactMap, ...links })
  return new Map(
    speakerIds.flatMap((speakerId) => {
      const profile = profileOf(speakerId)
      return profile ? [[speakerId, profile] as const] : []
    }),
  )
}

/** A null contact removes the speaker's link. */
export function withSpeakerLink(links: SpeakerLinks, speakerId: string, contactId: string | null): SpeakerLinks {
  const { [speakerId]: _replaced, ...others } = links
  return contactId === null ? others : { ...others, [speakerId]: contactId }
}
