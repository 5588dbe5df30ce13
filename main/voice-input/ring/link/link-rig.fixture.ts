import { onTestFinished, vi } from 'vitest'
import { createFakeRing, createFakeSdk, type FakeRing, NO_FLASH_MARKS } from '../fake-sdk.fixture'
import { systemRingClock as clock } from '../ports'
import { createRingRadioArbitrator } from '../radio/radio-arbitrator'
import { createRingUtilityClient } from '../radio/utility-client'
import type { RingWorkerHost } from '../radio/worker-host'
import { createRecordedReports } from '../recorded-reports.fixture'
import { createRingBleWorkerSession } from '../worker/ble-worker-session'
import { createDefaultBleWorkerClientOptions } from '../worker/sdk-options'
import type { SdkOtaClient } from '../worker/sdk-ports'
import { createRingLink } from './ring-link'
import type { RingLinkOptions } from './ring-link-kernel'

export const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

/** Resolves to "ok" or to the failure's code. */
export const outcomeOf = (work: Promise<unknown>) =>
  work.then(
    () => 'ok',
    (error) => String(error.code),
  )

/** The real worker session over fake rings, without a process of its own. */
export function createInProcessWorker(rings: readonly FakeRing[], createOtaClient: () => SdkOtaClient = vi.fn()) {
  const { manager, radio, crash } = createFakeSdk(rings)
  const worker = { crash() {}, kill: vi.fn() }

  const host: RingWorkerHost = {
    startWorker({ onMessage, onExit }) {
      const session = createRingBleWorkerSession({
        manager,
        clientOptions: createDefaultBleWorkerClientOptions('mac'),
        flashMarks: NO_FLASH_MARKS,
        createOtaClient,
        post: (message) => queueMicrotask(() => onMessage(message)),
      })
      worker.crash = () => {
        crash()
        onExit(9)
      }
      queueMicrotask(() => onMessage({ type: 'ready' }))
      return { post: (data) => queueMicrotask(() => session.handleParentPortMessage({ data })), kill: worker.kill }
    },
    getHidScreenPixels: () => ({ hidWidth: 800, hidHeight: 600 }),
    onWorkerLog() {},
  }
  return { host, radio, worker }
}

/** The real links, arbitrator, client and worker session in one process, over two fake rings and in fake time. */
export function createLinkRig() {
  vi.useFakeTimers()
  const ring = createFakeRing('ring-a', 'Ring Pro')
  const otherRing = createFakeRing('ring-b', 'Other')
  const { host, radio, worker } = createInProcessWorker([ring, otherRing])
  const { reporter, faults, breadcrumbs } = createRecordedReports()
  const port = createRingUtilityClient({ host, clock, reporter })
  const arbitrator = createRingRadioArbitrator({ port, clock, reporter })
  onTestFinished(() => void vi.useRealTimers())

  function linkTo({ id, name }: FakeRing, options: Partial<RingLinkOptions> = {}) {
    const candidate = { bluetoothId: id, macAddress: null, name, rssi: null, protocolVersion: null }
    return createRingLink({ port, arbitrator, clock, reporter, candidate, ...options })
  }

  return { ring, otherRing, radio, worker, arbitrator, faults, breadcrumbs, linkTo }
}

export async function connectedRig(options: Partial<RingLinkOptions> = {}) {
  const rig = createLinkRig()
  const link = rig.linkTo(rig.ring, options)
  await link.connect()
  rig.ring.requests.length = 0
  return { ...rig, link }
}
