import { useQuery } from '@tanstack/react-query'
import { settingsRepo } from '#renderer/data/account/settings-repo'
import type { NoteAudio } from '#renderer/data/notes/model/note'
import { useAudioProcessing } from '#renderer/data/notes/use-audio-processing'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { useAccessToken } from '#renderer/foundation/session/session'
import {
  AUTO_TRANSCRIPTION_LIMIT_KEY,
  parseAutoTranscriptionLimit,
  resolveAutoTranscription,
} from '#shared/account/auto-transcription'
import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { useSettledNoteRead } from './use-settled-note-read'

export interface RecordingFinishScene {
  readonly noteId: string
  readonly noteTitle: string
  /** The note is presentable once it lists the audio. Its transcript may follow there. */
  readonly audioEntry: NoteAudio | null
  /** What becomes of the transcript, as far as the receipt and the user's settings tell. */
  readonly transcript: 'transcribing' | 'awaiting-trigger' | 'duration-exceeded'
}

/** What the page says about a recording that has become a note. The scene is null before that. */
export function useRecordingFinishScene(recording: LocalRecordingHandle) {
  const receipt = useStoreSelector(recording, ({ publication }) => publication?.receipt)
  const token = useAccessToken()
  const { data: settings } = useQuery({ ...settingsRepo.userSettingsQuery(token), enabled: false })
  const { noteId = '', memoId = '', completedAt, sampleCount = 0 } = receipt ?? {}
  const settledAtMs = receipt ? (completedAt ?? 0) : null

  const isOverLimit = receipt?.transcriptionDurationExceeded === true
  const limit = parseAutoTranscriptionLimit(settings?.find(({ key }) => key === AUTO_TRANSCRIPTION_LIMIT_KEY)?.value)
  const isAutomatic =
    !isOverLimit && resolveAutoTranscription(sampleCount / PCM_SAMPLE_RATE, receipt?.longAudio === true, limit)

  const { read, retry: retryNoteLoad } = useSettledNoteRead({ noteId, memoId, token, settledAtMs })
  const audioEntry = read?.audio ?? null
  // The note's page goes on with the observation that starts here.
  const audios = audioEntry && !isOverLimit ? [audioEntry] : []
  useAudioProcessing({
    noteId,
    token,
    audios,
    role: 'owner',
    recordingCompletedAt: isAutomatic ? completedAt : undefined,
  })

  const expected = isAutomatic ? 'transcribing' : 'awaiting-trigger'
  const transcript = isOverLimit ? 'duration-exceeded' : expected
  const scene: RecordingFinishScene = { noteId, noteTitle: read?.noteTitle ?? '', audioEntry, transcript }
  return { scene: receipt ? scene : null, retryNoteLoad }
}
