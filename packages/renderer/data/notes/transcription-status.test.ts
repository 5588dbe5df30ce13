/*
 * Checks as a table how the stored state of an audio and what a screen has seen of its task
 * combine into one status. Each row names only the fields that differ from a fresh observation.
 */
import { expect, test } from 'vitest'
import { AUDIO_TASK_STATUS } from '#shared/backend-api/ai'
import { TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import { resolveAudioTranscriptionStatus, type TranscriptionObservation } from './transcription-status'

const { pending, done, failed } = TRANSCRIPTION_STATE
const { failedOrAbsent, complete, organizing } = AUDIO_TASK_STATUS
/**
 * Exactly the budget, counted from a start at 0. The 60 seconds of audio would give only 30,000
 * ms, so the ten-minute minimum applies, and 599,999 is still in time.
 */
const expired = { observedAt: 600_000 }

// Start time 5 equal to the superseded one marks the old task, so its completion is ignored. A
// failed task with a start time did run and counts as failed; without one it may not exist yet.
test.each<[number, Partial<TranscriptionObservation>, string]>([
  [failed, { requesting: true }, 'running'],
  [pending, {}, 'pending'],
  [pending, { recordingCompletedAt: 1 }, 'running'],
  [failed, { recordingCompletedAt: 1 }, 'failed'],
  [pending, { attempt: 1, ...expired }, 'unconfirmed'],
  [pending, { task: null }, 'unconfirmed'],
  [pending, { task: { status: complete, startTime: 5 }, supersededTaskStartTime: 5 }, 'unconfirmed'],
  [failed, { task: { status: failedOrAbsent, errorCode: 12401 } }, 'no-speech'],
  [pending, { task: { status: failedOrAbsent, startTime: 5 }, attempt: 1 }, 'failed'],
  [pending, { task: { status: failedOrAbsent }, attempt: 1 }, 'running'],
  [done, { task: { status: failedOrAbsent } }, 'unconfirmed'],
  [pending, { task: { status: complete }, observedAt: 599_999 }, 'syncing'],
  [pending, { task: { status: complete }, ...expired }, 'unconfirmed'],
  [done, { task: { status: complete }, ...expired }, 'done'],
  [pending, { task: { status: organizing } }, 'running'],
])('stored state %i with %j shows %s', (transcriptionState, seen, status) => {
  const audio = { transcriptionState, transcriptionDurationExceeded: false, duration: 60, text: '' }
  const start = { requesting: false, observedAt: 0, startedAt: 0, attempt: 0, seenTask: false }
  // The defaults hold no `task`, so a row without it means "not read yet", unlike null.
  const observation = { ...start, supersededTaskStartTime: null, ...seen }
  expect(resolveAudioTranscriptionStatus({ audio, observation })).toBe(status)
})
