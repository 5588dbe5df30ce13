import { expect, test } from 'vitest'
import { formatRecordingPosition, formatRecordingRemaining } from './playback-times'

test.each([
  [0.2, 0.5, '00:00.2', '-00:00.3'],
  [0.4, 1, '00:00', '-00:01'],
  [3.7, 10.4, '00:03', '-00:08'],
  [10, 10, '00:10', '00:00'],
  [0, Number.NaN, '00:00', '00:00'],
])('%d s of %d s read %s and %s', (position, duration, ...texts) => {
  expect([formatRecordingPosition(position, duration), formatRecordingRemaining(position, duration)]).toEqual(texts)
})
