import { useQueries, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent } from 'react'
import {
  type AudioProcessingTarget,
  audioProcessingInterval,
  audioProcessingQuery,
  refreshAudioProcessing,
  refreshNoteDetail,
  seedAudioProcessing,
  startAudioProcessing,
} from './audio-processing'
import type { NoteAudio } from './model/note'
import { audioTranscriptionSource } from './note-audio'
import {
  resolveAudioTranscriptionStatus,
  storedTranscriptionStatus,
  type TranscriptionObservation,
} from './transcription-status'

interface AudioProcessingOptions {
  readonly noteId: string | undefined
  readonly token: string
  readonly audios: readonly NoteAudio[]
  /** The reader of a shared note sees only what the note says. */
  readonly role: 'owner' | 'shared'
  /** Set when a recording has just become this audio and is transcribed without being asked. */
  readonly recordingCompletedAt?: number
}

/** The audios that share one task on the backend. */
interface SourceGroup {
  readonly target: AudioProcessingTarget
  readonly audios: [NoteAudio, ...NoteAudio[]]
}

type ProcessingQuery = { readonly state: { readonly data?: TranscriptionObservation; readonly status: string } }

const isOpen = (audio: NoteAudio) => !audio.transcriptionDurationExceeded && storedTranscriptionStatus(audio) !== 'done'
const isPending = (audio: NoteAudio) => isOpen(audio) && storedTranscriptionStatus(audio) === 'pending'
/** Only the task tells a failure from audio without speech. */
const isTracked = (audio: NoteAudio) => isOpen(audio) && !isPending(audio)

function targetOf({ noteId, token, role }: AudioProcessingOptions, audio: NoteAudio): AudioProcessingTarget | null {
  const source = audioTranscriptionSource(audio)
  return role === 'owner' && noteId && token && source ? { noteId, token, source } : null
}

function groupBySource(options: AudioProcessingOptions): SourceGroup[] {
  const groups = new Map<string, SourceGroup>()
  for (const audio of options.audios) {
    const target = targetOf(options, audio)
    if (target === null) continue
    const key = `${target.source.type}:${target.source.id}`
    const group = groups.get(key)
    if (group) group.audios.push(audio)
    else groups.set(key, { target, audios: [audio] })
  }
  return [...groups.values()]
}

function isWorthReading({ audios }: SourceGroup, observation: TranscriptionObservation | undefined): boolean {
  if (observation?.requesting) return false
  if (audios.some(isTracked)) return true
  if (observation === undefined) return false
  const isAwaited = observation.recordingCompletedAt !== undefined && audios.some(isPending)
  return observation.attempt > 0 || observation.task !== undefined || isAwaited
}

/** Follows the transcription of the audios that a screen shows. `outcomes` has an entry for each audio id. */
export function useAudioProcessing(options: AudioProcessingOptions) {
  const { noteId, token, audios, recordingCompletedAt } = options
  const client = useQueryClient()
  const groups = groupBySource(options)
  const results = useQueries({
    queries: groups.map((group) => ({
      ...audioProcessingQuery(group.target),
      enabled: ({ state }: ProcessingQuery) => isWorthReading(group, state.data),
      refetchOnWindowFocus: false,
      refetchInterval: ({ state }: ProcessingQuery) =>
        audioProcessingInterval(group.audios[0], state.data, state.status === 'error'),
    })),
  })

  const outcomes = new Map(audios.map((audio) => [audio.id, storedTranscriptionStatus(audio)]))
  const failedSourceIds = new Set<string>()
  groups.forEach((group, index) => {
    const { data: observation, isError: failedRead } = results[index] ?? {}
    for (const audio of group.audios) {
      const outcome = resolveAudioTranscriptionStatus({ audio, observation, failedRead })
      outcomes.set(audio.id, outcome)
      if (outcome === 'failed' && observation?.task) failedSourceIds.add(group.target.source.id)
    }
  })

  const followNote = useEffectEvent(() => {
    for (const { target, audios } of groups) {
      if (recordingCompletedAt !== undefined && audios.some(isOpen)) {
        seedAudioProcessing(client, target, recordingCompletedAt)
      }
      // Another window or device may have started a task, or it has ended.
      void client.invalidateQueries({ queryKey: audioProcessingQuery(target).queryKey }, { cancelRefetch: false })
    }
  })
  const storedStates = groups.map(({ target, audios }) => `${target.source.id}:${audios[0].transcriptionState}`).join()
  // biome-ignore lint/correctness/useExhaustiveDependencies: these values are what the note says about its tasks
  useEffect(() => followNote(), [noteId, token, storedStates, recordingCompletedAt])

  const failures = [...failedSourceIds].join()
  useEffect(() => {
    if (failures !== '' && noteId) void refreshNoteDetail(client, noteId, token)
  }, [client, noteId, token, failures])

  function requireTarget(audio: NoteAudio): AudioProcessingTarget {
    const target = targetOf(options, audio)
    if (target === null) throw new Error('Audio processing is unavailable')
    return target
  }

  return {
    outcomes,
    isFetching: results.some(({ isFetching }) => isFetching),
    /** Without a language the backend detects it. */
    start: async (audio: NoteAudio, language?: string) => startAudioProcessing(client, requireTarget(audio), language),
    refresh: async (audio: NoteAudio) => refreshAudioProcessing(client, requireTarget(audio)),
  }
}
