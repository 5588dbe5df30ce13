import { formatPlaybackTime } from '#renderer/data/notes/formats'
import { genericSpeakerLabel } from '../speakers/speaker-label'
import type { TranscriptRow } from '../transcript/segments'

interface TranscriptTextOptions {
  /** What an audio without sentences may still have. */
  readonly plainText: string
  /** Writes each sentence's translation under it. */
  readonly translating: boolean
}

/** One paragraph per row, headed by its speaker and time. */
export function writeTranscriptText(
  rows: readonly TranscriptRow[],
  { plainText, translating }: TranscriptTextOptions,
): string {
  const paragraphs = rows
    .filter(({ text }) => text.trim() !== '')
    .map(({ speakerId, speakerName, startSeconds, parts }) => {
      const heading = `${speakerName || genericSpeakerLabel(speakerId)} ${formatPlaybackTime(startSeconds)}`
      const lines = parts.flatMap(({ text, translatedText = '' }) => (translating ? [text, translatedText] : [text]))
      return [heading, ...lines.map((line) => line.trim()).filter(Boolean)].join('\n')
    })
  return rows.length > 0 ? paragraphs.join('\n\n') : plainText.trim()
}
