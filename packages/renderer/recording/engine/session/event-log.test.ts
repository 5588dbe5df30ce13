import { expect, test } from 'vitest'
import { createRecordingEventLog } from './event-log'

test('an hour in which nobody speaks does not push out how the recording began', () => {
  const log = createRecordingEventLog()
  const device = { deviceId: 'd1', label: 'Desk', isDefault: false }
  log.record({ type: 'LOCAL_CAPTURE_STARTED', atMs: 0, recordingId: 'r' })
  for (let atMs = 0; atMs < 3_600_000; atMs += 20_000) {
    log.record({ type: 'FRAMES_PERSISTED', atMs, upToSeq: atMs / 200 })
    log.record({ type: 'DEVICES_CHANGED', atMs, devices: [device] })
  }
  log.record({ type: 'DEVICES_CHANGED', atMs: 3_600_000, devices: [] })
  expect(log.snapshot()).toMatchObject([
    { type: 'LOCAL_CAPTURE_STARTED' },
    { type: 'FRAMES_PERSISTED' },
    { deviceCount: 1 },
    { type: 'FRAMES_PERSISTED' },
    { deviceCount: 0 },
  ])
})
