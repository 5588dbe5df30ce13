import { expect, test, vi } from 'vitest'
import { needsMicrophoneGate, probeMicrophoneAccess } from './microphone'

const failure = (name: string) => Object.assign(new Error('no'), { name })

test.each([
  { name: 'NotAllowedError', status: 'denied' },
  { name: 'SecurityError', status: 'denied' },
  { name: 'NotFoundError', status: 'unknown' },
])('a microphone that fails with $name is $status', async ({ name, status }) => {
  const getUserMedia = vi.fn().mockRejectedValue(failure(name))
  expect(await probeMicrophoneAccess({ getUserMedia })).toEqual({ granted: false, status })
})

test('the probe does not keep the microphone open', async () => {
  const stop = vi.fn()
  const stream = { getTracks: () => [{ stop }, { stop }] } as unknown as MediaStream
  expect(await probeMicrophoneAccess({ getUserMedia: async () => stream })).toEqual({
    granted: true,
    status: 'granted',
  })
  expect(stop).toHaveBeenCalledTimes(2)
})

test.each([
  { isDesktop: true, isMac: true, confirmed: true, reading: 'granted', gate: false },
  { isDesktop: true, isMac: true, confirmed: false, reading: 'granted', gate: true },
  { isDesktop: true, isMac: true, confirmed: true, reading: 'denied', gate: true },
  { isDesktop: true, isMac: false, confirmed: false, reading: 'denied', gate: false },
  { isDesktop: false, isMac: false, confirmed: true, reading: 'unreadable', gate: true },
] as const)('%o', ({ gate, confirmed, reading, ...platform }) => {
  expect(needsMicrophoneGate(platform, confirmed, reading)).toBe(gate)
})
