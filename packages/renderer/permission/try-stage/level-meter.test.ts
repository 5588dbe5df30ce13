import { expect, test } from 'vitest'
import { RESTING_LEVEL_METER, stepLevelMeter } from './level-meter'

test('the meter follows the voice while the key is held, and rests otherwise', () => {
  const speaking = stepLevelMeter(RESTING_LEVEL_METER, true, 0.2)
  expect(speaking.level).toBeGreaterThan(0.5)
  expect(stepLevelMeter(speaking, false, 0.2)).toMatchObject({ level: 0, floor: 0.0035 })
  expect(stepLevelMeter({ ...speaking, floor: Number.NaN }, true, Number.NaN).level).toBe(0)
})
