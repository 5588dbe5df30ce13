import { InterfaceIconTranscript } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/note-page'
import { formatPlaybackTime } from '../../formats'
import type { TranscriptionStatus } from '../../repository/transcription-status'

interface TranscriptEntryChipProps {
  durationSeconds: number
  status: TranscriptionStatus | 'organizing'
  /** Without it the chip is disabled. */
  onClick?(): void
}

export function TranscriptEntryChip({ durationSeconds, status, onClick }: TranscriptEntryChipProps) {
  const duration = formatPlaybackTime(durationSeconds)
  const hasSpeech = status !== 'no-speech'
  const label = status === 'organizing' ? m.transcriptOrganizing() : m.transcriptLabel()
  return (
    <button
      type="button"
      data-slot="recording-transcript-entry"
      data-status={status}
      disabled={onClick === undefined}
      className="inline-flex h-7 items-center gap-1.5 rounded-full bg-card ps-2 pe-2.5 text-xs text-muted-foreground shadow-card outline-ring focus-visible:outline-2 focus-visible:outline-offset-2 enabled:hover:shadow-card-hover"
      onClick={onClick}
    >
      <InterfaceIconTranscript className="size-4" />
      {hasSpeech && durationSeconds > 0 && <span className="font-medium text-foreground tabular-nums">{duration}</span>}
      {hasSpeech ? label : m.transcriptNoSpeech({ duration })}
    </button>
  )
}
