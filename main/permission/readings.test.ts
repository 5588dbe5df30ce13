/*
 * Checks how `createPermissionOs` combines what this process can read itself with what the native
 * helper saw. `setUp` builds it for a Mac where the media devices are denied and accessibility is
 * not trusted, so a full pass needs the helper; each test overrides only what it is about. The
 * helper is a mock whose single runs can be made to fail or to finish late.
 */
import { expect, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { DEFERRED_VERDICT } from '#shared/permission-domain/grant'
import { PERMISSION_KEYS } from '#shared/permission-domain/registry'
import type { NativeReading } from './native-reading'
import { createPermissionOs, isSystemAudioSupported, type PermissionOsOptions } from './readings'

function setUp(options: Partial<PermissionOsOptions> = {}) {
  const runNativeRead = vi.fn(
    async (): Promise<NativeReading> => ({ cells: { accessibility: 'denied', bluetooth: 'granted' } }),
  )
  const onNativeFailure = vi.fn()
  const system = createPermissionOs({
    platform: { os: 'mac', osVersion: '15.0' },
    systemPreferences: {
      getMediaAccessStatus: () => 'denied',
      askForMediaAccess: async () => false,
      isTrustedAccessibilityClient: () => false,
    },
    runNativeRead,
    onNativeFailure,
    noteStaleAccessibility: () => {},
    isRingEnabled: () => true,
    hasUse: () => true,
    restartHelpers: () => {},
    requestSystemAudio: async () => DEFERRED_VERDICT,
    ...options,
  })
  return { system, runNativeRead, onNativeFailure }
}

test('one pass runs the helper once; its failure leaves what it saw last', async () => {
  const { system, runNativeRead, onNativeFailure } = setUp()
  // The first run fails before the helper has ever reported, so there are no cells to fall back
  // on. Accessibility then rests on the untrusted answer of this process, and Bluetooth has
  // nothing to go by.
  runNativeRead.mockResolvedValueOnce({ failure: 'helper-missing' })
  expect(await system.readAll()).toMatchObject({ accessibility: 'not-determined', bluetooth: 'unreadable' })

  const seen = {
    microphone: 'denied',
    accessibility: 'denied',
    systemAudio: 'unreadable',
    bluetooth: 'granted',
    camera: 'denied',
  }
  expect(await system.readAll()).toEqual(seen)
  runNativeRead.mockResolvedValueOnce({ failure: 'helper-protocol' })
  // The cells of the second run survive the failure of the third.
  expect(await system.readAll()).toEqual(seen)
  expect(system.read('bluetooth')).toBe('granted')
  // Three passes make three runs, although two permissions need the helper in each pass. The
  // single `read` above used the stored cells and started none.
  expect(runNativeRead).toHaveBeenCalledTimes(3)
  expect(onNativeFailure.mock.calls).toEqual([['helper-missing'], ['helper-protocol']])
})

test('a run that was overtaken changes nothing', async () => {
  const { system, runNativeRead } = setUp()
  const slow = createDeferred<NativeReading>()
  // Run 1 waits on the deferred while run 2 completes and is stored. When run 1 resolves, 1 is not
  // greater than 2, so its cells are discarded and its caller gets those of run 2.
  runNativeRead.mockReturnValueOnce(slow.promise)
  const overtaken = system.readAll()
  await system.readAll()
  slow.resolve({ cells: { accessibility: 'not-determined', bluetooth: 'denied' } })
  expect(await overtaken).toMatchObject({ accessibility: 'denied', bluetooth: 'granted' })
})

test('the helper is not run when the answer is already known', async () => {
  const { system, runNativeRead } = setUp({
    // With the ring off, Bluetooth is unsupported without a look at its cell, and a trusted
    // accessibility client needs no second opinion. Neither calls `readCell`, so the pass ends
    // before the helper.
    isRingEnabled: () => false,
    systemPreferences: {
      getMediaAccessStatus: () => 'granted',
      askForMediaAccess: async () => true,
      isTrustedAccessibilityClient: () => true,
    },
  })
  expect(await system.readAll()).toMatchObject({ accessibility: 'granted', bluetooth: 'unsupported' })
  expect(runNativeRead).not.toHaveBeenCalled()
})

test('outside macOS nothing is read or refused', async () => {
  const { system } = setUp({ platform: { os: 'win', osVersion: '11' } })
  expect(new Set(Object.values(await system.readAll()))).toEqual(new Set(['unsupported']))
  // A deferred verdict is not a refusal, so callers that only act on a settled no let the request
  // through.
  expect(await Promise.all(PERMISSION_KEYS.map(system.request))).toEqual(PERMISSION_KEYS.map(() => DEFERRED_VERDICT))
})

// The first part that differs from 14.2.0 decides: 14.1.9 fails at 1 against 2, and the 9 is not
// looked at. Missing parts count as 0, so 14.2 equals the minimum and passes.
test.each([
  ['14.1.9', false],
  ['14.2', true],
  ['15', true],
  ['13.7', false],
])('system audio on macOS %s: %s', (version, isSupported) => {
  expect(isSystemAudioSupported(version)).toBe(isSupported)
})
