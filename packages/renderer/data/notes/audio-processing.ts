import { type QueryClient, queryOptions } from '@tanstack/react-query'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import { AUDIO_TASK_STATUS, type AudioTask } from '#shared/backend-api/ai'
import { TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import { AudioProcessInProgressError, fetchAudioProcessStatus, startAudioProcess } from './ai-repo'
import type { Note, NoteAudio } from './model/note'
import { updateNoteAudio } from './model/update-note-audio'
import type { TranscriptionSource } from './note-audio'
import { noteKeys } from './note-keys'
import { notePollingSchedule } from './note-polling'
import { resolveAudioTranscriptionStatus, type TranscriptionObservation } from './transcription-status'

export interface AudioProcessingTarget {
  readonly noteId: string
  readonly token: string
  readonly source: TranscriptionSource
}

/** What the backend says of a recording once it has become a memo. */
export interface MemoProcessingResult {
  readonly completedAt: number
  readonly durationSeconds: number
  readonly longAudio: boolean
  readonly transcriptionDurationExceeded: boolean
}

const SLOW_POLL_MS = 30_000

const keyOf = ({ noteId, token, source }: AudioProcessingTarget) =>
  ['audio-processing', noteId, source.type, source.id, accessTokenDigest(token)] as const

const bodyOf = ({ noteId, source }: AudioProcessingTarget) => ({ noteId, sourceId: source.id, sourceType: source.type })

function beginObservation(startedAt: number): TranscriptionObservation {
  const observedAt = Date.now()
  return { requesting: false, startedAt, observedAt, attempt: 0, seenTask: false, supersededTaskStartTime: null }
}

function observeTask(previous: TranscriptionObservation, task: AudioTask | undefined): TranscriptionObservation {
  const isStarted = task !== undefined && task.status !== AUDIO_TASK_STATUS.failedOrAbsent
  const seenTask = previous.seenTask || (isStarted && task.startTime !== previous.supersededTaskStartTime)
  return { ...previous, requesting: false, observedAt: Date.now(), seenTask, task: task ?? null }
}

function patchAudio(client: QueryClient, target: AudioProcessingTarget, change: Partial<NoteAudio>): void {
  client.setQueryData<Note>(
    noteKeys.detail(target.noteId, target.token),
    (note) => note && updateNoteAudio(note, target.source.id, (audio) => ({ ...audio, ...change })),
  )
}

export function refreshNoteDetail(client: QueryClient, noteId: string, token: string): Promise<void> {
  return client.invalidateQueries({ queryKey: noteKeys.detail(noteId, token) })
}

function readAudioProcessing(client: QueryClient, target: AudioProcessingTarget) {
  return client.getQueryData<TranscriptionObservation>(keyOf(target))
}

export function audioProcessingQuery(target: AudioProcessingTarget) {
  return queryOptions({
    queryKey: keyOf(target),
    async queryFn(context): Promise<TranscriptionObservation> {
      const options = withQueryFetchReporting(context, { allowNonGet: true })
      const task = await fetchAudioProcessStatus(target.token, bodyOf(target), options)
      const previous = readAudioProcessing(context.client, target) ?? beginObservation(Date.now())
      // The transcript itself comes with the note.
      const hasCompleted = task?.status === AUDIO_TASK_STATUS.complete && previous.task?.status !== task.status
      if (hasCompleted) void refreshNoteDetail(context.client, target.noteId, target.token)
      return observeTask(previous, task)
    },
    staleTime: 0,
  })
}

/** Polls while the task is running, or its transcript is on the way. After a failed read it keeps trying, slowly. */
export function audioProcessingInterval(
  audio: NoteAudio,
  observation: TranscriptionObservation | undefined,
  isInError: boolean,
): number | false {
  if (observation?.requesting) return false
  const status = resolveAudioTranscriptionStatus({ audio, observation })
  if (status !== 'running' && status !== 'syncing') return false
  if (isInError || observation === undefined) return SLOW_POLL_MS
  return notePollingSchedule(observation.observedAt - observation.startedAt) ?? SLOW_POLL_MS
}

/** From this moment on the transcription is awaited, although nobody on this page has asked for it. */
export function seedAudioProcessing(client: QueryClient, target: AudioProcessingTarget, completedAt: number): void {
  const previous = readAudioProcessing(client, target)
  if (previous?.recordingCompletedAt === completedAt) return
  client.setQueryData(keyOf(target), {
    ...(previous ?? beginObservation(completedAt)),
    recordingCompletedAt: completedAt,
  })
}

/** Without a language the backend detects it. A task that is already running is followed instead. */
export async function startAudioProcessing(
  client: QueryClient,
  target: AudioProcessingTarget,
  language?: string,
): Promise<void> {
  const queryKey = keyOf(target)
  await client.cancelQueries({ queryKey })
  const previous = readAudioProcessing(client, target)
  if (previous?.requesting) return
  const attempt = { ...beginObservation(Date.now()), attempt: (previous?.attempt ?? 0) + 1 }
  const requested = { ...attempt, supersededTaskStartTime: previous?.task?.startTime ?? null }
  client.setQueryData(queryKey, { ...requested, requesting: true })
  try {
    const task = await startAudioProcess(target.token, { ...bodyOf(target), ...(language && { language }) })
    client.setQueryData(queryKey, task ? observeTask(requested, task) : requested)
  } catch (error) {
    const isRunning = error instanceof AudioProcessInProgressError
    client.setQueryData(queryKey, isRunning ? attempt : (previous ?? beginObservation(Date.now())))
    if (!isRunning) throw error
  }
  patchAudio(client, target, { transcriptionState: TRANSCRIPTION_STATE.transcribing })
  void refreshNoteDetail(client, target.noteId, target.token)
}

/** Reads the task and the note again, and gives the task a new time budget. Rejects when the task cannot be read. */
export async function refreshAudioProcessing(client: QueryClient, target: AudioProcessingTarget): Promise<void> {
  const previous = readAudioProcessing(client, target)
  if (previous?.requesting) return
  if (previous) client.setQueryData(keyOf(target), { ...previous, startedAt: Date.now(), observedAt: Date.now() })
  await Promise.all([
    client.fetchQuery({ ...audioProcessingQuery(target), retry: false }),
    refreshNoteDetail(client, target.noteId, target.token),
  ])
}

export function applyMemoProcessing(
  client: QueryClient,
  target: AudioProcessingTarget,
  { durationSeconds, longAudio, transcriptionDurationExceeded }: MemoProcessingResult,
): void {
  patchAudio(client, target, { duration: durationSeconds, isLong: longAudio, transcriptionDurationExceeded })
  void refreshNoteDetail(client, target.noteId, target.token)
}
