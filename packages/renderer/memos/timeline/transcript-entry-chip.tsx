import { formatPlaybackTime } from '#renderer/data/notes/formats'
import type { NoteAudio } from '#renderer/data/notes/model/note'
import { useAudioProcessing } from '#renderer/data/notes/use-audio-processing'
import { useAccessToken } from '#renderer/foundation/session/session'
import { InterfaceIconTranscript } from '#renderer/icons/interface-icons'
import { attachmentTranscribing } from '#renderer/messages/attachments'
import * as m from '#renderer/messages/note-page'

interface TranscriptEntryChipProps {
  audio: NoteAudio
  noteId: string | undefined
  /** Without it the chip is disabled. */
  onClick?(): void
}

export function TranscriptEntryChip({ audio, noteId, onClick }: TranscriptEntryChipProps) {
  // The note stores audio without speech as a failure; only its task tells the two apart.
  const { outcomes } = useAudioProcessing({ noteId, token: useAccessToken(), audios: [audio], role: 'owner' })
  const outcome = outcomes.get(audio.id)
  const status = outcome === 'running' || outcome === 'syncing' ? 'organizing' : outcome
  const duration = formatPlaybackTime(audio.duration)
  const hasSpeech = status !== 'no-speech'
  const label = status === 'organizing' ? attachmentTranscribing() : m.transcriptLabel()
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
      {hasSpeech && audio.duration > 0 && <span className="font-medium text-foreground tabular-nums">{duration}</span>}
      {hasSpeech ? label : m.transcriptNoSpeech({ duration })}
    </button>
  )
}
