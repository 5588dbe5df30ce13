/*
 * Drives the ring client against a fake worker host under fake timers, so that worker starts,
 * posted requests, kills and fault reports can be read from arrays and a mock. A test plays the
 * worker by hand: it passes messages or an exit to the recorded listener and answers requests by
 * their id. Ids count up from 1 in the order of the calls, which is why the tests can use literal
 * ids.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { systemRingClock as clock } from '../ports'
import { createRecordedReports } from '../recorded-reports.fixture'
import type { RingWorkerRequest } from '../worker/ble-protocol'
import { createRingUtilityClient } from './utility-client'
import type { RingWorkerListener } from './worker-host'

const DEVICE = {
  id: 'a',
  name: 'A',
  rssi: -50,
  isRing: true,
  isCharger: false,
  macAddress: null,
  protocolVersion: null,
}
/**
 * Turns a promise into "ok" or its error message. The handlers are attached at once, so a request
 * that fails while the test is busy elsewhere causes no unhandled rejection.
 */
const messageOf = (work: Promise<unknown>) =>
  work.then(
    () => 'ok',
    (error) => error.message,
  )

function setUp() {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { reporter, faults } = createRecordedReports()
  const workers: RingWorkerListener[] = []
  const posted: RingWorkerRequest[] = []
  const kill = vi.fn()
  const port = createRingUtilityClient({
    reporter,
    clock,
    host: {
      startWorker(listener) {
        workers.push(listener)
        return { post: (request) => posted.push(request), kill }
      },
      getHidScreenPixels: () => ({ hidWidth: 800, hidHeight: 600 }),
      onWorkerLog() {},
    },
  })
  // A restart adds another listener, so the last entry belongs to the current worker and
  // workers[0] to the first.
  const send = (message: unknown) => workers.at(-1)?.onMessage(message)
  const succeed = (id: number) => send({ type: 'result', id, result: { kind: 'void' } })
  return { port, workers, posted, kill, faults, send, succeed }
}

test('starts one worker on first need, and posts the requests in order once it is ready', async () => {
  const { port, workers, posted, send } = setUp()
  // Without a worker there is nothing to stop or disconnect, so neither call may start one.
  await Promise.all([port.stopScan(), port.disconnect('a')])
  expect(workers).toEqual([])
  // Each call runs synchronously up to its post, so the three are queued in this order.
  void Promise.all([port.connect('a'), port.initializeGestureRecording('a', 4, 0), port.disconnect('a')])
  expect([workers.length, posted]).toEqual([1, []])
  send({ type: 'ready' })
  // The queue was emptied by the first message, so a repeated one posts nothing twice.
  send({ type: 'ready' })
  // The strict comparison would also fail on a `system` key that is present but undefined.
  expect(posted).toStrictEqual([
    { type: 'request', id: 1, method: 'connect', deviceId: 'a', hidWidth: 800, hidHeight: 600 },
    { type: 'request', id: 2, method: 'initializeGestureRecording', deviceId: 'a', touch: 4, gesture: 0 },
    { type: 'request', id: 3, method: 'disconnect', deviceId: 'a' },
  ])
})

test('passes on error codes, refuses a result of the wrong kind, and drops an invalid message', async () => {
  const { port, send, succeed } = setUp()
  const reads = Promise.allSettled([port.getBtName('a'), port.getVersion('a'), port.readRssi('a')])
  send({ type: 'error', id: 1, error: { message: 'late', code: 'ERR_RING_TIMEOUT' } })
  succeed(2)
  // The NaN message is dropped and leaves request 3 open, so the -40 after it can still answer.
  for (const rssi of [Number.NaN, -40]) send({ type: 'result', id: 3, result: { kind: 'rssi', rssi } })
  expect(await reads).toMatchObject([
    { reason: { message: 'late', code: 'ERR_RING_TIMEOUT' } },
    { reason: { message: 'Expected version payload, got void' } },
    { value: -40 },
  ])
})

test('a crash disconnects the rings it held before any caller continues, and is reported', async () => {
  const { port, workers, faults, send, succeed } = setUp()
  const heard: unknown[] = []
  port.on('stateChange', (deviceId, state) => heard.push(`${deviceId} ${state}`))
  port.on('workerUnexpectedExit', (notice) => heard.push(notice))
  const connects = Promise.allSettled(['b', 'failed', 'a'].map(port.connect))
  // Request 2 belongs to "failed", which therefore must not show up among the dropped rings.
  send({ type: 'error', id: 2, error: { message: 'no' } })
  for (const id of [1, 3]) succeed(id)
  await connects

  const read = messageOf(port.getVersion('a'))
  // The exit rejects the read and notifies the listeners in one synchronous step. The code
  // awaiting the read continues later, so its message is heard last.
  workers[0]?.onExit(-11)
  heard.push(await read)
  expect(heard).toEqual([
    'b disconnected',
    'a disconnected',
    { exitedGeneration: 1, nextGeneration: 2, exitCode: -11, droppedDeviceIds: ['b', 'a'] },
    'Ring BLE utility process exited unexpectedly (code=-11, generation=1).',
  ])
  expect(faults).toMatchObject([{ dedupKey: 'ring:worker_unexpected_exit:exit_neg_11:worker_gen_1' }])
})

test('a late confirmation of a stop leaves the next scan its listeners', async () => {
  const { port, send, succeed } = setUp()
  const onDevice = vi.fn()
  const requests = Promise.all([port.scan(() => {}), port.stopScan(), port.scan(onDevice)])
  // Result 2 confirms the stop when the second scan has already replaced the listeners.
  for (const id of [1, 2, 3]) succeed(id)
  await requests
  send({ type: 'discover', device: DEVICE })
  expect(onDevice).toHaveBeenCalledExactlyOnceWith(DEVICE)
})

test('a restart tells the owners that their rings are gone', async () => {
  const { port, succeed } = setUp()
  const onStateChange = vi.fn()
  port.on('stateChange', onStateChange)
  const connected = port.connect('a')
  succeed(1)
  await connected
  // The end of a terminated worker sends no state change itself, so the single call comes from the
  // restart.
  port.restartWorker()
  expect(onStateChange).toHaveBeenCalledExactlyOnceWith('a', 'disconnected')
})

const passSeconds = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

test('a worker that hangs is killed, a slow one is not', async () => {
  const { port, kill, send } = setUp()
  void port.connect('a')
  send({ type: 'ready' })
  // Pings go out at 10 and 20 seconds. The message at 29 resets the count, the pings at 30 and 40
  // stay unanswered, and the kill follows at 50.
  await passSeconds(29)
  send({ type: 'discover', device: DEVICE })
  await passSeconds(20)
  expect(kill).not.toHaveBeenCalled()
  await passSeconds(1)
  expect(kill).toHaveBeenCalled()
})

test('so is one that never gets ready', async () => {
  const { port, kill } = setUp()
  void port.connect('a')
  // No ping is posted before the worker is ready, but the ticks at 10 and 20 seconds count as
  // unanswered, so the one at 30 kills.
  await passSeconds(29)
  expect(kill).not.toHaveBeenCalled()
  await passSeconds(1)
  expect(kill).toHaveBeenCalled()
})

test('nothing ends the worker during a flash, except one that it cannot cancel', async () => {
  const { port, kill, send, succeed } = setUp()
  const stuck = messageOf(port.updateFirmware('a', new Uint8Array(1)))
  const healthy = port.updateFirmware('b', new Uint8Array(1))
  send({ type: 'ready' })
  // A silent worker would be killed after 30 seconds if no update were running.
  await passSeconds(60)
  // Ring b is still flashing, so the restart waits until its update has settled.
  port.abandonFirmwareUpdate('a')
  expect(kill).not.toHaveBeenCalled()
  succeed(2)
  await healthy
  expect(await stuck).toBe('Ring BLE utility process terminated (code=0, generation=1).')
  expect(kill).toHaveBeenCalledOnce()
})

test('restart and destroy kill the worker without a report', async () => {
  const { port, workers, kill, faults } = setUp()
  const first = messageOf(port.connect('a'))
  port.restartWorker()
  const second = messageOf(port.connect('a'))
  // This run has already ended, so its exit code 9 is ignored and causes no fault.
  workers[0]?.onExit(9)
  port.destroy()
  // The first call has already dropped the channel, so this one kills nothing.
  port.destroy()
  expect(await Promise.all([first, second, messageOf(port.connect('a')), messageOf(port.disconnect('a'))])).toEqual([
    'Ring BLE utility process terminated (code=0, generation=1).',
    'Ring BLE utility process terminated (code=0, generation=2).',
    'Ring BLE utility process was destroyed.',
    'ok',
  ])
  expect([kill.mock.calls.length, faults]).toEqual([2, []])
})
