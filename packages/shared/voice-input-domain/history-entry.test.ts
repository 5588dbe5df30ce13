import { expect, test } from 'vitest'
import { isVoiceInputHistoryEntry, isWithinVoiceInputHistoryRetention } from './history-entry'

const entry = { id: 'a', timestamp: 1, type: 'transcription', transcribedText: 'hello' }
const audioAsset = { id: 'a'.repeat(128), format: 'wav', durationMs: 0, byteSize: 1, source: 'ring' }

test('an entry may have fields that are not known here', () => {
  const failed = { ...entry, audioAsset, transcriptionFailure: { reason: 'network', businessCode: null } }
  expect(isVoiceInputHistoryEntry({ ...failed, colour: 'red' })).toBe(true)
})

test.each([
  { selectedText: null },
  { timestamp: Number.POSITIVE_INFINITY },
  { dictationPostProcessLevel: 4 },
  { aiResult: [] },
  { audioAsset: { ...audioAsset, byteSize: 0 } },
  { audioAsset: { ...audioAsset, id: 'a'.repeat(129) } },
  { audioAsset: { ...audioAsset, id: '../a' } },
  { transcriptionFailure: { reason: 'weather' } },
])('an entry with %o is refused', (field) => {
  expect(isVoiceInputHistoryEntry({ ...entry, ...field })).toBe(false)
})

test('entries are kept for less than seven days', () => {
  const week = 604_800_000
  expect([week - 1, week].map((now) => isWithinVoiceInputHistoryRetention(0, now))).toEqual([true, false])
})
