// A firmware update on one link: get the package, flash it, and find the ring again after its restart.
import { abortable } from '#shared/async/abortable'
import { createDeferred } from '#shared/async/deferred'
import { isRingDomainError, RingDomainError, readFailureMessage } from '#shared/ring-domain/ring-errors'
import type { RingDfuSource } from '#shared/ring-domain/ring-snapshot'
import { classifyRingRadioBlocker } from '#shared/ring-domain/scan-failure'
import { extractRingSdkErrorCode } from '../cause-chain'
import type { RingOtaOptions, RingOtaProgress } from '../worker/ble-protocol'
import { isInPhase } from './link-state'
import { executeAtomicConnectHandshake, type TrackedOperation } from './ring-link-handshake'
import type { RingLinkKernel } from './ring-link-kernel'
import { readDeviceDetails, startOnlineLoops } from './ring-link-polling'
import { scanForMatchingCandidate, scheduleSlowReconnect } from './ring-link-reconnect'

const RING_DFU_SCAN_STABILITY_WINDOW_MS = 2000
const RING_DFU_RECONNECT_SCAN_ROUNDS = 3

export interface RingDfuInput {
  readonly source: RingDfuSource
  readonly targetVersion?: string | null
  readonly data?: Uint8Array
  /** Gets the package when `data` is absent. */
  download?(onProgress: (percent: number) => void, signal: AbortSignal): Promise<Uint8Array>
  readonly otaOptions?: RingOtaOptions
}

export interface RingDfuResult {
  readonly previousVersion: string
  readonly currentVersion: string
}

interface DfuFlow extends TrackedOperation {
  readonly input: RingDfuInput
  readonly bluetoothId: string
  readonly previousVersion: string
  stage: 'downloading' | 'flashing' | 'rebooting'
  percent: number
  dfuPhase: string | null
}

const updateFailed = (cause?: unknown, message?: string) =>
  new RingDomainError('RING_FIRMWARE_UPDATE_FAILED', { cause, message })

export function createFirmwareUpdates(kernel: RingLinkKernel) {
  let runningFlash: Promise<void> | null = null

  async function runNordicDfu(input: RingDfuInput): Promise<RingDfuResult> {
    const flow = beginNordicDfuOperation(kernel, input)
    const settled = createDeferred()
    try {
      const firmware = input.data?.length ? input.data : await downloadFirmware(kernel, flow)
      runningFlash = settled.promise
      return await flashAndReconnect(kernel, flow, firmware)
    } catch (error) {
      const failure = isRingDomainError(error) ? error : updateFailed(error, readFailureMessage(error))
      await recoverAfterDfuFailure(kernel, flow, failure)
      throw failure
    } finally {
      if (runningFlash === settled.promise) runningFlash = null
      settled.resolve()
    }
  }

  return { runNordicDfu, getRunningFlash: () => runningFlash }
}

function beginNordicDfuOperation(kernel: RingLinkKernel, input: RingDfuInput): DfuFlow {
  const { phase, sessionActive } = kernel.getState()
  if (sessionActive) throw new RingDomainError('RING_BUSY')
  if (phase.kind !== 'online') throw updateFailed()
  const { firmwareVersion: previousVersion, connectedBluetoothId: bluetoothId } = phase.handshake
  kernel.timers.clearAll()
  const operation = kernel.beginOperation({
    type: 'BEGIN_DFU',
    source: input.source,
    targetVersion: input.targetVersion ?? null,
    previousVersion,
    stage: input.data?.length ? 'flashing' : 'downloading',
    currentHandshake: phase.handshake,
  })
  return { operation, input, bluetoothId, previousVersion, stage: 'downloading', percent: 0, dfuPhase: null }
}

function advance(kernel: RingLinkKernel, flow: DfuFlow, percent: number, dfuPhase: string | null = null): void {
  flow.percent = Math.max(flow.percent, percent)
  flow.dfuPhase = dfuPhase
  const stage = flow.stage === 'downloading' ? flow.stage : 'flashing'
  kernel.dispatch({ type: 'ADVANCE_DFU_PROGRESS', opId: flow.operation.opId, stage, percent: flow.percent, dfuPhase })
}

async function downloadFirmware(kernel: RingLinkKernel, flow: DfuFlow): Promise<Uint8Array> {
  const { signal } = flow.operation
  const firmware = await flow.input.download?.((percent) => advance(kernel, flow, percent), signal)
  if (!firmware?.length) throw new RingDomainError('RING_FIRMWARE_INTEGRITY_FAILED')
  signal.throwIfAborted()
  return firmware
}

async function flashAndReconnect(kernel: RingLinkKernel, flow: DfuFlow, firmware: Uint8Array): Promise<RingDfuResult> {
  await runDfuFlashWithWatchdog(kernel, flow, firmware)
  await reconnectAfterDfuReboot(kernel, flow)
  const { previousVersion } = flow
  const result = { previousVersion, currentVersion: kernel.getState().firmwareVersion ?? previousVersion }
  kernel.dispatch({ type: 'FINISH_DFU_SUCCEEDED', source: flow.input.source, ...result })
  return result
}

async function runDfuFlashWithWatchdog(kernel: RingLinkKernel, flow: DfuFlow, firmware: Uint8Array): Promise<void> {
  const { clock, port, timing } = kernel
  const { signal } = flow.operation
  const ended = new AbortController()
  const stall = () => ended.abort(new RingDomainError('RING_FIRMWARE_WATCHDOG_TIMEOUT'))
  let watchdog = clock.setTimeout(stall, timing.dfuStallTimeoutMs)

  function onProgress({ percent, phase }: RingOtaProgress): void {
    if (ended.signal.aborted) return
    watchdog.cancel()
    watchdog = clock.setTimeout(stall, timing.dfuStallTimeoutMs)
    advance(kernel, flow, percent, phase)
  }

  flow.stage = 'flashing'
  flow.percent = 0
  advance(kernel, flow, 0)
  const otaOptions = { scanStabilityWindowMs: RING_DFU_SCAN_STABILITY_WINDOW_MS, ...flow.input.otaOptions }
  try {
    signal.throwIfAborted()
    const flash = port.updateFirmware(flow.bluetoothId, firmware, onProgress, otaOptions)
    await abortable(abortable(flash, signal), ended.signal)
  } catch (error) {
    throw signal.aborted ? updateFailed(signal.reason, 'Nordic DFU aborted.') : error
  } finally {
    watchdog.cancel()
    ended.abort()
  }
}

async function reconnectAfterDfuReboot(kernel: RingLinkKernel, flow: DfuFlow): Promise<void> {
  flow.stage = 'rebooting'
  let cause: unknown
  for (let round = 0; round < RING_DFU_RECONNECT_SCAN_ROUNDS; round++) {
    try {
      return await attemptDfuRebootRound(kernel, flow)
    } catch (error) {
      const { signal } = flow.operation
      cause = signal.aborted ? signal.reason : error
      if (signal.aborted || classifyRingRadioBlocker(error) !== null) break
    }
  }
  throw updateFailed(cause)
}

async function attemptDfuRebootRound(kernel: RingLinkKernel, flow: DfuFlow): Promise<void> {
  const candidate = await scanForMatchingCandidate(kernel, 'foreground', flow.operation.signal)
  flow.operation.signal.throwIfAborted()
  if (candidate === null) throw new Error('Ring did not advertise after DFU reboot.')
  const input = { candidate, priority: 'foreground', isReconnect: true, tracked: flow } as const
  const handshake = await executeAtomicConnectHandshake(kernel, input)
  if (handshake === null) throw new RingDomainError('RING_DISCONNECTED')
  const wanted = { battery: false, firmwareVersion: true }
  const { firmwareVersion } = await readDeviceDetails(kernel, handshake.connectedBluetoothId, wanted)
  flow.operation.signal.throwIfAborted()
  kernel.dispatch({ type: 'APPLY_REFRESHED_DEVICE_DETAILS', opId: flow.operation.opId, battery: null, firmwareVersion })
}

async function cancelFlash({ port, awaitReply }: RingLinkKernel, bluetoothId: string): Promise<void> {
  await awaitReply(port.cancelFirmwareUpdate(bluetoothId)).catch((error: unknown) => {
    // Until the update ends, the worker refuses to connect this ring.
    if (extractRingSdkErrorCode(error) === 'ERR_RING_TIMEOUT') port.abandonFirmwareUpdate(bluetoothId)
  })
}

async function recoverAfterDfuFailure(kernel: RingLinkKernel, flow: DfuFlow, failure: RingDomainError): Promise<void> {
  const { code } = failure
  const restoreOnline = flow.stage === 'downloading'
  if (flow.stage === 'flashing') {
    await cancelFlash(kernel, flow.bluetoothId)
    // The flash's failure is the one to show, whether or not the ring comes back.
    if (flow.operation.isCurrent()) await reconnectAfterDfuReboot(kernel, flow).catch(() => {})
  }
  if (!flow.operation.isCurrent()) return
  const { operation, input, percent, dfuPhase } = flow
  const { opId } = operation
  kernel.dispatch({ type: 'FAIL_DFU', opId, source: input.source, code, percent, dfuPhase, restoreOnline })
  if (!isInPhase(kernel.getState(), 'online')) scheduleSlowReconnect(kernel, code)
  else if (restoreOnline) startOnlineLoops(kernel)
}
