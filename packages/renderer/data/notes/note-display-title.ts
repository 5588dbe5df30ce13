import { cardRecordingTitle } from '#renderer/messages/boards'
import { untitledNote } from '#renderer/messages/workspace'
import { formatDurationLabel } from './formats'
import { collapseWhitespace, stripMarkdownSummary } from './markdown-summary'
import type { Note } from './model/note'

const MAX_DERIVED_LENGTH = 50

export interface TitledNote {
  readonly title?: string | null
  readonly summary?: string | null
  readonly content?: string | null
  readonly audioDuration?: number
}

/** The title. An untitled recording is called after its length. */
export function noteTitleOrRecording({ title, audioDuration = 0 }: TitledNote): string {
  const name = collapseWhitespace(title ?? '')
  return name === '' && audioDuration > 0 ? cardRecordingTitle({ duration: formatDurationLabel(audioDuration) }) : name
}

/** An untitled note is called after its first recording. A sound that was a file has its own name. */
export function recordingLengthOf({ audioNotes: [first] }: Pick<Note, 'audioNotes'>): number | undefined {
  return first?.title ? undefined : first?.duration
}

/** What a note is called while it has no title. */
export function untitledNameOf(audioDuration = 0): string {
  return noteTitleOrRecording({ audioDuration }) || untitledNote()
}

/** What a note is called where its text does not stand below. Empty for a note that has neither. */
export function noteDisplayTitle({ summary, content, ...note }: TitledNote): string {
  return (
    noteTitleOrRecording(note) ||
    stripMarkdownSummary(summary ?? '', MAX_DERIVED_LENGTH) ||
    stripMarkdownSummary(content ?? '', MAX_DERIVED_LENGTH)
  )
}
