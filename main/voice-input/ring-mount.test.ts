import { expect, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { DEFAULT_VOICE_INPUT_RING_SNAPSHOT, type RingFleetSnapshot } from '#shared/ring-domain/ring-snapshot'
import type { RingRuntime, RingRuntimeOptions } from './ring/ring-runtime'
import { createSubscriptionSlot } from './ring/subscription-slot'
import { createRingMount } from './ring-mount'
import { createFakeNeighbours, microphone } from './session/fake-neighbours.fixture'
import { createVoiceInputOrchestrator } from './session/voice-input-orchestrator'

function setUp(isOn: boolean) {
  const { options } = createFakeNeighbours()
  const ringSwitch = { isOn }
  const flash = createDeferred()
  const snapshots = createSubscriptionSlot<[RingFleetSnapshot]>()
  const publish = vi.fn()
  const createRuntime = vi.fn(
    ({ initialRevision }: Pick<RingRuntimeOptions, 'initialRevision'>): RingRuntime => ({
      source: { ...microphone, kind: 'ring' },
      start: async () => {},
      executeRingCommand: vi.fn(),
      getSnapshot: () => ({ ...DEFAULT_VOICE_INPUT_RING_SNAPSHOT, revision: initialRevision }),
      subscribe: snapshots.subscribe,
      probeBluetoothPermission: vi.fn(),
      isFlashing: () => true,
      destroy: () => flash.promise,
    }),
  )
  const loadRuntime = vi.fn(async () => createRuntime)
  const mount = createRingMount({
    log: options.log,
    isEnabled: () => ringSwitch.isOn,
    loadRuntime,
    publish,
    simulateReturnKey: vi.fn(),
  })
  const session = createVoiceInputOrchestrator(options)
  return { mount, ringSwitch, flash, loadRuntime, createRuntime, snapshots, publish, session }
}

test("with the switch off, none of the ring's code is loaded", async () => {
  const { mount, session, loadRuntime } = setUp(false)
  await mount.setSession(session)
  expect(await mount.executeCommand({ type: 'start_scan' })).toEqual({ ok: false, code: 'RING_BLUETOOTH_UNSUPPORTED' })
  expect(loadRuntime).not.toHaveBeenCalled()
})

test('a second runtime waits until the first has finished its flash, and its revisions go on', async () => {
  const { mount, ringSwitch, session, flash, createRuntime } = setUp(true)
  await mount.setSession(session)
  ringSwitch.isOn = false
  const ended = mount.sync()
  ringSwitch.isOn = true
  const restarted = mount.sync()
  await new Promise(setImmediate)
  expect([createRuntime.mock.calls.length, mount.isFlashing()]).toEqual([1, true])
  flash.resolve()
  await Promise.all([ended, restarted])
  expect(createRuntime.mock.calls).toMatchObject([[{ initialRevision: 0 }], [{ initialRevision: 1 }]])
})

test('a restart after a granted permission replaces the refusal that the pages show', async () => {
  const { mount, session, flash, snapshots, publish } = setUp(true)
  await mount.setSession(session)
  snapshots.notify({ ...DEFAULT_VOICE_INPUT_RING_SNAPSHOT, revision: 1, radioBlocker: 'unauthorized' })
  flash.resolve()
  mount.restart({ probesPermission: false })
  await vi.waitFor(() => expect(publish).toHaveBeenCalledTimes(2))
  expect(publish).toHaveBeenLastCalledWith({ ...DEFAULT_VOICE_INPUT_RING_SNAPSHOT, revision: 2 })
})
