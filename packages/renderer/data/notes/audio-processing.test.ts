import { expect, test } from 'vitest'
import { AUDIO_TASK_STATUS } from '#shared/backend-api/ai'
import { audioProcessingInterval } from './audio-processing'
import { adaptNoteDetail } from './model/adapt-note-detail'
import { mapNoteDto } from './model/map-note-dto'
import { findMemoAudio } from './note-audio'

const note = mapNoteDto(adaptNoteDetail({ noteId: 'n', memoDetails: [{ memoId: 'm', duration: 30, state: 0 }] }), {})
const begun = {
  requesting: false,
  startedAt: 0,
  observedAt: 0,
  attempt: 1,
  seenTask: true,
  supersededTaskStartTime: null,
}
const taskIn = (status: number) => ({ ...begun, task: { status, startTime: 5 } })

test.each([
  ['nobody has asked for a transcript', undefined, false, false],
  ['the request is on its way', { ...begun, requesting: true }, false, false],
  ['the task runs', taskIn(AUDIO_TASK_STATUS.transcribing), false, 1000],
  ['the task runs and cannot be read', taskIn(AUDIO_TASK_STATUS.transcribing), true, 30_000],
  ['the note lacks the finished transcript', taskIn(AUDIO_TASK_STATUS.complete), false, 1000],
  ['the task has failed', taskIn(AUDIO_TASK_STATUS.failedOrAbsent), false, false],
  ['the time is up', { ...taskIn(AUDIO_TASK_STATUS.transcribing), observedAt: 3_600_000 }, false, false],
])('polling when %s', (_name, observation, isInError, interval) => {
  const audio = findMemoAudio(note, 'm')
  expect(audio && audioProcessingInterval(audio, observation, isInError)).toBe(interval)
})
