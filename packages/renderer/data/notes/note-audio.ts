import type { Note, NoteAudio, TranscriptSentence, TranslatedSentence } from './model/note'
import { firstText } from './model/stored-json'

/** What the backend transcribes and translates: a memo's audio, or that of a web link. */
export interface TranscriptionSource {
  readonly id: string
  readonly type: 'memo' | 'link'
}

export function audioTranscriptionSource(audio: NoteAudio): TranscriptionSource | null {
  const { transcriptionSourceId: id, transcriptionSourceType: type } = audio
  return id && type ? { id, type } : null
}

export function findMemoAudio({ audioNotes, memos }: Note, memoId: string): NoteAudio | null {
  const isOfMemo = (audio: NoteAudio) =>
    audio.transcriptionSourceType === 'memo' && audio.transcriptionSourceId === memoId
  return audioNotes.find(isOfMemo) ?? memos.find(({ id }) => id === memoId)?.audio ?? null
}

/** May be empty. An audio without a name of its own has its id in that field. */
export function audioDisplayName({ id, name, title }: NoteAudio, noteTitle: string): string {
  return firstText(title, name === id ? '' : name, noteTitle) ?? ''
}

/** Sentence id to translated text. A translation names its sentence by the time span. */
export function lookupTranslatedTexts(
  sentences: readonly TranscriptSentence[],
  translated: readonly TranslatedSentence[],
): Map<string, string> {
  const spanOf = ({ startMs, endMs }: TranscriptSentence | TranslatedSentence) => `${startMs}-${endMs}`
  const texts = new Map(translated.map((sentence) => [spanOf(sentence), sentence.text]))
  return new Map(
    sentences.flatMap((sentence) => {
      const text = texts.get(spanOf(sentence))
      return text ? [[sentence.id, text] as const] : []
    }),
  )
}
