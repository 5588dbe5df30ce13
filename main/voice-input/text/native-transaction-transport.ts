import type { MainLogger } from '#main/lib/logger'
import type { DesktopReporter } from '#main/lib/reporter'
import type { StartHelperProcess } from '#main/native-helpers/helper-process'
import type { Off } from '#shared/state/disposables'
import { createListeners } from '#shared/state/listeners'
import type { TextObservationConfiguration } from '../ports/text-services'
import {
  askForSelection,
  type PendingRequests,
  type SelectionObservation,
  sendTransaction,
  type TransactionRequest,
} from './helper-requests'
import { createKeystrokeProcess, type KeystrokeProcess, type ProcessFailure } from './keystroke-process'
import {
  KEYSTROKE_HELPER_BINARY,
  type NativeEventOf,
  type NativeTransactionEvent,
  type PlacementInvalidation,
  type SelectionObservationRequest,
} from './native-transaction-protocol'

/** Three attempts in a row; after that the next request or setting starts the helper again. */
const OBSERVATION_RESPAWN_BACKOFF_MS = [250, 1000, 3000]

export type PlacementInvalidationListener = (observationId: string, kind: PlacementInvalidation) => void

export interface NativeTransactionTransportOptions {
  readonly log: MainLogger
  readonly startHelperProcess: StartHelperProcess
  resolveDarwinHelperBinaryPath(binaryName: string): string | null
  readonly reportDesktopWarning: DesktopReporter['reportDesktopWarning']
  onCleanupFailure?(): void
  onObservationUnavailable?(): void
}

export interface NativeTransactionTransport {
  configure(configuration: TextObservationConfiguration): void
  /** Always resolves. */
  sendTransactional<Result>(request: TransactionRequest<Result>): Promise<Result>
  releaseTarget(target: string): void
  /** Always resolves. */
  observeSelection(request: SelectionObservationRequest, signal?: AbortSignal): Promise<SelectionObservation>
  releaseObservation(observationId: string): void
  /** While a placement watch is retained, the helper is kept though it has nothing to do. */
  retainPlacementWatch(watchId: string): void
  releasePlacementWatch(watchId: string): void
  onPlacementInvalidated(listener: PlacementInvalidationListener): Off
  close(): Promise<void>
}

/** Carries requests to the text helper and answers back, over one process at a time that is started when needed. */
export function createNativeTransactionTransport(
  options: NativeTransactionTransportOptions,
): NativeTransactionTransport {
  const pending: PendingRequests = new Map()
  const processes = new Set<KeystrokeProcess>()
  const placementWatches = new Set<string>()
  const invalidationListeners = createListeners<Parameters<PlacementInvalidationListener>>()
  let active: KeystrokeProcess | null = null
  let configuration: TextObservationConfiguration | null = null
  let closing: Promise<void> | null = null
  let respawnCount = 0
  let respawnTimer: NodeJS.Timeout | undefined

  function ensureProcess(): KeystrokeProcess | null {
    if (closing) return null
    if (active?.isInUse()) return active
    const path = options.resolveDarwinHelperBinaryPath(KEYSTROKE_HELPER_BINARY)
    if (path === null) return null
    clearTimeout(respawnTimer)
    respawnTimer = undefined
    try {
      const process = startProcess(path)
      active = process
      processes.add(process)
      if (configuration) process.write({ type: 'configure', ...configuration })
      return process
    } catch {
      return null
    }
  }

  function startProcess(path: string): KeystrokeProcess {
    const process = createKeystrokeProcess({
      path,
      startHelperProcess: options.startHelperProcess,
      log: options.log,
      onEvent: (event) => handleEvent(process, event),
      onStable() {
        respawnCount = 0
      },
      onFailed: (reason) => failRequests(process, reason),
      onCleanupFailure: reportCleanupFailure,
      onSettled(isExpected) {
        processes.delete(process)
        if (active === process) active = null
        failRequests(process, 'helper-unavailable')
        if (!isExpected) scheduleRespawn()
      },
    })
    return process
  }

  function failRequests(process: KeystrokeProcess, reason: ProcessFailure): void {
    for (const request of [...pending.values()]) if (request.process === process) request.fail(reason)
  }

  function reportCleanupFailure(): void {
    options.reportDesktopWarning('Clipboard cleanup failed', { kind: 'voice-input', key: ['clipboard-cleanup'] })
    options.onCleanupFailure?.()
  }

  const isRespawnWanted = () => !closing && configuration?.enabled === true && !active?.isInUse()

  function scheduleRespawn(): void {
    const delayMs = OBSERVATION_RESPAWN_BACKOFF_MS[respawnCount]
    if (!isRespawnWanted() || respawnTimer || delayMs === undefined) return
    respawnCount += 1
    respawnTimer = setTimeout(() => {
      respawnTimer = undefined
      if (isRespawnWanted()) ensureProcess()
    }, delayMs).unref()
  }

  function cancelRespawn(): void {
    clearTimeout(respawnTimer)
    respawnTimer = undefined
    respawnCount = 0
  }

  /** Returns false for an event that breaks the protocol. */
  function handleEvent(process: KeystrokeProcess, event: NativeTransactionEvent): boolean {
    switch (event.type) {
      case 'observation-invalidated':
        invalidationListeners.emit(event.observationId, event.kind)
        return true
      case 'observation-unavailable':
        options.onObservationUnavailable?.()
        return true
      case 'idle':
        retireIfIdle(process)
        return true
      // The process itself deals with these.
      case 'ready':
      case 'cleanup':
        return true
      default:
        return handleAnswer(process, event)
    }
  }

  function handleAnswer(process: KeystrokeProcess, event: Extract<NativeTransactionEvent, { id: string }>): boolean {
    const found = pending.get(event.id)
    const request = found?.process === process ? found : undefined
    if (event.type === 'clipboard-written' || event.type === 'copy-dispatched') {
      process.oweCleanup(event.id)
      if (event.type === 'clipboard-written') request?.onClipboardWritten?.()
      return true
    }
    if (!request) {
      if (event.type === 'capture') releaseOrphan(process, event.result)
      return true
    }
    if (event.type === 'snapshot-started' || event.type === 'snapshot-ready') {
      if (!request.commit) return false
      if (event.type === 'snapshot-started') process.beginSnapshot(event.id)
      else {
        process.endSnapshot(event.id)
        request.commit()
      }
      return true
    }
    if (event.type === 'capture' && 'observation' in event.result && event.result.observation) {
      process.retainObservation(event.result.observation.id)
    }
    return request.accept(event)
  }

  /** Nobody waits for this selection any more, and the helper would keep it forever. */
  function releaseOrphan(process: KeystrokeProcess, result: NativeEventOf<'capture'>['result']): void {
    if (result.kind === 'rewriteable') process.write({ type: 'cancel', id: result.target })
    if ('observation' in result && result.observation) {
      process.write({ type: 'release_observation', id: result.observation.id })
    }
  }

  function retireIfIdle(process: KeystrokeProcess): void {
    const isWaitedFor = [...pending.values()].some((request) => request.process === process)
    if (isWaitedFor || !process.isIdle() || placementWatches.size > 0 || closing || configuration?.enabled) return
    process.shutDown({ isForgotten: true })
  }

  function close(): Promise<void> {
    configuration = null
    cancelRespawn()
    if (closing) return closing
    active?.shutDown()
    if (processes.size === 0) return Promise.resolve()
    closing = Promise.all([...processes].map(({ settled }) => settled)).then(() => {
      closing = null
    })
    return closing
  }

  return {
    configure(next) {
      if (!next.enabled) cancelRespawn()
      else if (!configuration?.enabled) respawnCount = 0
      configuration = next
      if (active?.isInUse()) active.write({ type: 'configure', ...next })
      else if (next.enabled && !respawnTimer) ensureProcess()
    },
    sendTransactional(request) {
      const process = request.signal?.aborted ? null : ensureProcess()
      return process
        ? sendTransaction(process, pending, request)
        : Promise.resolve(request.onFailure('helper-unavailable', false))
    },
    releaseTarget: (target) => active?.write({ type: 'cancel', id: target }),
    observeSelection(request, signal) {
      const process = signal?.aborted ? null : ensureProcess()
      return process
        ? askForSelection(process, pending, request, signal)
        : Promise.resolve({ reason: 'helper-unavailable', anchor: null, sourceRect: null })
    },
    releaseObservation(observationId) {
      active?.releaseObservation(observationId)
      active?.write({ type: 'release_observation', id: observationId })
    },
    retainPlacementWatch: (watchId) => placementWatches.add(watchId),
    releasePlacementWatch: (watchId) => placementWatches.delete(watchId),
    onPlacementInvalidated: invalidationListeners.add,
    close,
  }
}
