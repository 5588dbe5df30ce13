/*
 * Checks the chunk list and the byte count of a take's audio as it grows four bytes past
 * `MAX_SINGLE_FAILED_AUDIO_BYTES`.
 */
import { expect, test } from 'vitest'
import { MAX_SINGLE_FAILED_AUDIO_BYTES } from '#shared/voice-input-domain/history-entry'
import { createTakeAudio } from './take-audio'

test.each([
  { isLimited: true, keptChunks: 0 },
  { isLimited: false, keptChunks: 3 },
])('only a limited take drops audio that outgrows a failed-audio file (limited: $isLimited)', (row) => {
  const audio = createTakeAudio()
  if (row.isLimited) audio.limitRetention()
  audio.add(new Uint8Array(MAX_SINGLE_FAILED_AUDIO_BYTES))
  expect(audio.chunks.length).toBe(1)

  audio.add(new Uint8Array(2))
  audio.add(new Uint8Array(2))
  expect(audio.chunks.length).toBe(row.keptChunks)
  // The count is a running sum kept apart from the chunk list: the maximum, plus 2, plus 2.
  expect(audio.bytes).toBe(MAX_SINGLE_FAILED_AUDIO_BYTES + 4)
})
