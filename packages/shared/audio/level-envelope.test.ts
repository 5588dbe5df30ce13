/*
 * Feeds the envelope a simulated second of ticks at a time and checks trends and bounds rather
 * than exact curves.
 */
import { expect, test } from 'vitest'
import { type AudioLevelTick, createAudioLevelEnvelope, stepAudioLevelEnvelope } from './level-envelope'

function run(tick: Partial<AudioLevelTick>, from = createAudioLevelEnvelope()) {
  let state = from
  for (let nowMs = 0; nowMs < 1000; nowMs += 16) {
    // `tick` comes last, so a test can override even the clock.
    state = stepAudioLevelEnvelope(state, { rawRms: 0, nowMs, active: true, recording: true, ...tick })
  }
  return state
}

test('rises with speech, and returns to rest when capture stops', () => {
  const speaking = run({ rawRms: 0.2 })
  expect(speaking.barHeights[4]).toBeGreaterThan(11)
  // A silence still breathes up to 4 + 2.1 = 6.1, which leaves a little room for the fading sound.
  expect(Math.max(...run({}, speaking).barHeights)).toBeLessThan(6.2)
  expect(Math.max(...run({ recording: false }, speaking).barHeights)).toBeCloseTo(4)
})

test.each([Number.NaN, Infinity, -Infinity, -1, 1e300])('stays within its bounds when fed %d', (value) => {
  const { barHeights, barOpacities } = run({ rawRms: value, gain: value, dtMs: value, nowMs: value })
  expect(barHeights.every((height) => height >= 4 && height <= 15)).toBe(true)
  expect(barOpacities.every((opacity) => opacity >= 0.5 && opacity <= 1)).toBe(true)
})
