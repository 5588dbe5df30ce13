/*
 * Runs the real arbitrator on fake timers against a fake port, so that seconds of scanning and
 * probing pass at once. The port and the lock users write to `steps`, and a registered participant
 * writes to `notices`, so the tests mostly compare the order of entries. Outcomes are turned into
 * short strings, which lets one assertion cover successes and failures together. The cases go from
 * queue order and preemption through scan results and silent workers to blockers, probes and
 * destruction.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { never, refuse } from '../fake-sdk.fixture'
import { systemRingClock } from '../ports'
import { createRecordedReports } from '../recorded-reports.fixture'
import { createRingRadioArbitrator } from './radio-arbitrator'
import type { RingRadioPriority } from './radio-lock'
import type { RingBlePort } from './ring-ble-port'

const BLUETOOTH_OFF = new Error('Bluetooth is off.')
/**
 * Moves the fake clock and lets promise callbacks run in between. Without an argument no time
 * passes, and only work that is already due gets done.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
/**
 * Gives "ok", the abort reason or the error message, and does not reject. A test can therefore
 * start work that will fail and await it much later without an unhandled rejection.
 */
const reasonOf = (work: Promise<unknown>) =>
  work.then(
    () => 'ok',
    (error) => error.reason ?? error.message,
  )
const device = (id: string, rssi: number, isCharger = false) => ({
  id,
  name: id,
  rssi,
  isRing: true,
  isCharger,
  macAddress: null,
  protocolVersion: null,
})

afterEach(() => vi.useRealTimers())

/**
 * The fake `scan` resolves at once, which means that scanning has started and not that it is over.
 * The scan window then stays open until its time is up, it is complete, it fails or it is aborted.
 */
function setUp() {
  vi.useFakeTimers()
  const steps: string[] = []
  const port = {
    scan: vi.fn<RingBlePort['scan']>(async () => void steps.push('scan')),
    stopScan: vi.fn(async () => void steps.push('stop')),
  }
  const notices: string[] = []
  const arbitrator = createRingRadioArbitrator({
    port,
    clock: systemRingClock,
    reporter: createRecordedReports().reporter,
    // The brackets show where a batch starts and ends, so a test can see that notices fall inside
    // one.
    onBatchTransition(batch) {
      notices.push('[')
      batch()
      notices.push(']')
    },
  })
  arbitrator.registerParticipant({
    onRadioBlocked: (blocker) => notices.push(blocker),
    onRadioRecovered: () => notices.push('recovered'),
    onSystemSuspend: () => notices.push('suspend'),
    onSystemResume: () => notices.push('resume'),
  })
  // Logs the name only once the lock is granted, so `steps` shows the order of service and not the
  // order of the requests.
  const use = (name: string, priority: RingRadioPriority, signal?: AbortSignal) =>
    reasonOf(arbitrator.withRadioLock({ priority, signal }, async () => steps.push(name)))
  return { arbitrator, port, steps, notices, use }
}

test('serves waiters by priority and then by arrival, without those that gave up', async () => {
  const { arbitrator, steps, use } = setUp()
  const holder = createDeferred()
  const impatient = new AbortController()
  void arbitrator.withRadioLock({ priority: 'background' }, () => holder.promise)
  const waiters = [use('last', 'background'), use('normal', 'normal'), use('A', 'foreground'), use('B', 'foreground')]
  const gone = use('gone', 'foreground', impatient.signal)
  impatient.abort()
  // The holder is no scan, so this neither aborts it nor waits for it. `steps` is still empty
  // because the holder has the radio until it is resolved.
  await arbitrator.cancelActiveScan()
  expect([await gone, steps]).toEqual(['cancelled', []])
  holder.resolve()
  await Promise.all(waiters)
  expect(steps).toEqual(['A', 'B', 'normal', 'last'])
})

test('a foreground request preempts background scans only, and starts after the scan has stopped', async () => {
  const { arbitrator, steps, use } = setUp()
  const scans = (['background', 'background'] as const).map((priority) =>
    reasonOf(arbitrator.collectScan({ priority })),
  )
  // Lets the first background scan start while the second waits, so that preemption is tried on a
  // running scan and on a queued one.
  await pass()
  scans.push(reasonOf(arbitrator.collectScan({ priority: 'normal' })))
  await use('connect', 'foreground')
  // The first "stop" comes before the scan starts, and the second is its cleanup, which has to
  // finish before "connect" gets the radio. The normal scan runs after that, so only four entries
  // are compared.
  expect(steps.slice(0, 4)).toEqual(['stop', 'scan', 'stop', 'connect'])
  // The default window lasts 5000 ms, so the normal scan ends by itself and resolves.
  await pass(5000)
  expect(await Promise.all(scans)).toEqual(['preempted', 'preempted', 'ok'])
})

test('a scan returns each ring once, strongest first, and no chargers', async () => {
  const { arbitrator, port } = setUp()
  // Ring "a" is reported at -70 and then at -50, and must come out once with -50. "b" and "c" tie
  // at -60 and keep their order of arrival. The charger has the strongest signal, so it would lead
  // the list if it were not left out.
  const reports = [device('a', -70), device('b', -60), device('charger', -10, true), device('c', -60), device('a', -50)]
  port.scan.mockImplementation(async (onDevice) => {
    for (const report of reports) onDevice(report)
  })
  // Three rings complete the window, so the scan ends although the fake clock does not move.
  const found = await arbitrator.collectScan({ isComplete: (devices) => devices.length === 3 })
  expect(found.map(({ id, rssi }) => `${id}${rssi}`)).toEqual(['a-50', 'b-60', 'c-60'])
})

test('a worker that answers nothing does not keep the radio', async () => {
  const { arbitrator, port, use } = setUp()
  // Neither starting nor stopping ever settles, so only time limits can free the lock for
  // "connect".
  port.scan.mockImplementation(never)
  port.stopScan.mockImplementation(never)
  const outcomes = Promise.all([reasonOf(arbitrator.collectScan()), use('connect', 'foreground')])
  await pass(30_000)
  expect(await outcomes).toEqual(['Timed out waiting for the ring.', 'ok'])
})

test('Bluetooth going off ends the scan, and is probed every 3 s and on waking until it is back', async () => {
  const { arbitrator, port, notices } = setUp()
  const scan = reasonOf(arbitrator.collectScan())
  await pass(100)
  // The second argument of `scan` is its error listener, so this reports a failure in the middle
  // of a running scan.
  port.scan.mock.lastCall?.[1]?.(BLUETOOTH_OFF)
  // Clearing the calls leaves only probes to be counted below.
  port.scan.mockClear().mockImplementation(refuse(BLUETOOTH_OFF))
  expect(await scan).toBe('Bluetooth is off.')
  // The probes at 3000 and 6000 ms have run, and the one at 9000 ms is still 1 ms away, which
  // makes two calls.
  await pass(8999)
  expect(port.scan).toHaveBeenCalledTimes(2)

  port.scan.mockResolvedValue()
  arbitrator.onSystemResume()
  await pass()
  // Waking with a blocker leads to a probe and then to "recovered", not to "resume". No timer is
  // left, as the recovery has disarmed the next probe.
  expect([notices.join(' '), vi.getTimerCount()]).toEqual(['[ powered_off ] [ recovered ]', 0])
})

test('a missing adapter ends the regular probes, and is looked for on waking and on request', async () => {
  const { arbitrator, port, notices } = setUp()
  arbitrator.notifyRadioBlocker('powered_off')
  port.scan.mockImplementation(refuse(new Error('No Bluetooth adapter')))
  await pass(60_000)
  arbitrator.onSystemResume()
  await pass(60_000)
  // The first probe, after 3 s, replaces "powered_off" with "unsupported" and ends the regular
  // probes. Waking causes the second, which finds the same blocker and so sends no further notice.
  expect([notices.join(' '), port.scan.mock.calls.length]).toEqual(['[ powered_off ] [ unsupported ]', 2])
  expect(await arbitrator.recheckRadioBlocker()).toBe('unsupported')
  port.scan.mockResolvedValue()
  expect(await arbitrator.recheckRadioBlocker()).toBeNull()
})

test('callers share one probe, and verifying applies nothing', async () => {
  const { arbitrator, port } = setUp()
  port.scan.mockImplementation(refuse(BLUETOOTH_OFF))
  const found = await Promise.all([arbitrator.verifyRadioAvailable(), arbitrator.verifyRadioAvailable()])
  expect([found, port.scan.mock.calls.length]).toEqual([['powered_off', 'powered_off'], 1])
  expect(arbitrator.getRadioBlocker()).toBeNull()
  // The error says nothing about Bluetooth, so the radio has to be probed, and this time the
  // result is applied.
  await arbitrator.probeRadioBlocker(new Error('anything'))
  expect(arbitrator.getRadioBlocker()).toBe('powered_off')
})

test('destroy fails the holder, the waiters and everybody after them', async () => {
  const { arbitrator, steps, use } = setUp()
  const outcomes = [reasonOf(arbitrator.collectScan()), use('waiter', 'normal')]
  await pass()
  arbitrator.destroy()
  expect(await Promise.all([...outcomes, use('late', 'foreground')])).toEqual(Array(3).fill('cancelled'))
  // The aborted scan still stops the port on its way out, and "waiter" is absent because it was
  // never granted the radio.
  expect(steps).toEqual(['stop', 'scan', 'stop'])
})
