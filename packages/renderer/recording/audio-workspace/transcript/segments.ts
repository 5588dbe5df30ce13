import type { NoteMarker, TranslatedSentence } from '#renderer/data/notes/model/note'
import { normalizeTranscriptSentences } from '#renderer/data/notes/model/transcript-sentences'
import { lookupTranslatedTexts } from '#renderer/data/notes/note-audio'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { groupBy } from '#shared/state/group-by'
import { entryKey, isTextEntry, spanKey } from './stored-sentences'

interface TimeSpan {
  readonly startSeconds: number
  readonly endSeconds: number
}

/** One sentence. */
export interface TranscriptPart extends TimeSpan {
  readonly id: string
  readonly text: string
  readonly translatedText: string | undefined
}

export interface AudioSegment extends TimeSpan {
  readonly id: string
  readonly speakerId: string
  readonly parts: readonly TranscriptPart[]
  readonly durationSeconds: number
}

export interface TranscriptRow extends AudioSegment {
  readonly speakerName: string | null
  readonly text: string
  readonly markers: readonly NoteMarker[]
}

const IDEOGRAPH = '\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}'
const WORD = new RegExp(`[${IDEOGRAPH}]|[\\p{L}\\p{N}][^\\s${IDEOGRAPH}]*`, 'gu')

const durationOf = (startSeconds: number, endSeconds: number) => Math.round((endSeconds - startSeconds) * 1000) / 1000

/** One segment per sentence, with the user's corrections applied. */
export function buildAudioSegments(
  raw: readonly unknown[],
  audioId: string,
  translated: readonly TranslatedSentence[],
  modified: readonly unknown[] | null,
): AudioSegment[] {
  const sentences = normalizeTranscriptSentences(raw, audioId)
  if (sentences.length === 0 && raw.length > 0) reportTranscriptAnomaly(audioId, raw)
  const translations = lookupTranslatedTexts(sentences, translated)
  const corrections = new Map(modified?.filter(isTextEntry).map((entry) => [entryKey(entry), entry.text]))
  return sentences.map((sentence) => {
    const { id, speakerId, startSeconds, endSeconds } = sentence
    const text = corrections.get(spanKey(sentence)) ?? sentence.text
    const parts = [{ id, text, startSeconds, endSeconds, translatedText: translations.get(id) }]
    return { id, speakerId, parts, startSeconds, endSeconds, durationSeconds: durationOf(startSeconds, endSeconds) }
  })
}

/** The entries hold what the user said, so only their field names are reported. */
function reportTranscriptAnomaly(audioId: string, raw: readonly unknown[]): void {
  const [first] = raw
  const shape = typeof first === 'object' && first !== null ? Object.keys(first) : typeof first
  const extra = { audioId, rawCount: raw.length, shape }
  reportRendererError(new Error('Transcript has no readable sentence'), 'transcript', { level: 'warning', extra })
}

/** Joins a speaker's consecutive segments that start within the window of the first one. */
export function mergeSpeakerRuns(segments: readonly AudioSegment[], windowSeconds: number): AudioSegment[] {
  const groups: AudioSegment[] = []
  for (const segment of segments) {
    const last = groups.at(-1)
    const isSameSpeaker = windowSeconds > 0 && last?.speakerId === segment.speakerId
    if (isSameSpeaker && segment.startSeconds - last.startSeconds <= windowSeconds) {
      const endSeconds = Math.max(last.endSeconds, segment.endSeconds)
      const durationSeconds = durationOf(last.startSeconds, endSeconds)
      groups[groups.length - 1] = { ...last, parts: [...last.parts, ...segment.parts], endSeconds, durationSeconds }
    } else {
      groups.push(segment)
    }
  }
  return groups
}

/** A marker belongs to the last row that starts at or before it, or else to the first row. */
export function buildTranscriptRows(
  groups: readonly AudioSegment[],
  markers: readonly NoteMarker[],
  speakerNames: ReadonlyMap<string, string>,
): TranscriptRow[] {
  const markersByRow = groupBy(markers, ({ timestampSec }) => Math.max(0, findIndexAt(groups, timestampSec)))
  return groups.map((group, index) => ({
    ...group,
    speakerName: speakerNames.get(group.speakerId) ?? null,
    text: group.parts.flatMap(({ text }) => text || []).join('\n\n'),
    markers: markersByRow.get(index) ?? [],
  }))
}

/** The index of the last span that has started, or -1. The spans are in the order of time. */
function findIndexAt(spans: readonly TimeSpan[], seconds: number): number {
  // A media element may land a few microseconds before the time it was asked to seek to.
  const time = seconds + 0.0005
  let low = 0
  let high = spans.length
  while (low < high) {
    const middle = (low + high) >>> 1
    if ((spans[middle]?.startSeconds ?? 0) <= time) low = middle + 1
    else high = middle
  }
  return low - 1
}

/** A sentence stays active through the pause after it, so that the highlight does not flicker. */
export function findActivePartId(segments: readonly AudioSegment[], seconds: number): string | null {
  const parts = segments[findIndexAt(segments, seconds)]?.parts ?? []
  return parts[findIndexAt(parts, seconds)]?.id ?? null
}

/** Chinese and Japanese characters count one each. */
export function countWords(segments: readonly AudioSegment[]): number {
  return segments.flatMap(({ parts }) => parts).reduce((sum, { text }) => sum + (text.match(WORD)?.length ?? 0), 0)
}
