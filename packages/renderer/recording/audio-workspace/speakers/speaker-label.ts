import { readSpeakerIndex } from '#renderer/data/contacts/read-speaker-index'
import { speakerNumbered, speakerUnknown } from '#renderer/messages/audio-workspace'

/** The backend counts speakers from 0; people count from 1. */
export function speakerNumberOf(speakerId: string): string | undefined {
  const index = readSpeakerIndex(speakerId)
  return index === undefined ? undefined : String(index + 1)
}

/** What a speaker without a name is called. */
export function genericSpeakerLabel(speakerId: string): string {
  return speakerId === 'unknown' ? speakerUnknown() : speakerNumbered({ id: speakerNumberOf(speakerId) ?? speakerId })
}
