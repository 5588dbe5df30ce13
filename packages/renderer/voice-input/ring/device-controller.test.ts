import { expect, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import type { IpcReply } from '#shared/ipc/reply'
import { DEFAULT_VOICE_INPUT_RING_SNAPSHOT, type RingFleetSnapshot } from '#shared/ring-domain/ring-snapshot'
import { createRingDeviceController } from './device-controller'

const revision = (number: number): RingFleetSnapshot => ({ ...DEFAULT_VOICE_INPUT_RING_SNAPSHOT, revision: number })

function startController() {
  const first = createDeferred<IpcReply<RingFleetSnapshot>>()
  const executeRingCommand = vi.fn(async () => ({ ok: true, snapshot: revision(5) }) as const)
  let push = (_snapshot: RingFleetSnapshot) => {}
  const controller = createRingDeviceController(() => ({
    getRingSnapshot: () => first.promise,
    onRingSnapshot(listener) {
      push = listener
      return () => {}
    },
    executeRingCommand,
  }))
  const stop = controller.follow()
  const heldRevision = () => controller.fleet.get().snapshot.revision
  return { controller, executeRingCommand, first, push, stop, heldRevision }
}

test('shows the newest snapshot, in whatever order they arrive', async () => {
  const { controller, first, push, stop, heldRevision } = startController()
  push(revision(4))
  first.resolve({ success: true, data: revision(3) })
  await vi.waitFor(() => expect(controller.fleet.get().isLoading).toBe(false))
  expect(heldRevision()).toBe(4)

  await controller.actions.startScan()
  push(revision(4))
  expect(heldRevision()).toBe(5)
  stop()
  push(revision(6))
  expect(heldRevision()).toBe(5)
})

test('a failing core ends the loading and fails commands without an exception', async () => {
  const { controller, executeRingCommand, first } = startController()
  first.reject(new Error('The core is gone'))
  await vi.waitFor(() => expect(controller.fleet.get().isLoading).toBe(false))
  executeRingCommand.mockRejectedValueOnce(new Error('The core is gone'))
  expect(await controller.actions.disconnect('a')).toEqual({ ok: false, code: 'RING_DISCONNECTED' })
})
