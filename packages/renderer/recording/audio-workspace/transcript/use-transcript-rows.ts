import { useMemo } from 'react'
import type { NoteAudio, NoteMarker, TranslatedSentence } from '#renderer/data/notes/model/note'
import type { SpeakerProfile } from '../speakers/speaker-profiles'
import { buildAudioSegments, buildTranscriptRows, mergeSpeakerRuns, type TranscriptRow } from './segments'

/** A long speech gets a new row, with its time, about twice a minute. */
const ROW_WINDOW_SECONDS = 30

interface TranscriptSources {
  readonly audio: NoteAudio
  readonly translations: readonly TranslatedSentence[]
  readonly markers: readonly NoteMarker[]
  readonly profiles: ReadonlyMap<string, SpeakerProfile>
}

export function useTranscriptRows({ audio, translations, markers, profiles }: TranscriptSources): TranscriptRow[] {
  const { id, rawSentences, modifiedSentences } = audio
  const groups = useMemo(
    () => mergeSpeakerRuns(buildAudioSegments(rawSentences, id, translations, modifiedSentences), ROW_WINDOW_SECONDS),
    [rawSentences, id, translations, modifiedSentences],
  )
  return useMemo(() => {
    const names = new Map([...profiles].map(([speakerId, { name }]) => [speakerId, name]))
    return buildTranscriptRows(groups, markers, names)
  }, [groups, markers, profiles])
}
