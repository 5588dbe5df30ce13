/*
 * Checks the byte arithmetic of PCM payloads with worked numbers: alignment to whole samples,
 * clamping to a limit, and the plan for resuming after a short last frame.
 */
import { expect, test } from 'vitest'
import { alignPcmPayload, planPcmResumeTail, resolveClampedAlignedPcmBytes } from './pcm-geometry'
import { vaultErr, vaultOk } from './vault-result'

test('a payload is cut down to whole samples, and a short last frame counts', () => {
  // A stereo sample pair takes 4 bytes, so one byte is left over, and 12,800 bytes are exactly one
  // frame.
  expect(alignPcmPayload(12_801, 2)).toMatchObject({
    alignedPayloadBytes: 12_800,
    needsTailRepair: true,
    totalFrames: 1,
    tailBytes: 0,
  })
  expect(alignPcmPayload(6402, 1)).toMatchObject({
    totalFrames: 2,
    tailBytes: 2,
    sampleCount: 3201,
    durationMs: 200.0625,
  })
  // 7 is cut to 4, 999 is capped at the 100 available, and a fraction is rejected.
  expect([7, 999, 1.5].map((limit) => resolveClampedAlignedPcmBytes(limit, 100, 2))).toEqual([
    vaultOk(4),
    vaultOk(100),
    vaultErr('invalid-key'),
  ])
})

test.each([
  [0, 0, 0, vaultOk({ requiredBytes: 0, tailSlice: null })],
  [2, 0, 20_000, vaultOk({ requiredBytes: 12_800, tailSlice: null })],
  [3, 100, 12_900, vaultOk({ requiredBytes: 12_900, tailSlice: { start: 12_800, end: 12_900 } })],
  [3, 100, 12_899, vaultErr('corrupted')],
  [0, 2, 100, vaultErr('invalid-key')],
  [1, 101, 6400, vaultErr('invalid-key')],
  [1, 6400, 6400, vaultErr('invalid-key')],
])('resuming %i mono frames with a tail of %i on %i bytes', (totalFrames, tailBytes, payloadBytes, plan) => {
  // With 6400 bytes per mono frame, three frames with a tail of 100 need 2 × 6400 + 100 = 12,900
  // bytes.
  expect(planPcmResumeTail({ totalFrames, tailBytes }, payloadBytes, 1)).toEqual(plan)
})
