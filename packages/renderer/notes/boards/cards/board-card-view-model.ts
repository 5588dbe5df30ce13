import { formatDurationLabel } from '#renderer/data/notes/formats'
import { collapseWhitespace, stripMarkdownSummary } from '#renderer/data/notes/markdown-summary'
import { parseNoteDate } from '#renderer/data/notes/note-date'
import * as m from '#renderer/messages/boards'
import { type NoteRecord, TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import { shortenText } from '#shared/text/cut-text'

export const MAX_CARD_IMAGES = 3
const MAX_SUMMARY_LENGTH = 72
/** More than four lines of any card. */
const MAX_SHOWN_SUMMARY_LENGTH = 300

export interface BoardCardText {
  readonly emptySummary: string
  readonly pendingTranscriptionSummary: string
  readonly transcribingSummary: string
  recordingTitle(duration: string): string
}

/** What a card or a row shows of a note. */
export interface BoardCardViewModel {
  readonly shouldShowPinned: boolean
  readonly sourceIndicator: 'audio' | 'web' | null
  readonly displayTitle: string | null
  readonly isTitleVisible: boolean
  /** What the card's height is estimated by. */
  readonly summaryText: string
  /** As long as the card has lines for it. */
  readonly displaySummary: string
  readonly hasSummary: boolean
  readonly mediaUrls: readonly string[]
  readonly tags: readonly string[]
  readonly folderId: string | null
  readonly folderName: string | null
}

export function createBoardCardText(): BoardCardText {
  return {
    emptySummary: m.cardNoSummary(),
    pendingTranscriptionSummary: m.cardPendingTranscription(),
    transcribingSummary: m.cardTranscribing(),
    recordingTitle: (duration) => m.cardRecordingTitle({ duration }),
  }
}

export function buildBoardCardViewModel(
  note: NoteRecord,
  { showPinned = true, text = createBoardCardText() }: { showPinned?: boolean; text?: BoardCardText } = {},
): BoardCardViewModel {
  const { audioDuration = 0 } = note
  const displayTitle =
    collapseWhitespace(note.title) ||
    (audioDuration > 0 ? text.recordingTitle(formatDurationLabel(audioDuration)) : null)
  const shownSummary = summaryOf(note, text)
  const summaryText = shortenText(shownSummary, MAX_SUMMARY_LENGTH)
  const webIndicator = note.source.trim().toLowerCase() === 'web' ? 'web' : null
  return {
    shouldShowPinned: showPinned && note.isPinned,
    sourceIndicator: note.isLongVoice ? 'audio' : webIndicator,
    displayTitle,
    isTitleVisible: displayTitle !== null,
    summaryText,
    displaySummary: shownSummary || text.emptySummary,
    hasSummary: summaryText !== '',
    mediaUrls: note.coverUrls.slice(0, MAX_CARD_IMAGES),
    tags: [...new Set(note.tags.map((tag) => (tag.startsWith('#') ? tag : `#${tag}`)))],
    folderId: note.parentId,
    folderName: note.folderName?.trim() || null,
  }
}

/** "2025/05/14"; a text that is no time comes back unchanged. */
export function formatBoardCardDate(displayTime: string): string {
  const date = parseNoteDate(displayTime)
  if (date === undefined) return displayTime
  const pad = (value: number, length: number) => String(value).padStart(length, '0')
  return `${pad(date.getFullYear(), 4)}/${pad(date.getMonth() + 1, 2)}/${pad(date.getDate(), 2)}`
}

function summaryOf({ state, summary, audioDuration = 0, isLongVoice }: NoteRecord, text: BoardCardText): string {
  const hasAudio = audioDuration > 0 || isLongVoice
  if (hasAudio && state === TRANSCRIPTION_STATE.transcribing) return text.transcribingSummary
  if (hasAudio && state === TRANSCRIPTION_STATE.pending) return text.pendingTranscriptionSummary
  return stripMarkdownSummary(summary, MAX_SHOWN_SUMMARY_LENGTH)
}
