import type { NoteAudio, TimelineEntry } from '#renderer/data/notes/model/note'
import { markdownToPlainText } from '#renderer/editor/memo-markdown/read-memo'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { buildAudioSegments } from '#renderer/recording/audio-workspace/transcript/segments'
import { onNextInput } from '#renderer/shell/frame/panes'
import { asFolded, foldQuery, foldText, queryWords } from '#shared/text/fold-text'

/** What a search has found in a note. The note takes it when it is there. */
export const soughtText = createExternalStore<{ readonly noteId: string; readonly text: string } | null>(null)

/** Leads to a text in a note that is open or about to open, unless the user does something else first. */
export function seekText(noteId: string, text: string): void {
  soughtText.set({ noteId, text })
  onNextInput(() => soughtText.set(null))
}

/**
 * Where a note says what a search has found: the whole phrase, or else its longest word that occurs. Undefined when that
 * is in the title.
 */
export function findSought(
  text: string,
  title: string,
  memos: readonly Pick<TimelineEntry, 'id' | 'content'>[],
  audios: readonly NoteAudio[],
) {
  const written = memos.map(({ id, content }) => ({ id, text: foldText(markdownToPlainText(content)) }))
  const spoken = audios.map((audio) => {
    const { id, rawSentences, modifiedSentences } = audio
    const parts = buildAudioSegments(rawSentences, id, [], modifiedSentences).flatMap((segment) => segment.parts)
    return { audio, parts, texts: parts.map((part) => foldText(part.text)) }
  })
  const words = queryWords(text).toSorted((one, other) => other.length - one.length)
  for (const wanted of asFolded([foldQuery(text), ...words])) {
    if (foldText(title).includes(wanted)) return undefined
    const memo = written.find((each) => each.text.includes(wanted))
    if (memo) return { memoId: memo.id, words: wanted }
    for (const { audio, parts, texts } of spoken) {
      // A phrase may go on in the next sentence.
      const index = texts.findIndex((each, at) => {
        const begun = `${each} ${texts[at + 1] ?? ''}`.indexOf(wanted)
        return begun !== -1 && begun < each.length
      })
      const part = parts[index]
      if (part !== undefined) return { audio, seconds: part.startSeconds }
    }
  }
  return undefined
}
