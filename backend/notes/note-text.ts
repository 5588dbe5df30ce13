import { z } from 'zod'
import { SELF_CONTACT_ID } from '#shared/backend-api/contacts'
import { lenientList } from '#shared/backend-api/lenient'
import type { Account } from '../account/account-store'
import type { StoredAudio, StoredNote } from './stored-note'
import { parseStoredField, speakersOf } from './stored-speech'

const sentencesSchema = lenientList(z.looseObject({ start: z.number(), end: z.number(), text: z.string() }))
export type TimedSentence = NonNullable<z.output<typeof sentencesSchema>>[number]

export const readSentences = (stored: unknown): TimedSentence[] => sentencesSchema.parse(parseStoredField(stored)) ?? []

/** The sentences of a recording, as the user has corrected them. */
export function readTranscript(audio: StoredAudio): TimedSentence[] {
  const spanOf = ({ start, end }: TimedSentence) => `${start}:${end}`
  const corrected = new Map(readSentences(audio.modifiedSentences).map((sentence) => [spanOf(sentence), sentence.text]))
  return readSentences(audio.sentences).map((sentence) => ({
    ...sentence,
    text: corrected.get(spanOf(sentence)) ?? sentence.text,
  }))
}

/** A sentence that the user has deleted keeps its place without a text. */
export const isWritten = ({ text }: TimedSentence) => text.trim() !== ''

/**
 * A pasted picture can stand in a text as its own bytes. They are no words: short ones would be found in them, and they
 * would leave a language model no room for the text.
 */
export const withoutPictureBytes = (text: string) => text.replace(/\]\((?:<data:[^>\n]*>|data:[^)\s]*)/g, '](')

const LITERAL_OR_ESCAPE =
  /(?<!`)(`+)(?!`)[\s\S]*?(?<!`)\1(?!`)|\$(?:[^$\\]|\\[\s\S])+\$|\\([!-/:-@[-`{-~])|&#(\d{1,4});|(&)amp;/g

/**
 * A memo's text as it is read. Its markdown holds "$HOME/*.log" as "\$HOME/\*.log" and an indentation as "&#32;", which a
 * language model would repeat. In code and formulas a backslash stands for itself.
 */
export const withoutEscapes = (markdown: string) =>
  markdown.replace(LITERAL_OR_ESCAPE, (match, _, sign?: string, code?: string, ampersand?: string) =>
    code === undefined ? (sign ?? ampersand ?? match) : String.fromCharCode(Number(code)),
  )

/** The names of those who may speak in a recording, by contact. */
export const speakerNamesOf = ({ data }: Account) =>
  new Map(data.contacts.map(({ contactId, name }) => [contactId, name])).set(SELF_CONTACT_ID, data.user.name)

/** What was written or said at one time. */
export interface DatedText {
  readonly text: string
  /** As pages show it beside the text. */
  readonly time: number
}

/** All that is written or said in a note, for somebody who reads it from top to bottom. Without names nobody is told apart. */
export function writeOut(note: StoredNote, speakerNames?: ReadonlyMap<string, string>): DatedText[] {
  const ofMemos = note.memos.map(({ title, content, audio, editTime }) => ({
    time: editTime,
    texts: [title, withoutEscapes(content ?? ''), ...(audio ? textsOfAudio(audio, speakerNames) : [])],
  }))
  const ofNote = [note.summary, note.content].map((text) => withoutEscapes(text ?? ''))
  return [{ time: note.createTime, texts: [note.title, ...ofNote, ...textsOfLinks(note)] }, ...ofMemos].flatMap(
    ({ time, texts }) => {
      const text = texts.flatMap((part) => withoutPictureBytes(part ?? '').trim() || []).join('\n\n')
      return text === '' ? [] : { text, time }
    },
  )
}

export function textsOfLinks({ links, locations }: StoredNote): (string | undefined)[] {
  const ofLinks = links.flatMap((link) => [link.title, link.link, link.summary, link.text])
  return [...ofLinks, ...locations.map((place) => place.title ?? place.name)]
}

function textsOfAudio(audio: StoredAudio, speakerNames?: ReadonlyMap<string, string>): (string | undefined)[] {
  const sentences = speakerNames ? nameSpeakers(audio, speakerNames) : readTranscript(audio).map(({ text }) => text)
  const markers = (audio.markers ?? []).map(({ text }) => text)
  return [sentences.length > 0 ? sentences.join('\n') : audio.text, ...markers]
}

/** Each sentence tells who says it, if the user has named them or others than the first speaker speak. */
export function nameSpeakers(audio: StoredAudio, names: ReadonlyMap<string, string>): string[] {
  const sentences = readTranscript(audio).filter(isWritten)
  const isCall = sentences.some(({ speaker }) => Number(speaker) > 0)
  const contactIds = speakersOf(audio)
  return sentences.map(({ speaker, text }) => {
    const number = isCall ? `Speaker ${Number(speaker) + 1}` : undefined
    const name = names.get(contactIds[String(speaker)] ?? '') ?? number
    return name === undefined ? text : `${name}: ${text}`
  })
}
