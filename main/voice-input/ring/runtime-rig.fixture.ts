/*
 * Builds a ring runtime for one test and drives it in fake time, while its data folder is on the
 * real disk. The runtime is wired to fake rings, an in-process worker, a fake backend and one
 * hand-driven event emitter, and is started before the test gets it. Commands go through `finish`,
 * which moves the clock in small steps until their promise settles and lets disk requests drain
 * between the steps. The test shares the backend's owners, the signed-in user and the pending
 * flashes with the runtime, and can change them in mid-run.
 */
import { createHash } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { onTestFinished, vi } from 'vitest'
import { createDeferred, type Deferred } from '#shared/async/deferred'
import type { RingCommand } from '#shared/ring-domain/ring-command'
import type { RingCaptureHostCallbacks } from './capture/capture-context'
import { createFakeRing, type FakeRing } from './fake-sdk.fixture'
import { createInProcessWorker } from './link/link-rig.fixture'
import { createRecordedReports } from './recorded-reports.fixture'
import { createRingRuntime } from './ring-runtime'
import type { SdkOtaClient } from './worker/sdk-ports'

export const MAC = 'AA:00:00:00:00:01'
export const OTHER_MAC = 'AA:00:00:00:00:02'
const FIRMWARE = Buffer.from('a firmware package')
const TIME_STEP_MS = 100

/** Fake time must stand still while the real disk works. */
async function waitForDisk(): Promise<void> {
  // The turn comes first, so that work begun just now can register its disk request before the
  // check. Node lists pending file requests under type names that contain "Req". `setImmediate` is
  // not among the faked timers, so these turns pass even while the clock stands still.
  do await nextTurn()
  while (process.getActiveResourcesInfo().some((resource) => resource.includes('Req')))
}

export async function pass(ms = 0): Promise<void> {
  await waitForDisk()
  // A pass of 250 ms advances by 100, 100 and 50. A pass of 0 still enters the loop once and
  // advances by 0, which runs timers that are already due.
  for (let left = ms; left >= 0; left -= TIME_STEP_MS) {
    await vi.advanceTimersByTimeAsync(Math.min(left, TIME_STEP_MS))
    await waitForDisk()
  }
}

/** Lets time pass until the work is done. */
export async function finish<Value>(work: Promise<Value>): Promise<Value> {
  let isSettled = false
  // `allSettled` sets the flag on failure too, and keeps a rejection handled while time passes.
  // The caller still gets the error, because `work` itself is returned.
  void Promise.allSettled([work]).then(() => {
    isSettled = true
  })
  // The first pass moves no time, so work that needs no timer ends with the clock where it was.
  await pass()
  while (!isSettled) await pass(TIME_STEP_MS)
  return work
}

export async function createTemporaryFolder(): Promise<string> {
  const folder = await mkdtemp(path.join(tmpdir(), 'tessaloom-ring-test-'))
  // The clean-up belongs to the running test, so this must be called from within one.
  onTestFinished(() => rm(folder, { recursive: true, force: true }))
  return folder
}

/** A token is its user's id. */
function createFakeBackend() {
  // `fetch` reads these fields anew for each request. A test can therefore refuse a path, or hold
  // a reply back, while the runtime is already running.
  const backend = {
    owners: new Map<string, string>(),
    refusedPath: '',
    beforeDownload: async () => {},
    beforeReply: async () => {},
  }
  // The hash is taken from the same bytes that the download returns, so offer and package agree.
  const offer = {
    updateAvailable: true,
    versionName: '2.0',
    otaScheme: 'NORDIC',
    downloadUrl: 'https://files.test/firmware.zip',
    sha256: createHash('sha256').update(FIRMWARE).digest('hex'),
  }

  async function fetch(address: string | URL | Request, init: RequestInit = {}): Promise<Response> {
    const { pathname, searchParams } = new URL(String(address))
    // The package is served ahead of the other checks: `beforeReply` and `refusedPath` have no
    // effect on it.
    if (pathname === '/firmware.zip') return backend.beforeDownload().then(() => new Response(FIRMWARE))
    await backend.beforeReply()
    // A refusal comes before the owners are touched, so a refused bind or unbind changes nothing.
    if (pathname === backend.refusedPath) return new Response('', { status: 500 })
    const sn: string = searchParams.get('sn') ?? JSON.parse(String(init.body)).sn
    if (pathname === '/device/bind') backend.owners.set(sn, new Headers(init.headers).get('x-access-token') ?? '')
    if (pathname === '/device/unbind') backend.owners.delete(sn)
    const uid = backend.owners.get(sn)
    const status = { bound: uid !== undefined, owner: uid === undefined ? null : { uid } }
    // Binding and unbinding have no entry here. Their `data` is undefined, which JSON leaves out,
    // and the reply is just `{"code":0}`.
    const data = { '/device/status': status, '/device/firmware/check': offer }[pathname]
    return Response.json({ code: 0, data })
  }
  return { backend, fetch }
}

export const IDLE_SESSION: RingCaptureHostCallbacks = {
  onStartRequested: () => false,
  onStopRequested: () => false,
  onTakeDropped() {},
  onLongPressRequested() {},
  onFinishSignal() {},
  onReturnRequested() {},
  onOtherRingPressed() {},
  onAudioChunk() {},
  onFailure() {},
}

/** The real runtime in fake time, with four fake rings, a fake backend and a real folder. "ida" is signed in. */
export async function createRuntimeRig(host = IDLE_SESSION) {
  const userDataDir = await createTemporaryFolder()
  // Only the listed functions are faked. `setImmediate` has to stay real, or `waitForDisk` would
  // never get its next turn.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] })
  onTestFinished(() => void vi.useRealTimers())
  const ring = createFakeRing('ring-a', 'Mine', MAC)
  const otherRing = createFakeRing('ring-b', 'Other', OTHER_MAC)
  const spareRings = [3, 4].map((number) => createFakeRing(`ring-${number}`, 'Spare', `AA:00:00:00:00:0${number}`))
  /** The test settles each flash. */
  const flashes: Deferred<void>[] = []

  function createOtaClient(): SdkOtaClient {
    // Each client has its own deferred, and `flashes` holds them in the order of creation. Closing
    // a client rejects the promise that its `startOta` returned.
    const flash = createDeferred()
    flashes.push(flash)
    const close = async () => flash.reject(new Error('The flash was cut.'))
    return Object.assign(new EventEmitter<never>(), { startOta: () => flash.promise, close })
  }

  const { host: workerHost, radio, worker } = createInProcessWorker([ring, otherRing, ...spareRings], createOtaClient)
  const { backend, fetch } = createFakeBackend()
  const system = new EventEmitter()
  const sleepBlockers = new Set<number>()
  let userId: string | null = 'ida'

  const runtime = createRingRuntime({
    ...createRecordedReports(),
    host,
    workerHost,
    userDataDir,
    fetch,
    initialRevision: 0,
    log: { info() {}, warn() {}, error() {} },
    powerMonitor: system,
    powerSaveBlocker: {
      // `add` returns the set, so its new size equals the id just added: 1 for the first blocker,
      // 2 while that one is still held.
      start: () => sleepBlockers.add(sleepBlockers.size + 1).size,
      stop: (id) => sleepBlockers.delete(id),
      isStarted: (id) => sleepBlockers.has(id),
    },
    audioDump: null,
    createM4aEncoder: () => ({
      write() {},
      finish: async () => {},
      consume: async () => Buffer.from('m4a'),
      abort: async () => {},
    }),
    pickLocalFirmwareZip: async () => ({ cancelled: true }),
    getActiveUserId: () => userId,
    onActiveUserChange(listener) {
      // The emitter that serves as power monitor also carries the `user` event, so a test can
      // raise both kinds through `system`.
      system.on('user', listener)
      return () => system.off('user', listener)
    },
    resolveAuth: async () =>
      userId === null ? null : { apiBaseUrl: 'https://api.test', authToken: userId, clientId: 'c' },
  })
  await finish(runtime.start())

  const run = (command: RingCommand) => finish(runtime.executeRingCommand(command))

  async function scanFor({ id }: FakeRing): Promise<string> {
    // The runtime gives candidates ids of their own, so the fake ring is looked up by its
    // Bluetooth id. A ring that is missing from the list gives 'not found' instead of an
    // exception.
    await run({ type: 'start_scan' })
    const flow = runtime.getSnapshot().pairingFlow
    const candidates = flow.stage === 'selecting' ? flow.candidates : []
    return candidates.find(({ bluetoothId }) => bluetoothId === id)?.id ?? 'not found'
  }

  return {
    ...{ runtime, ring, otherRing, radio, worker, backend, flashes, system, sleepBlockers, userDataDir, run, scanFor },
    spareRings,
    pair: async (paired: FakeRing) => run({ type: 'connect_candidate', candidateId: await scanFor(paired) }),
    getRings: () => runtime.getSnapshot().rings,
    signIn(next: string | null) {
      // The new user is stored before the event goes out, so a listener that asks for the active
      // user or for credentials already gets the new one.
      userId = next
      system.emit('user', next)
      return pass()
    },
  }
}

export async function createPairedRig(host?: RingCaptureHostCallbacks) {
  const rig = await createRuntimeRig(host)
  await rig.pair(rig.ring)
  // Lets follow-up work that is already due run before the test begins its own steps.
  await pass()
  return rig
}
