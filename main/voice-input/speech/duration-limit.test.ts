/*
 * Pins the arithmetic of the duration limits: how a limit is parsed, where a take stops and warns,
 * how a chunk is cut and when audio counts as at the limit.
 */
import { expect, test } from 'vitest'
import {
  clampPcmChunkByteLength,
  computeDurationBudgetPlan,
  isAudioDurationLikelyAtLimit,
  parseDictationMaxDurationSeconds,
} from './duration-limit'

test.each([
  [90.9, 90],
  [' 90 ', 90],
  ['0x10', 16],
  [0.5, null],
  [-5, null],
  ['', null],
  ['soon', null],
  [true, null],
])('the limit %j is %j', (value, seconds) => {
  expect(parseDictationMaxDurationSeconds(value)).toBe(seconds)
})

// For 60 s, 1,920,000 bytes less the 1.5 s margin of 48,000 give the stop; the 12 s lead takes off
// 384,000 more. For 10 s the lead is 320,000 bytes, beyond the stop, so there is no warning.
test.each([
  { limit: 1, safeStopBytes: 25_600 },
  { limit: 10, safeStopBytes: 272_000 },
  { limit: 60, safeStopBytes: 1_872_000, warning: { leadSeconds: 12, triggerBytes: 1_488_000 } },
  { limit: 119, safeStopBytes: 3_760_000, warning: { leadSeconds: 23, triggerBytes: 3_024_000 } },
  { limit: 120, safeStopBytes: 3_792_000, warning: { leadSeconds: 60, triggerBytes: 1_872_000 } },
])('a limit of $limit s stops at $safeStopBytes bytes', ({ limit, safeStopBytes, warning }) => {
  const plan = computeDurationBudgetPlan(limit)
  expect([plan?.safeStopBytes, plan?.warning]).toEqual([safeStopBytes, warning])
})

test('the chunk that crosses the stop is cut there, the next one to nothing', () => {
  expect(clampPcmChunkByteLength(7000, 1_870_000, 1_872_000)).toBe(2000)
  expect(clampPcmChunkByteLength(7000, 1_872_000, 1_872_000)).toBe(0)
})

test('audio counts as at the limit from 1.5 s before it', () => {
  expect([58_499, 58_500].map((durationMs) => isAudioDurationLikelyAtLimit(durationMs, 60))).toEqual([false, true])
  // A 1 s limit puts the threshold at -500 ms, so any positive duration counts.
  expect(isAudioDurationLikelyAtLimit(1, 1)).toBe(true)
})
