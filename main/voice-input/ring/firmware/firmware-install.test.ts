import { expect, test } from 'vitest'
import type { RingLink } from '../link/ring-link'
import { assertReadyToUpdate, type FirmwareInstallOptions } from './firmware-install'
import type { RingFirmwareSlot } from './firmware-slot'

test.each([
  { ring: 'a charged ring at rest', refusal: null },
  { ring: 'a ring that dictates', sessionActive: true, refusal: 'RING_BUSY' },
  { ring: 'a ring that a recording listens to', isRecording: true, refusal: 'RING_BUSY' },
  { ring: 'a ring that is being renamed', phase: 'renaming', refusal: 'RING_BUSY' },
  { ring: 'a ring out of reach', isReady: false, refusal: 'RING_FIRMWARE_UPDATE_FAILED' },
  { ring: 'a nearly empty ring', batteryPercent: 5, refusal: 'RING_BATTERY_TOO_LOW' },
])('an update of $ring: $refusal', (given) => {
  const { sessionActive = false, isRecording = false, phase = 'ready', isReady = true, batteryPercent = 80 } = given
  const state = { sessionActive, batteryPercent, phase: { kind: phase } }
  const link = { id: 'ring', getState: () => state, isReady: () => isReady } as unknown as RingLink
  const options = { isRecordingActive: () => isRecording } as unknown as FirmwareInstallOptions
  const slot = { link, signal: new AbortController().signal } as RingFirmwareSlot
  const update = () => assertReadyToUpdate(options, slot)
  if (given.refusal === null) expect(update).not.toThrow()
  else expect(update).toThrow(expect.objectContaining({ code: given.refusal }))
})
