/*
 * Turns the processing outcome of one audio into the flags and actions that the transcribe
 * controls need. A start first passes the length check, which opens a notice in place of the
 * request. A failed start is shown and reported, a failed refresh only shown.
 */
import { useState } from 'react'
import type { NoteAudio } from '#renderer/data/notes/model/note'
import { audioTranscriptionSource } from '#renderer/data/notes/note-audio'
import { useAudioProcessing } from '#renderer/data/notes/use-audio-processing'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { transcribeNotStarted } from '#renderer/messages/audio-workspace'

export const AUTO_LANGUAGE = 'auto'

export type TranscriptionControlState = ReturnType<typeof useTranscriptionControl>

interface TranscriptionControlOptions {
  readonly audio: NoteAudio
  readonly noteId: string | undefined
  readonly token: string
  readonly isShareSource: boolean
  readonly allowMemoEditing: boolean
}

export function useTranscriptionControl({
  audio,
  noteId,
  token,
  isShareSource,
  allowMemoEditing,
}: TranscriptionControlOptions) {
  const processing = useAudioProcessing({ noteId, token, audios: [audio], role: isShareSource ? 'shared' : 'owner' })
  const [language, setLanguage] = useState(AUTO_LANGUAGE)
  const [isTooLongNoticeOpen, setTooLongNoticeOpen] = useState(false)
  // An audio without an outcome counts as pending, which is one of the states that allow a start.
  const outcome = processing.outcomes.get(audio.id) ?? 'pending'
  const canProcess = !isShareSource && Boolean(noteId && token && audioTranscriptionSource(audio))
  // Finding no speech counts as a failure, so the user can try again, for example in another
  // language.
  const isTranscriptionFailed = outcome === 'failed' || outcome === 'no-speech'

  function handleTranscribe(): void {
    if (audio.transcriptionDurationExceeded) {
      setTooLongNoticeOpen(true)
      return
    }
    // The automatic choice is sent as undefined, not as the string 'auto'. The handler returns
    // nothing, so the rejection has to be caught here.
    processing.start(audio, language === AUTO_LANGUAGE ? undefined : language).catch((error: unknown) => {
      showApiErrorToast(error, transcribeNotStarted)
      reportActionFailure(error, 'audio-transcribe', { noteId })
    })
  }

  // Refreshing needs only `canProcess`, while starting also needs the right to edit and a pending
  // or failed outcome. For 'unconfirmed' both `isTranscribing` and `canStartTranscription` are
  // therefore false.
  return {
    outcome,
    language,
    setLanguage,
    isTranscribing: outcome === 'running' || outcome === 'syncing',
    isTranscriptionFailed,
    canStartTranscription: canProcess && allowMemoEditing && (outcome === 'pending' || isTranscriptionFailed),
    handleTranscribe,
    canRefresh: canProcess,
    isRefreshing: processing.isFetching,
    handleRefresh: () => void processing.refresh(audio).catch(showApiErrorToast),
    isTooLongNoticeOpen,
    setTooLongNoticeOpen,
  }
}
