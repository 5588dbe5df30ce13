import { formatPlaybackTime } from '#renderer/data/notes/formats'
import { genericSpeakerLabel } from '../speakers/speaker-label'
import type { TranscriptRow } from '../transcript/segments'

/** One paragraph per row, headed by its speaker and time. An audio without sentences may still have a plain text. */
export function writeTranscriptText(rows: readonly TranscriptRow[], plainText: string): string {
  const paragraphs = rows
    .filter(({ text }) => text.trim() !== '')
    .map(({ speakerId, speakerName, startSeconds, parts }) => {
      const heading = `${speakerName || genericSpeakerLabel(speakerId)} ${formatPlaybackTime(startSeconds)}`
      return [heading, ...parts.flatMap(({ text }) => text.trim() || [])].join('\n')
    })
  return rows.length > 0 ? paragraphs.join('\n\n') : plainText.trim()
}
