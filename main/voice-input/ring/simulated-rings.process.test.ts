/*
 * Exercises the radio client, the arbitrator and the link against the real worker and a simulated
 * ring, each in its own process. The programs are built once for all tests, and tests that need a
 * ring start a simulator on a socket of their own. Commands to the simulator change the world, and
 * the test then waits for the effect. Time is real here, so such effects are polled and not read
 * once.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { strToU8, zipSync } from 'fflate'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { pcmToWav } from '#shared/audio/wav'
import { classifyRingRadioBlocker } from '#shared/ring-domain/scan-failure'
import { discoveredToCandidate } from './link/link-identity'
import { createRingLink } from './link/ring-link'
import type { RingLinkOptions } from './link/ring-link-kernel'
import { systemRingClock as clock, pcm16ToLittleEndianBuffer } from './ports'
import { createRingRadioArbitrator } from './radio/radio-arbitrator'
import { createRingUtilityClient } from './radio/utility-client'
import { createRecordedReports } from './recorded-reports.fixture'
import { buildRingPrograms, createChildWorkerHost, startSimulator } from './simulated-rings.fixture'
import { classifyRingDfuFailureReason } from './telemetry/dfu-failures'

/**
 * An upper limit and not a waiting time: polls end as soon as they match, and scans as soon as
 * enough rings are found.
 */
const UNTIL_DONE_MS = 60_000
/**
 * The short delays let reconnects, keep-alives and rename timeouts happen within a fraction of a
 * second.
 */
const timings = {
  scanDurationMs: UNTIL_DONE_MS,
  fastReconnectBaseDelayMs: 20,
  keepAliveIntervalMs: 50,
  rssiSampleIntervalMs: 50,
  renameDisconnectGraceMs: 50,
  renameDisconnectTimeoutMs: 100,
}
/**
 * Takes a function, because the value has to be read again on each try. That is why `link.getView`
 * is passed without being called.
 */
const eventually = <Value>(read: () => Value) => expect.poll(read, { timeout: UNTIL_DONE_MS })

/**
 * Filled in by `beforeAll`, so it may be read inside a test but not while the module loads.
 */
let folder = ''
let socketCount = 0

beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'rings-'))
  await buildRingPrograms(folder)
})
afterAll(() => rm(folder, { recursive: true, force: true }))

/**
 * Builds one core: a worker host, its client and the arbitrator on top. A second call with the
 * same `env` gives a second core that shares the simulator, as after a restart.
 */
function startCore(env: NodeJS.ProcessEnv) {
  const { reporter, faults, breadcrumbs } = createRecordedReports()
  const { host, children } = createChildWorkerHost(folder, env)
  const port = createRingUtilityClient({ host, clock, reporter })
  const arbitrator = createRingRadioArbitrator({ port, clock, reporter, radioRecoveryIntervalMs: 50 })
  const scanFor = (count: number) =>
    arbitrator.collectScan({ durationMs: UNTIL_DONE_MS, isComplete: (devices) => devices.length >= count })
  // The arbitrator uses the port, so it is destroyed first.
  onTestFinished(() => {
    arbitrator.destroy()
    port.destroy()
  })

  async function connectStrongest(options: Partial<RingLinkOptions> = {}) {
    // Takes the first device of the scan. A test with several rings moves the others out of range
    // beforehand.
    const [device] = await scanFor(1)
    if (device === undefined) throw new Error('No ring was found.')
    const candidate = discoveredToCandidate(device)
    // `options` comes last, so a test can replace any of the defaults.
    const link = createRingLink({ port, arbitrator, clock, reporter, candidate, timings, ...options })
    onTestFinished(link.destroy)
    await link.connect(candidate)
    return { link, bluetoothId: device.id }
  }
  return { port, children, faults, breadcrumbs, scanFor, connectStrongest }
}

const NEW_FIRMWARE = zipSync({ 'manifest.json': strToU8('{"version":"2.0.0"}') })

async function startWithRing() {
  // The counter gives each test its own socket, `1.sock`, `2.sock` and so on, since they share one
  // folder.
  const socketPath = path.join(folder, `${++socketCount}.sock`)
  const command = await startSimulator(folder, socketPath)
  await command('add a Anna')
  const env = { TESSALOOM_RING_SOCKET: socketPath }
  return { command, env, ...startCore(env) }
}

test('a ring stays connected through distance, Bluetooth going off and a killed worker', async () => {
  const { command, port, children, faults, breadcrumbs, scanFor, connectStrongest } = await startWithRing()
  for (const line of ['add b', 'near b -80', 'set b mac hidden']) await command(line)
  const { macAddress } = JSON.parse(await command('show a'))
  expect(await scanFor(2)).toMatchObject([
    { name: 'Anna', macAddress, protocolVersion: 2 },
    { name: 'corvelle', macAddress: null },
  ])
  // Leaves the first ring as the only one that the next scan can find.
  await command('far b')
  const { link } = await connectStrongest()
  for (const line of ['battery a 42 charging', 'near a -66']) await command(line)
  await eventually(link.getView).toMatchObject({ id: macAddress, batteryPercent: 42, isCharging: true, rssi: -66 })

  await command('far a')
  // The loss has to be seen before the ring comes back. Otherwise `isReady` could still be true
  // from the old connection and the next check would prove nothing.
  await eventually(link.getView).toMatchObject({ connectionState: 'reconnecting' })
  await command('near a')
  await eventually(link.isReady).toBe(true)

  await command('radio off')
  await eventually(link.getView).toMatchObject({ errorCode: 'RING_BLUETOOTH_OFF' })
  await command('radio on')
  await eventually(link.isReady).toBe(true)

  // Subscribed just before the kill, so the list holds only the changes that the kill causes.
  const states: string[] = []
  port.on('stateChange', (_, state) => states.push(state))
  children[0]?.kill('SIGKILL')
  // The fourth connection: the first one, then one each after the distance, the radio and the
  // killed worker.
  await eventually(link.getState).toMatchObject({ connectionGeneration: 4 })
  expect([states, children.length]).toEqual([['disconnected', 'connected'], 2])
  // The host reports a death by signal as exit code 1, hence this key.
  expect(faults.map(({ key }) => key)).toEqual([['worker_unexpected_exit', 'exit_code_1']])
  // Reports may tell what happened, but neither the ring's name nor its address.
  expect(JSON.stringify([faults, breadcrumbs])).not.toMatch(new RegExp(`Anna|${macAddress}`))
})

test('each way in which a ring takes a new name ends online', async () => {
  const { command, connectStrongest } = await startWithRing()
  const { link } = await connectStrongest()
  const outcomes: Record<string, string> = {}
  // Each behaviour is also the new name, so the name at the end tells which rename took effect
  // last. The order matters: `keep` and `reject` fail and leave the name `silent` from the round
  // before.
  for (const behaviour of ['confirm', 'drop', 'silent', 'keep', 'reject']) {
    await command(`set a rename ${behaviour}`)
    const outcome = await link.rename(behaviour).then(
      () => 'ok',
      (error) => error.code,
    )
    outcomes[behaviour] = `${outcome}, ${link.getView().connectionState} as ${link.getView().name}`
  }
  expect(outcomes).toEqual({
    confirm: 'ok, online as confirm',
    drop: 'ok, online as drop',
    silent: 'ok, online as silent',
    keep: 'RING_RENAME_TIMEOUT, online as silent',
    reject: 'RING_RENAME_FAILED, online as silent',
  })
})

test('speech arrives as a double tap, 8 kHz packets with their gaps, and the end of the touch', async () => {
  const { command, connectStrongest } = await startWithRing()
  const heard: string[] = []
  await connectStrongest({
    onClientKey: (_, keyCode) => heard.push(`key ${keyCode}`),
    onClientAudio: (_, pcm) => heard.push(`${pcm.length} x ${pcm[0]}`),
    onClientAudioDiscontinuity: (_, notice) => heard.push(`lost ${notice.skippedPacketCount}`),
    onClientResponse: (_, { kind, sub }) => heard.push(`${kind} ${sub}`),
  })
  const file = path.join(folder, 'three packets.wav')
  // Each level fills 880 samples, which arrive as one packet of 440 at half the rate. The first
  // sample of a packet therefore tells which packet it is.
  const samples = [100, -200, 300].flatMap((level) => Array(880).fill(level))
  await writeFile(file, pcmToWav(pcm16ToLittleEndianBuffer(samples)))

  await command(`speak a ${file}`)
  await eventually(() => heard).toEqual(['key 2', '440 x 100', '440 x -200', '440 x 300', 'audio 4'])
  // Empties the array in place, because the callbacks hold on to this very one.
  heard.length = 0
  for (const line of ['lose a 2', `ask a ${file}`]) await command(line)
  // The first two packets are lost, so a notice of 2 stands in their place and only the third
  // level is heard.
  await eventually(() => heard).toEqual(['key 0', 'lost 2', '440 x 300', 'audio 4'])
})

test('firmware is flashed with progress; a bad package or a cancelled flash leaves the old one', async () => {
  const { command, port, scanFor } = await startWithRing()
  const id = (await scanFor(1))[0]?.id ?? ''
  const percents: number[] = []

  // Connects again after the update, whatever its outcome, because the version is read from the
  // ring itself.
  async function flash(bytes: Uint8Array, onProgress: (percent: number) => void = () => {}) {
    await port.connect(id)
    const update = port.updateFirmware(id, bytes, ({ percent }) => onProgress(percent))
    const outcome = await update.then(() => 'ok', classifyRingDfuFailureReason)
    await port.connect(id)
    return `${outcome} ${await port.getVersion(id)}`
  }

  // Dropping the connection at 50 percent, unlike cancelling, does not stop the flash: it still
  // reaches 100 and the new version.
  function disconnectHalfway(percent: number): void {
    percents.push(percent)
    if (percent === 50) void port.disconnect(id)
  }

  // A stalled update does not complete by itself, so the cancellation at 50 percent finds it still
  // running.
  for (const line of ['set a flash-ms 0', 'set a update stall']) await command(line)
  expect(await flash(new Uint8Array(9))).toBe('zip_invalid 1.0.0')
  const cancelHalfway = (percent: number) => percent === 50 && void port.cancelFirmwareUpdate(id)
  expect(await flash(NEW_FIRMWARE, cancelHalfway)).toBe('client_closed 1.0.0')
  await command('set a update succeed')
  expect(await flash(NEW_FIRMWARE, disconnectHalfway)).toBe('ok 2.0.0')
  expect([percents.at(0), percents.at(-1)]).toEqual([0, 100])
})

test('a flash outlives a core that crashes, and the next core leaves that ring alone until then', async () => {
  const { command, port, children, scanFor, env } = await startWithRing()
  const id = (await scanFor(1))[0]?.id ?? ''
  await command('set a update stall')
  await port.connect(id)
  const hasBegun = createDeferred()
  // Waits for more than 0 percent, since progress starts with a report of 0. The update's own
  // promise is not awaited and its rejection is swallowed, because this core is about to lose its
  // worker.
  port.updateFirmware(id, NEW_FIRMWARE, ({ percent }) => percent > 0 && hasBegun.resolve()).catch(() => {})
  await hasBegun.promise
  // Closes only the message channel, which is what the worker notices when its core crashes. The
  // process itself lives on.
  children[0]?.disconnect()

  const next = startCore(env)
  // The old worker still holds the ring, so the new core is refused until the flash has ended and
  // that worker has exited with 0.
  await expect(next.port.connect(id)).rejects.toMatchObject({ code: 'ERR_RING_STATE_CONFLICT' })
  await command('set a update succeed')
  await eventually(() => children[0]?.exitCode).toBe(0)
  await next.port.connect(id)
  expect(await next.port.getVersion(id)).toBe('2.0.0')
})

test('without the socket there is no adapter, and without the simulator Bluetooth is off', async () => {
  // The first environment names no socket. The second names one on which nobody listens.
  const environments = [{}, { TESSALOOM_RING_SOCKET: path.join(folder, 'nobody.sock') }]
  const scans = environments.map((env) => startCore(env).scanFor(1).catch(classifyRingRadioBlocker))
  expect(await Promise.all(scans)).toEqual(['unsupported', 'powered_off'])
})
